// Script wrapper for a dropdown.
#pragma once

#include "engine/canvas/dropdown.h"
#include "ui/controls/wrapper.h"

namespace XUI {

class XUIDropdown : public Wrapper<XUIDropdown, engine::Dropdown> {
public:
    static constexpr const char* KIND = "Dropdown";

    base::Event<int> onValueChanged;
    void RemoveAllListeners();  // also removes listeners that were added to the control directly

    std::optional<std::string> CaptionText() const;  // nothing, with a warning, if the control has no caption
    int Count() const { return int(Get()->Options().size()); }
    void Add(const std::string& title) { Get()->AddOptions({title}); }
    // An index out of range has an empty text, and changes nothing.
    void RemoveAt(int index);
    std::string GetOptionText(int index) const;
    void SetOptionText(int index, const std::string& text);

private:
    friend Wrapper;
    void Listen(engine::Dropdown& dropdown) { dropdown.onValueChanged.Add({Held(), &XUIDropdown::TellChanged}); }
    void RemoveListeners(engine::Dropdown& dropdown) { dropdown.onValueChanged.Clear(); }
    void Forget() { onValueChanged.Clear(); }
    void TellChanged(int value) { onValueChanged.CallEach(value); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
};

}  // namespace XUI
