/*
 * Lets the user choose one of several options from a list that opens over the canvas. Show() lays
 * a clear curtain over the root canvas and copies the template list, which AddItems() fills with a
 * toggle for each option. A toggle's change leads to SetValue() and Hide(), a click on the curtain
 * only to Hide(). Changes of options or value pass through RefreshShownValue(), which keeps the
 * caption in step.
 */
#include "engine/canvas/dropdown.h"

#include "engine/canvas/scroll_rect.h"
#include "engine/canvas/toggle.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(Dropdown::Option, "Dropdown.OptionData") {
    type.constructor<>();
    MEMBERS(text, image);
}

DESCRIBE(Dropdown, "Dropdown") {
    type.base<Selectable>();
    type.field("template", &Dropdown::list);
    MEMBERS(captionText, captionImage, itemText, itemImage);
    type.stored("options", &Dropdown::Options, &Dropdown::SetOptions);
    type.stored("value", &Dropdown::Value, &Dropdown::SetValue);
    MEMBERS(onValueChanged, AddOptions, ClearOptions, RefreshShownValue, Show, Hide);
}

void Dropdown::SetOptions(std::vector<Option> options) {
    options_ = std::move(options);
    // The inner max keeps the upper limit from falling below 0 when there are no options. With
    // value 4 and 3 new options the value becomes 2, and onValueChanged isn't called.
    value_ = std::clamp(value_, 0, std::max(int(options_.size()) - 1, 0));
    RefreshShownValue();
}

void Dropdown::AddOptions(const std::vector<std::string>& texts) {
    std::vector<Option> options = options_;
    for (const std::string& text : texts) options.push_back({text, nullptr});
    SetOptions(std::move(options));
}

void Dropdown::SetValue(int value) {
    value = std::clamp(value, 0, std::max(int(options_.size()) - 1, 0));
    // Compares after clamping: with 3 options and value 2, SetValue(9) does nothing and calls no
    // listeners.
    if (value == value_) return;
    value_ = value;
    RefreshShownValue();
    onValueChanged.CallEach(value_);
}

void Dropdown::RefreshShownValue() {
    // Without options value_ is 0, which is no valid index; an empty option clears the caption
    // instead.
    const Option option = options_.empty() ? Option() : options_[value_];
    if (captionText) captionText->SetText(option.text);
    if (!captionImage) return;
    captionImage->SetSprite(option.image);
    captionImage->SetEnabled(bool(option.image));
}

void Dropdown::OnEnable() {
    Selectable::OnEnable();
    if (list) list->GetObject().SetActive(false);
    RefreshShownValue();
}

void Dropdown::OnDisable() {
    Hide();
    Selectable::OnDisable();
}

void Dropdown::OnPointerClick(PointerEvent&) {
    if (MayUse()) Show();
}

void Dropdown::Show() {
    if (shown_ || !list || !IsActiveAndEnabled()) return;
    // A nested canvas is only a part of the one above it, so the search goes on to the root, which
    // the curtain has to cover.
    auto* canvas = GetObject().GetAbove<Canvas>();
    while (canvas && !canvas->IsRoot()) canvas = canvas->GetTransform().Parent()->GetObject().GetAbove<Canvas>();
    if (!canvas) return;

    // Placed in the canvas before the list is moved there, so that the list, as the later sibling,
    // is drawn over it.
    curtain_ = &SceneObject::Create("Curtain", &canvas->GetTransform());
    auto& curtain = curtain_->Add<SpriteImage>();
    curtain.SetColor(Color::CLEAR);
    // Anchors in opposite corners and no extra size make the curtain as large as the canvas.
    curtain.GetRectTransform().SetAnchorMin({0, 0});
    curtain.GetRectTransform().SetAnchorMax({1, 1});
    curtain.GetRectTransform().SetSizeDelta({0, 0});
    curtain_->Add<Button>().onClick.Add({Ref<Dropdown>(this), &Dropdown::Hide});

    // The copy begins below the list's own parent, because its anchors refer to that. It then moves to the end of the
    // canvas without changing its place on the screen, so that the canvas draws it last.
    shown_ = &list->GetObject().Clone(list->Parent());
    shown_->SetName("Dropdown List");
    AddItems(*shown_);
    shown_->GetTransform().SetParent(&canvas->GetTransform());
    shown_->SetActive(true);
}

