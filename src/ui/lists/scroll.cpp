/*
 * Ties scroll views to XUIScrollContent, which does the work of a list: XUIScroll has one,
 * XUIScrollExt one for each matching child. Init creates the lists, OnUpdate drives them, and
 * Fini, also called on destruction, ends them. Before Init and after Fini there is no list, and
 * calls from scripts have no effect. A list can call scripts that end it, so methods hold a copy
 * of the pointer, or of all sections, while they work.
 */
#include "ui/lists/scroll.h"

#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using engine::Axis, engine::RectTransform;
using Content = XUIScrollContent;

// These make script methods that forward to the content of a list, if there is any.
template <class... Args>
static auto ToContent(void (Content::*method)(Args...)) {
    // `content` shares ownership until the call returns, so a Fini from within a callback can't
    // delete the list that is still running.
    return [method](XUIScroll& self, Args... args) {
        if (const auto content = self.Content()) (*content.*method)(std::move(args)...);
    };
}

// `Which` selects the overload of Find: an int is a position, a string is a name.
template <class Which, class... Args>
static auto ToSection(void (Content::*method)(Args...)) {
    return [method](XUIScrollExt& self, Which which, Args... args) {
        if (const auto content = self.Find(which)) (*content.*method)(std::move(args)...);
    };
}

DESCRIBE(XUIScroll, "XUI.XUIScroll") {
    type.base<engine::Component>();
    MEMBERS(Create, Release, Init, Fini, ScrollToBegin, ScrollToEnd, ScrollToIndex, IsAtEnd);
    PROPERTIES(ScrollRect);
    // Without a list the answer is -1, which is also what a list sets when no row is near its
    // viewport.
    type.property("beginIndex",
                  [](const XUIScroll& self) { return self.Content() ? self.Content()->BeginIndex() : -1; });
    type.property("endIndex", [](const XUIScroll& self) { return self.Content() ? self.Content()->EndIndex() : -1; });
    type.method("SetData", ToContent(&Content::SetData)).method("RefreshData", ToContent(&Content::RefreshData));
    type.method("SetCellSizeCallBack", ToContent(&Content::SetCellSizeCallBack));
    type.method("SetContentSizeChangeFun", ToContent(&Content::SetContentSizeChangeFun));
    type.method("UpdataCellSize", ToContent(&Content::UpdataCellSize)).method("Clear", ToContent(&Content::Clear));
}

DESCRIBE(XUIScrollExt, "XUI.XUIScrollExt") {
    using Name = std::string;
    type.base<engine::Component>();
    MEMBERS(Create, Release, Init, Fini, Clear, RefreshData, ScrollToBegin, ScrollToEnd, ScrollToIndex);
    PROPERTIES(ScrollRect);
    // SetData and SetContent lead to the same method, as do RefreshData and RefreshContent; they
    // differ in whether the list is given by position or by name.
    type.method("SetData", ToSection<int>(&Content::SetData));
    type.method("RefreshData", ToSection<int>(&Content::RefreshData));
    type.method("SetContent", ToSection<Name>(&Content::SetData));
    type.method("RefreshContent", ToSection<Name>(&Content::RefreshData));
    type.method("SetContentSizeChangeFun", ToSection<Name>(&Content::SetContentSizeChangeFun));
    type.method("SetVisible", ToSection<Name>(&Content::SetVisible));
}

namespace {

// No axis if the view moves along both or neither, since the target position is worked out for one
// axis only.
std::optional<Axis> AxisOf(const engine::ScrollRect* scroll) {
    if (!scroll || scroll->horizontal == scroll->vertical) return std::nullopt;
    return scroll->horizontal ? Axis::Horizontal : Axis::Vertical;
}

// Stops the view's own movement, which would carry it on from the row.
void Scroll(engine::ScrollRect* scroll, const std::shared_ptr<Content>& content, int index) {
    const auto axis = AxisOf(scroll);
    if (!axis || !content) return;
    scroll->StopMovement();
    content->ScrollToIndex(index, *axis);
}

// A view without a viewport is its own window. The cast throws if its transform isn't a
// RectTransform.
RectTransform& WindowOf(const engine::ScrollRect& scroll) {
    return scroll.viewport ? *scroll.viewport : dynamic_cast<RectTransform&>(scroll.GetTransform());
}

template <class List>
List* CreateFor(engine::ScrollRect* scroll, const char* name) {
    if (!scroll) {
        log::Warning(std::string("XUIWarning: Create ") + name + " using null!");
        return nullptr;
    }
    // A second call for the same view finds the component again, and Init then replaces its lists.
    List& list = scroll->GetObject().GetOrAdd<List>();
    list.Init(*scroll);
    return &list;
}

}  // namespace

// One list

XUIScroll* XUIScroll::Create(engine::ScrollRect* scroll) {
    return CreateFor<XUIScroll>(scroll, "scroll");
}

