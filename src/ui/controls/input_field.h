// An input field as scripts use it: its limit counts how wide letters are, by one of several rules.
#pragma once

#include "engine/canvas/input_field.h"

namespace XUI {

class XUIInputField {
public:
    using IsObject = void;

    enum class SplitType {
        ASCII,    // 1 for ASCII letters other than the question mark, otherwise 2
        GB,       // 1 for ASCII letters, otherwise 2
        Unicode,  // 1 below U+0100, otherwise 2
        UTF8      // 1 for ASCII letters, otherwise 3
    };

    // None, with a warning, without a field. The wrapper takes over the field's own limit.
    static std::shared_ptr<XUIInputField> Create(engine::InputField* field);
    // Nobody listens any more, neither to it nor to the field behind it.
    static void Release(const std::shared_ptr<XUIInputField>& field);
    explicit XUIInputField(engine::InputField& field);
    ~XUIInputField();
    XUIInputField(const XUIInputField&) = delete;

    base::Event<std::string> onValueChanged;
    base::Event<std::string> onEndEdit;
    int characterLimit = 0;  // 0 or less for none
    SplitType splitType = SplitType::ASCII;

    engine::InputField* InputField() const { return field_.Get(); }
    std::string SplitString(const std::string& text) const;  // as much of it as the limit allows
    void OnEndEditCheck(const std::string& text) const { field_->SetText(SplitString(text)); }

    // Marks that would change how the text looks: the first kind that is in it, or an empty text.
    static std::string GetRichTextTag(std::string_view text);
    static bool CheckRichTextTag(std::string_view text) { return !GetRichTextTag(text).empty(); }

private:
    void TellChanged(const std::string& text) { onValueChanged(text); }
    void TellEnd(const std::string& text) { onEndEdit(text); }

    base::Ref<engine::InputField> field_;
};

}  // namespace XUI
