// A dropdown as scripts use it.
#pragma once

#include "engine/canvas/dropdown.h"

namespace XUI {

class XUIDropdown {
public:
    using IsObject = void;

    // None, with a warning, without a dropdown.
    static std::shared_ptr<XUIDropdown> Create(engine::Dropdown* dropdown);
    static void Release(const std::shared_ptr<XUIDropdown>& dropdown);
    ~XUIDropdown() { Unbind(); }
    XUIDropdown() = default;
    XUIDropdown(const XUIDropdown&) = delete;

    void Init(engine::Dropdown* dropdown);
    void Fini();
    engine::Dropdown* Dropdown() const { return dropdown_.Get(); }

    base::Event<int> onValueChanged;
    void RemoveAllListeners();

    std::optional<std::string> CaptionText() const;  // none, with a warning, when it has no place for one
    int Count() const { return int(dropdown_->Options().size()); }
    void Add(const std::string& title) { dropdown_->AddOptions({title}); }
    // A place that there isn't changes nothing and has no text.
    void RemoveAt(int index);
    std::string GetOptionText(int index) const;
    void SetOptionText(int index, const std::string& text);

private:
    bool Has(int index) const { return index >= 0 && index < Count(); }
    void TellChanged(int value) { onValueChanged(value); }
    void Unbind();

    base::Ref<engine::Dropdown> dropdown_;
};

}  // namespace XUI
