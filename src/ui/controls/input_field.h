// Script wrapper for an input field. Its character limit counts the width of each character, by one of several rules.
#pragma once

#include "engine/canvas/input_field.h"
#include "ui/controls/wrapper.h"

namespace XUI {

class XUIInputField : public Wrapper<XUIInputField, engine::InputField> {
public:
    static constexpr const char* KIND = "InputField";

    enum class SplitType {
        ASCII,    // width 1 for ASCII characters other than the question mark, otherwise 2
        GB,       // 1 for ASCII characters, otherwise 2
        Unicode,  // 1 below U+0100, otherwise 2
        UTF8      // 1 for ASCII characters, otherwise 3
    };

    base::Event<std::string> onValueChanged;
    base::Event<std::string> onEndEdit;
    int characterLimit = 0;  // 0 or less for none; taken over from the field, whose own limit is switched off
    SplitType splitType = SplitType::ASCII;

    std::string SplitString(const std::string& text) const;  // the text, cut to the limit
    void OnEndEditCheck(const std::string& text) const { Get()->SetText(SplitString(text)); }

    // Looks for the rich-text tags <b>, <i>, <size>, <color>, <material> and <quad>, in this order. Returns the first
    // one that the text contains, or an empty text. <quad> is returned as "< quad >", with spaces.
    static std::string GetRichTextTag(std::string_view text);
    static bool CheckRichTextTag(std::string_view text) { return !GetRichTextTag(text).empty(); }

private:
    friend Wrapper;
    void Listen(engine::InputField& field);
    void RemoveListeners(engine::InputField& field);
    void Forget();
    void TellChanged(const std::string& text) { onValueChanged.CallEach(text); }
    void TellEnd(const std::string& text) { onEndEdit.CallEach(text); }

    int ownLimit_ = 0;  // the field's limit before it was wrapped
};

}  // namespace XUI