void XUIScroll::Release(XUIScroll* scroll) {
    if (scroll) scroll->Fini();
}

static RectTransform& ContentOf(const engine::ScrollRect& scroll) {
    if (!scroll.content) throw std::runtime_error("The scroll view " + scroll.Name() + " has no content");
    return *scroll.content;
}

void XUIScroll::Init(engine::ScrollRect& scroll) {
    // Ends the old list first, which destroys its cells; otherwise they would stay in the content
    // beside the new ones.
    Fini();
    scrollRect_ = &scroll;
    // The content is passed twice: this list holds the rows and is also what the view moves.
    content_ = std::make_shared<XUIScrollContent>(WindowOf(scroll), ContentOf(scroll), ContentOf(scroll));
}

void XUIScroll::Fini() {
    scrollRect_ = nullptr;
    // `content_` is emptied before Destroy, so a script that calls in meanwhile finds no list.
    if (const auto content = std::exchange(content_, nullptr)) content->Destroy();
}

void XUIScroll::OnUpdate() {
    if (const auto content = content_) content->Update();
}

void XUIScroll::ScrollToIndex(int index) {
    // The temporary copy lives until Scroll returns, whereas `content_` may be reset by a callback
    // during the scroll.
    Scroll(ScrollRect(), std::shared_ptr(content_), index);
}

void XUIScroll::ScrollToEnd() {
    // With 8 rows this goes to row 7. An empty list gives -1, which the content's ScrollToIndex
    // ignores.
    if (content_) ScrollToIndex(content_->DataCount() - 1);
}

bool XUIScroll::IsAtEnd() const {
    const auto axis = AxisOf(ScrollRect());
    return axis && content_ && content_->IsAtEnd(*axis);
}

// Several lists

XUIScrollExt* XUIScrollExt::Create(engine::ScrollRect* scroll) {
    return CreateFor<XUIScrollExt>(scroll, "scrollext");
}

void XUIScrollExt::Release(XUIScrollExt* scroll) {
    if (scroll) scroll->Fini();
}

void XUIScrollExt::Init(engine::ScrollRect& scroll) {
    Fini();
    scrollRect_ = &scroll;
    // Positions count matching children only: of "Title", "ContentA", "Line" and "ContentB", the
    // lists are 0 and 1.
    for (engine::Transform* child : ContentOf(scroll).Children()) {
        const std::string& name = child->Name();
        if (name.find("Content") == name.npos && name.find("content") == name.npos) continue;
        // Find by name returns the first match, so a second list of that name could not be
        // reached.
        if (Find(name))
            throw std::runtime_error("Two lists of the scroll view " + scroll.Name() + " are named " + name);
        auto& content = dynamic_cast<RectTransform&>(*child);
        // The rows belong to the child, but scrolling moves the common content above it.
        sections_.push_back({name, std::make_shared<XUIScrollContent>(WindowOf(scroll), content, ContentOf(scroll))});
    }
}

void XUIScrollExt::Fini() {
    scrollRect_ = nullptr;
    for (const Section& section : std::exchange(sections_, {})) section.content->Destroy();
}

void XUIScrollExt::OnUpdate() {
    // The copied vector keeps the loop valid, and the lists alive, if a script calls Init or Fini.
    for (const Section& section : std::vector(sections_)) section.content->Update();
}

std::shared_ptr<XUIScrollContent> XUIScrollExt::Find(int index) const {
    // The position comes from scripts, so values out of range, negative ones included, give null.
    return index >= 0 && index < int(sections_.size()) ? sections_[index].content : nullptr;
}

std::shared_ptr<XUIScrollContent> XUIScrollExt::Find(const std::string& name) const {
    for (const Section& section : sections_)
        if (section.name == name) return section.content;
    return nullptr;
}

void XUIScrollExt::Clear() {
    for (const Section& section : std::vector(sections_)) section.content->Clear();
}

void XUIScrollExt::RefreshData() {
    for (const Section& section : std::vector(sections_)) section.content->RefreshData();
}

void XUIScrollExt::ScrollToIndex(int index, int contentIndex) {
    const auto content = Find(contentIndex);
    // Checked before the loop below, so that a wrong row number doesn't cancel what another list
    // still has to scroll to.
    if (!content || index < 0 || index >= content->DataCount()) return;
    // All lists move together, so what a hidden one was told before doesn't count any more.
    for (const Section& section : sections_) section.content->ForgetScroll();
    Scroll(ScrollRect(), content, index);
}

void XUIScrollExt::ScrollToEnd(int contentIndex) {
    // An empty list gives -1, which ScrollToIndex turns down.
    if (const auto content = Find(contentIndex)) ScrollToIndex(content->DataCount() - 1, contentIndex);
}

}  // namespace XUI
