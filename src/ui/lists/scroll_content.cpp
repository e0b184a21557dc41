/*
 * Makes one cell object per row, but gives widgets only to rows near the viewport. SetData adjusts
 * the cells, then RefreshViewPortCell parks the widgets of rows that have left and hands them, or
 * new ones from the group, to rows that have come near. Update repeats this after a movement, a
 * change of size or a missing layout, and carries out a scroll that was requested while the list
 * was hidden. Callbacks may change or end the list, so state is checked again after them.
 */
#include "ui/lists/scroll_content.h"

#include "engine/canvas/canvas.h"
#include "ui/manager.h"

namespace XUI {

using namespace base;
using engine::Axis, engine::RectTransform, engine::SceneObject, engine::Transform;

namespace {

constexpr int MOST_ROWS = 10000;  // limited, because each row has a scene object
constexpr float MARGIN = 50;      // how far outside the viewport a row counts as near
constexpr int MOST_HIDDEN = 20;   // widgets that a list opens while it is hidden

}  // namespace

// `content` holds the rows, and `moved` is what scrolling shifts; they may be the same object.
// Starting from the current size avoids reporting a change that didn't happen.
XUIScrollContent::XUIScrollContent(RectTransform& viewport, RectTransform& content, RectTransform& moved)
    : viewport_(&viewport), content_(&content), moved_(&moved), lastSize_(content.Size()) {}

void XUIScrollContent::Destroy() {
    // Cleared first: SetData and Update return early from now on if a script calls them while the
    // widgets are released.
    content_ = viewport_ = nullptr;
    // Widgets are children of the cells, so they must be returned before the cells are destroyed.
    Clear();
    for (const Row& row : std::exchange(rows_, {}))
        if (row.cell) row.cell->GetObject().Destroy();
    dataCount_ = 0;
}

void XUIScrollContent::Clear() {
    // Collects all widgets before releasing the first, so nothing walks over `rows_` while a
    // release may change it.
    std::vector<Widget> widgets;
    for (Row& row : rows_)
        if (row.widget) widgets.push_back(std::exchange(row.widget, nullptr));
    for (Parked& parked : std::exchange(parked_, {})) widgets.push_back(parked.widget);
    onFillData_ = nullptr;
    for (const Widget& widget : widgets) XUIManager::ReleaseWidgetToGroup(widget);
}

// Rows

void XUIScrollContent::SetData(const std::string& widgetName, int count, FillData fill) {
    if (!content_ || !viewport_) return;
    if (count > MOST_ROWS) throw std::length_error("No list can have " + std::to_string(count) + " rows");
    // Parked widgets can be reused only under the same name. Clear also drops the fill function,
    // so the new one is set afterwards.
    if (widgetName != cellWidgetName_) Clear();
    cellWidgetName_ = widgetName;
    onFillData_ = std::move(fill);
    SetDataCount(std::max(count, 0));
    RefreshViewPortCell(Fill::All);
}

SceneObject& XUIScrollContent::CellTemplate() const {
    for (Transform* child : content_->Children())
        if (child->Name().starts_with("cell")) return child->GetObject();
    SceneObject& made = SceneObject::Create("cell", content_.Get());
    made.Add<engine::SpriteImage>().SetEnabled(false);
    return made;
}

void XUIScrollContent::SetDataCount(int count) {
    dataCount_ = count;
    SceneObject& original = CellTemplate();
    // Clones copy the active state, so the template is on while it is copied. Afterwards it is off
    // and doesn't appear as a row.
    original.SetActive(true);
    // Cells are added but not removed: going from 10 rows to 4 switches cells 4 to 9 off, and a
    // later 8 reuses four of them.
    while (int(rows_.size()) < count) {
        SceneObject& cell = original.Clone(content_.Get());
        cell.GetTransform().SetLocalScale(Vector3(1));
        rows_.push_back({&cell.GetOrAdd<RectTransform>(), nullptr});
    }
    original.SetActive(false);
    for (int i = 0; i < int(rows_.size()); ++i) {
        if (i < count) LogErrors([&] { UpdataCellSize(i); });  // calls a script, which may end the list
        if (i < int(rows_.size()) && rows_[i].cell) rows_[i].cell->GetObject().SetActive(i < count);
    }
    engine::Canvas::UpdateAll();  // the layout alone may still use the size that the screen had before it was turned
}

void XUIScrollContent::UpdataCellSize(int index) {
    if (!cellSize_ || index < 0 || index >= int(rows_.size()) || !rows_[index].cell) return;
    // A copy, because the script may replace the function while it runs. Scripts count rows from
    // 1.
    const GetCellSize call = cellSize_;
    if (auto* layout = rows_[index].cell->GetObject().Get<engine::LayoutElement>()) layout->minHeight = call(index + 1);
    isArranged_ = false;
}

void XUIScrollContent::RefreshData() {
    // Shows the open widgets again without calling the fill function. They are collected first,
    // because showing one may change `rows_`.
    std::vector<Widget> open;
    for (const Row& row : rows_)
        if (row.widget && row.widget->IsOpenInLogic()) open.push_back(row.widget);
    for (const Widget& widget : open) widget->ShowWidget();
    isContentSizeDirty_ = true;
}

// Rows near the viewport. The scripts' callbacks may change the list while these functions run.

static bool IsNear(const RectTransform& row, const RectTransform& viewport) {
    // In the viewport's coordinates, with a window from 0 to 600, a row whose top is at -50 is
    // near, and one at -51 isn't.
    const Rect cell = row.RectIn(viewport), window = viewport.GetRect();
    return cell.x <= window.Right() + MARGIN && cell.Right() + MARGIN >= window.x && cell.y <= window.Top() + MARGIN &&
           cell.Top() + MARGIN >= window.y;
}

// `Fill::All` fills every near row again; `Fill::New` fills just those that have no widget yet.
void XUIScrollContent::RefreshViewPortCell(Fill fill) {
    if (!viewport_ || !content_) return;
    beginIndex_ = endIndex_ = -1;
    // Noted before any callback runs, so that Update notices if a callback moves the content.
    lastPosition_ = content_->Position();
    lastWindow_ = viewport_->Size();
    // Nothing arranges the rows while they are hidden, so all new ones seem near. Scripts may use the widgets of a
    // short list at once; those of a long one wait until they are seen.
    isArranged_ = content_->GetObject().IsActiveInTree();
    std::vector<int> near;
    for (int i = 0; i < int(rows_.size()); ++i) {
        // If all 100 new rows of a hidden list seem near, rows 0 to 19 get widgets. Rows that
        // already have one may keep it beyond that limit.
        const bool mayOpen = isArranged_ || rows_[i].widget || int(near.size()) < MOST_HIDDEN;
        const bool isSeen = i < dataCount_ && rows_[i].cell && mayOpen && IsNear(*rows_[i].cell, *viewport_);
        // All rows are sorted out before the first is shown, so every parked widget is available
        // for reuse.
        isSeen ? near.push_back(i) : HideWidget(i);
    }
    if (!near.empty()) beginIndex_ = near.front(), endIndex_ = near.back();
    // Scripts see this order: rows that still have a widget are filled before those that get one.
    std::stable_partition(near.begin(), near.end(), [this](int i) { return bool(rows_[i].widget); });
    for (const int i : near) ShowWidget(i, fill);
    isContentSizeDirty_ = true;
}

void XUIScrollContent::HideWidget(int index) {
    if (rows_[index].widget) parked_.push_back({index, std::exchange(rows_[index].widget, nullptr)});
}

void XUIScrollContent::ShowWidget(int index, Fill fill) {
    // Filling an earlier row may have ended the list, which empties `rows_`.
    if (index >= int(rows_.size()) || !rows_[index].cell) return;
    Row& row = rows_[index];
    if (row.widget && fill == Fill::New) return;
    if (!row.widget) {
        row.widget = GetWidget(index);
        row.widget->SetParent(row.cell.Get());
    }
    if (!onFillData_) return;
    // The script may clear or refill the list, so `row` isn't touched after the call, and the
    // widget and the function are held by copies.
    const Widget widget = row.widget;
    const FillData call = onFillData_;
    bool isFilled = false;
    LogErrors([&] {
        call(index + 1, widget);
        isFilled = true;
    });
    isFilled ? widget->ShowWidget() : widget->HideWidget();  // it may still show the record of another row
}

XUIScrollContent::Widget XUIScrollContent::GetWidget(int index) {
    if (parked_.empty()) return XUIManager::CreateWidgetFromGroup(cellWidgetName_);
    auto found =
        std::find_if(parked_.begin(), parked_.end(), [index](const Parked& parked) { return parked.row == index; });
    // Prefers the widget that last served this row, then the one parked longest. With rows 3 and 4
    // parked, row 4 gets its own back and row 9 gets that of row 3.
    if (found == parked_.end()) found = parked_.begin();
    Widget widget = found->widget;
    parked_.erase(found);
    return widget;
}

// Movement

void XUIScrollContent::Update() {
    // Comes before the check for visibility, so a hidden list reports its size too. The callback
    // may end the list, hence the check after it.
    if (isContentSizeDirty_) OnContentSizeChange();
    if (!content_ || !viewport_ || !content_->GetObject().IsActiveInTree()) return;
    // The request is taken out before it is carried out; ScrollToIndex stores it again if it still
    // has to wait. It also refreshes the rows, so nothing is left to do here.
    if (const auto wanted = std::exchange(wanted_, {})) return ScrollToIndex(wanted->first, wanted->second);
    if (!isArranged_) engine::Canvas::UpdateAll();
    const bool hasMoved = Vector2(content_->Position()) != lastPosition_ || viewport_->Size() != lastWindow_;
    if (!isArranged_ || hasMoved) RefreshViewPortCell(Fill::New);
}

void XUIScrollContent::OnContentSizeChange() {
    // Reset before the callback, so a change that the callback makes is handled by a later Update.
    isContentSizeDirty_ = false;
    if (!content_ || content_->Size() == lastSize_) return;
    lastSize_ = content_->Size();
    if (const auto call = onContentSizeChange_) call();
}

void XUIScrollContent::ScrollToIndex(int index, Axis axis) {
    if (index < 0 || index >= dataCount_ || !rows_[index].cell || !viewport_ || !content_ || !moved_) return;
    const bool isHidden = !content_->GetObject().IsActiveInTree();
    // Positions are of no use while nothing is arranged, so the request waits for Update. A newer
    // request replaces it, and a scroll that can happen now cancels it.
    wanted_ = isHidden ? std::optional(std::pair(index, axis)) : std::nullopt;
    if (isHidden) return;
    engine::Canvas::UpdateAll();  // rows or lists above this one may have changed
    const RectTransform& cell = *rows_[index].cell;
    const Vector2 size = cell.Size() * Vector2(cell.LocalScale()), pivot = cell.Pivot();
    // Sums the offsets from the cell up to `moved_`, which gives the cell's pivot in the
    // coordinates of `moved_`, even if lists lie in between.
    Vector2 place;
    for (const Transform* at = &cell; at && at != moved_.Get(); at = at->Parent())
        place += Vector2(at->LocalPosition());
    Vector2 position = moved_->AnchoredPosition();
    // Brings the row to the far edge of the window. With height 100, pivot 0.5, place -850 and a
    // window of 600, the result is 50 + 850 - 600 = 300. A row at -250 would give -300, so the
    // limit keeps the content at its start.
    if (axis == Axis::Vertical)
        position.y = std::max(0.0f, pivot.y * size.y - place.y - viewport_->Size().y);
    else
        position.x = std::min(0.0f, viewport_->Size().x - place.x - (1 - pivot.x) * size.x);
    moved_->SetAnchoredPosition(position);
    RefreshViewPortCell(Fill::All);
}

bool XUIScrollContent::IsAtEnd(Axis axis) const {
    if (dataCount_ == 0) return true;
    if (!rows_[dataCount_ - 1].cell || !viewport_) return false;
    const Rect last = rows_[dataCount_ - 1].cell->RectIn(*viewport_), window = viewport_->GetRect();
    // With the window's lower edge at -600, a last row that ends at -640 counts as the end, and
    // one at -660 doesn't.
    return (axis == Axis::Vertical ? window.y - last.y : last.Right() - window.Right()) <= MARGIN;
}

void XUIScrollContent::SetVisible(bool isVisible) {
    // While the content is off, Update leaves the rows alone and ScrollToIndex only notes its
    // target.
    if (content_) content_->GetObject().SetActive(isVisible);
}

}  // namespace XUI