void Dropdown::AddItems(SceneObject& shown) {
    auto* first = shown.GetBelow<Toggle>(true);
    if (!first) throw std::logic_error("The list of " + GetTransform().Path() + " has no toggle to copy");
    SceneObject& sample = first->GetObject();
    Transform& holder = *sample.GetTransform().Parent();
    const float height = dynamic_cast<RectTransform&>(sample.GetTransform()).Size().y;
    // Finds the copy of a part of the sample, such as its label, by the part's path below the toggle.
    auto partOf = [&](SceneObject& item, const Component* part) -> SceneObject* {
        std::string path;
        for (const Transform* at = part ? &part->GetTransform() : nullptr; at; at = at->Parent()) {
            // Stops at the toggle, whose own name is left out of the path because the copies get
            // other names. An icon in a label yields "/Label/Icon", of which substr(1) drops the
            // first slash.
            if (at->GetObject().Get<Toggle>())
                return path.empty() ? &item : &item.GetTransform().Find(path.substr(1))->GetObject();
            path = "/" + at->Name() + path;
        }
        return nullptr;
    };
    for (size_t i = 0; i < options_.size(); ++i) {
        SceneObject& item = sample.Clone(&holder);
        item.SetName("Item " + std::to_string(i) + ": " + options_[i].text);
        auto& rect = dynamic_cast<RectTransform&>(item.GetTransform());
        rect.SetAnchorMin({rect.AnchorMin().x, 1});
        rect.SetAnchorMax({rect.AnchorMax().x, 1});
        rect.SetSize(Axis::Vertical, height);
        // Items are stacked down from the upper edge. With height 20 and pivot 0.5, the first is
        // at -10 and the second at -30.
        rect.SetAnchoredPosition({rect.AnchoredPosition().x, -height * (float(i) + 1 - rect.Pivot().y)});
        if (SceneObject* text = partOf(item, itemText.Get())) text->Get<Text>()->SetText(options_[i].text);
        if (SceneObject* image = partOf(item, itemImage.Get())) {
            image->Get<SpriteImage>()->SetSprite(options_[i].image);
            image->Get<SpriteImage>()->SetEnabled(bool(options_[i].image));
        }
        auto& toggle = *item.Get<Toggle>();
        toggle.SetIsOnWithoutNotify(int(i) == value_);
        // The new state is ignored: choosing the current option again switches its toggle off, but
        // still closes the list, while SetValue() changes nothing.
        toggle.onValueChanged.Add([self = Ref<Dropdown>(this), i](bool) {
            if (!self) return;
            self->SetValue(int(i));
            self->Hide();
        });
        item.SetActive(true);
    }
    // The sample served only for copying and would otherwise remain as an extra item.
    sample.Destroy();

    auto& frame = dynamic_cast<RectTransform&>(shown.GetTransform());
    const float needed = height * float(options_.size());
    if (auto* inside = dynamic_cast<RectTransform*>(&holder); inside && inside != &frame) {
        // A list that can be scrolled is seen through a window, which has its final size already.
        const auto* scroll = holder.GetObject().GetAbove<ScrollRect>();
        const RectTransform* window = scroll && scroll->content == inside ? &scroll->Window() : inside;
        // Measured before `inside` is resized, as the window may be `inside` itself. With a frame
        // of 150, a window of 140 and items of 20, 3 options shrink the frame to 60 + 10 = 70,
        // while 20 options leave it at 150.
        const float border = std::max(frame.Size().y - window->Size().y, 0.0f);
        inside->SetSize(Axis::Vertical, needed);
        frame.SetSize(Axis::Vertical, std::min(frame.Size().y, needed + border));
    } else {
        frame.SetSize(Axis::Vertical, needed);
    }
}

void Dropdown::Hide() {
    if (curtain_) curtain_->Destroy();
    if (shown_) shown_->Destroy();
}

}  // namespace engine
