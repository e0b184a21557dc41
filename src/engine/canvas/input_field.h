#pragma once

#include "engine/canvas/selectable.h"
#include "engine/canvas/text.h"

namespace engine {

// A text that the player can edit. It receives keys while it has the focus.
class InputField : public Selectable, public PointerClickHandler {
public:
    enum class ContentType {
        Standard,
        Autocorrected,
        IntegerNumber,
        DecimalNumber,
        Alphanumeric,
        Name,
        EmailAddress,
        Password,
        Pin,
        Custom
    };
    enum class LineType { SingleLine, MultiLineSubmit, MultiLineNewline };  // one line or more, and what enter does

    base::Event<std::string> onValueChanged;
    base::Event<std::string> onEndEdit;
    // Called for each letter that is typed, with its position in the text: returns the letter to insert, or 0 for none.
    // It replaces the check of the content type.
    base::Callback<int(std::string text, int place, int letter)> onValidateInput;
    base::Ref<Text> textComponent;
    base::Ref<Graphic> placeholder;  // seen while there is no text
    LineType lineType = LineType::SingleLine;
    bool readOnly = false;
    int caretWidth = 2;

    std::string GetText() const;
    void SetText(std::string_view text);
    int CharacterLimit() const { return characterLimit_; }  // in UTF-16 units; 0 for no limit
    void SetCharacterLimit(int limit);
    ContentType Content() const { return contentType_; }
    void SetContent(ContentType type);

    bool IsFocused() const { return isFocused_; }
    int CaretPosition() const { return int(caret_); }
    void SetCaretPosition(int position);
    void ActivateInputField();
    void DeactivateInputField();

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnSelect(PointerEvent& event) override;
    void OnDeselect(PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void PressKeys();
    bool IsStruck(const char* key);
    void Write(std::string_view typed);
    char32_t Allowed(char32_t letter) const;
    void Replace(size_t begin, size_t count, std::u32string_view with);
    void TellChanged();
    void ShowText();
    void ShowCaret();
    std::u32string PartInLine(const std::u32string& text);

    std::u32string text_;
    int characterLimit_ = 0;
    ContentType contentType_ = ContentType::Standard;
    bool isFocused_ = false;
    int focusedIn_ = 0;  // the frame in which it got the focus
    size_t caret_ = 0;
    size_t shownFrom_ = 0;   // the first visible letter of a line that is too long
    base::Vector2 room_{0};  // for which the text was cut
    double caretMoved_ = 0;
    std::string heldKey_;
    double nextStrike_ = 0;
    base::Ref<SpriteImage> caretLine_;
};

}  // namespace engine
