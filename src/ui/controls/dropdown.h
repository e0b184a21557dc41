// A dropdown as scripts use it.
#pragma once

#include "engine/canvas/dropdown.h"
#include "ui/controls/wrapper.h"

namespace XUI {

class XUIDropdown : public Wrapper<XUIDropdown, engine::Dropdown> {
public:
    static constexpr const char* KIND = "Dropdown";

    base::Event<int> onValueChanged;
    void RemoveAllListeners();  // those of the control, too

    std::optional<std::string> CaptionText() const;  // none, with a warning, when it has no place for one
    int Count() const { return int(Get()->Options().size()); }
    void Add(const std::string& title) { Get()->AddOptions({title}); }
    // A place that there isn't changes nothing and has no text.
    void RemoveAt(int index);
    std::string GetOptionText(int index) const;
    void SetOptionText(int index, const std::string& text);

private:
    friend Wrapper;
    void Listen(engine::Dropdown& dropdown) { dropdown.onValueChanged.Add({Held(), &XUIDropdown::TellChanged}); }
    void Silence(engine::Dropdown& dropdown) { dropdown.onValueChanged.Clear(); }
    void Forget() { onValueChanged.Clear(); }
    void TellChanged(int value) { onValueChanged(value); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
};

}  // namespace XUI
