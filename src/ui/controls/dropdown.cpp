#include "ui/controls/dropdown.h"

#include "engine/scene_object.h"

namespace XUI {

using namespace base;

std::shared_ptr<XUIDropdown> XUIDropdown::Create(engine::Dropdown* dropdown) {
    if (!dropdown) {
        log::Warning("XUIWarning: Create Dropdown using null!");
        return nullptr;
    }
    auto made = std::make_shared<XUIDropdown>();
    made->Init(dropdown);
    return made;
}

void XUIDropdown::Release(const std::shared_ptr<XUIDropdown>& dropdown) {
    if (dropdown) dropdown->Fini();
}

void XUIDropdown::Init(engine::Dropdown* dropdown) {
    Unbind();
    dropdown_ = dropdown;
    if (dropdown_) dropdown_->onValueChanged.Add({this, &XUIDropdown::TellChanged});
}

void XUIDropdown::Unbind() {
    if (dropdown_) dropdown_->onValueChanged.Remove({this, &XUIDropdown::TellChanged});
}

void XUIDropdown::Fini() {
    onValueChanged.Clear();
    if (dropdown_) dropdown_->onValueChanged.Clear();
    dropdown_ = nullptr;
}

void XUIDropdown::RemoveAllListeners() {
    onValueChanged.Clear();
    Init(std::exchange(dropdown_, nullptr).Get());
}

std::optional<std::string> XUIDropdown::CaptionText() const {
    if (dropdown_->captionText) return dropdown_->captionText->GetText();
    log::Warning("XUIWarning: _dropdown.captionText is null!");
    return std::nullopt;
}

void XUIDropdown::RemoveAt(int index) {
    if (!Has(index)) return;
    auto options = dropdown_->Options();
    options.erase(options.begin() + index);
    dropdown_->SetOptions(std::move(options));
}

std::string XUIDropdown::GetOptionText(int index) const {
    return Has(index) ? dropdown_->Options()[index].text : "";
}

void XUIDropdown::SetOptionText(int index, const std::string& text) {
    if (!Has(index)) return;
    auto options = dropdown_->Options();
    options[index].text = text;
    dropdown_->SetOptions(std::move(options));
}

DESCRIBE(XUIDropdown, "XUI.XUIDropdown") {
    using Self = XUIDropdown;
    type.function("Create", &Self::Create).function("Release", &Self::Release);
    type.method("Init", &Self::Init).method("Fini", &Self::Fini);
    type.method("RemoveAllListeners", &Self::RemoveAllListeners).event("onValueChanged", &Self::onValueChanged);
    type.property("Dropdown", &Self::Dropdown).property("captionText", &Self::CaptionText);
    type.property("gameObject",
                  [](const Self& self) { return self.Dropdown() ? &self.Dropdown()->GetObject() : nullptr; });
    type.property(
        "value", [](const Self& self) { return self.Dropdown()->Value(); },
        [](Self& self, int value) { self.Dropdown()->SetValue(value); });
    type.property("Count", &Self::Count).method("Clear", [](Self& self) { self.Dropdown()->ClearOptions(); });
    type.method("Add", &Self::Add).method("RemoveAt", &Self::RemoveAt);
    type.method("GetOptionText", &Self::GetOptionText).method("SetOptionText", &Self::SetOptionText);
}

}  // namespace XUI
