/*
 * Edits the options of a wrapped dropdown on behalf of scripts. A change to one option takes a
 * copy of the whole list, alters the copy and sets it again.
 */
#include "ui/controls/dropdown.h"

namespace XUI {

using namespace base;

void XUIDropdown::RemoveAllListeners() {
    // Fetched before Fini, so that Init can be given the same control afterwards.
    const Ref<engine::Dropdown> dropdown = Get();
    Fini();
    Init(dropdown.Get());
}

std::optional<std::string> XUIDropdown::CaptionText() const {
    if (Get()->captionText) return Get()->captionText->GetText();
    log::Warning("XUIWarning: _dropdown.captionText is null!");
    return std::nullopt;
}

void XUIDropdown::RemoveAt(int index) {
    // With three options, index 2 removes the last one, while -1 and 3 leave the list alone.
    // Erasing at such an index would be undefined.
    if (!Has(index)) return;
    auto options = Get()->Options();
    options.erase(options.begin() + index);
    Get()->SetOptions(std::move(options));
}

std::string XUIDropdown::GetOptionText(int index) const {
    return Has(index) ? Get()->Options()[index].text : "";
}

void XUIDropdown::SetOptionText(int index, const std::string& text) {
    if (!Has(index)) return;
    auto options = Get()->Options();
    options[index].text = text;
    Get()->SetOptions(std::move(options));
}

DESCRIBE(XUIDropdown, "XUI.XUIDropdown") {
    using Self = XUIDropdown;
    Self::Describe(type);
    MEMBERS(Init, Fini, RemoveAllListeners, onValueChanged, Add, RemoveAt, GetOptionText, SetOptionText);
    PROPERTIES(Count);
    type.property("Dropdown", &Self::Get).property("captionText", &Self::CaptionText);
    type.property(
        "value", [](const Self& self) { return self.Get()->Value(); },
        [](Self& self, int value) { self.Get()->SetValue(value); });
    type.method("Clear", [](Self& self) { self.Get()->ClearOptions(); });
}

}  // namespace XUI
