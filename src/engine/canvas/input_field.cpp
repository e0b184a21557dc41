/*
 * Keeps an edited text as a string of whole letters and shows it through a separate text
 * component, with an image as the caret. The focus follows the event system's selection. While the
 * field has it, each update passes typed letters through Allowed and Write, then handles the keys,
 * then blinks the caret. Changes of the text end in TellChanged, which redraws before it calls the
 * listeners. Positions such as caret_ and shownFrom_ count letters, while the character limit
 * counts UTF-16 units.
 */
#include "engine/canvas/input_field.h"

#include "base/unicode.h"
#include "engine/canvas/event_system.h"
#include "engine/input.h"
#include "engine/scene_object.h"
#include "engine/time.h"

namespace engine {

using namespace base;

DESCRIBE(InputField::ContentType, "InputField.ContentType") {
    VALUES(Standard, Autocorrected, IntegerNumber, DecimalNumber, Alphanumeric, Name, EmailAddress, Password, Pin,
           Custom);
}

DESCRIBE(InputField::LineType, "InputField.LineType") {
    VALUES(SingleLine, MultiLineSubmit, MultiLineNewline);
}

DESCRIBE(InputField, "InputField") {
    using Self = InputField;
    type.base<Selectable>();
    MEMBERS(textComponent, placeholder, lineType, readOnly, caretWidth);
    // These go through setters rather than plain fields, so that a value set by name also redraws
    // the field or cuts the text.
    type.stored("contentType", &Self::Content, &Self::SetContent);
    type.stored("characterLimit", &Self::CharacterLimit, &Self::SetCharacterLimit);
    type.stored("text", &Self::GetText, &Self::SetText);
    MEMBERS(onValueChanged, onEndEdit, ActivateInputField, DeactivateInputField);
    type.property(
        "onValidateInput", [](const Self& self) { return self.onValidateInput; },
        [](Self& self, base::Callback<int(std::string, int, int)> check) { self.onValidateInput = std::move(check); });
    type.property("isFocused", &Self::IsFocused);
    type.property("caretPosition", &Self::CaretPosition, &Self::SetCaretPosition);
}

namespace {

constexpr double FIRST_REPEAT = 0.5, REPEATS = 0.04;  // seconds until a held key repeats, and between repeats
// Seconds for which the caret is seen, and then hidden for as long.
constexpr double BLINKS = 0.5;

// Bytes that can't be decoded become U+FFFD instead of ending the text. The loop relies on
// TakeCharacter to shorten the view, even when it returns nothing.
std::u32string Letters(std::string_view text) {
    std::u32string letters;
    while (!text.empty()) letters.push_back(TakeCharacter(text).value_or(U'\uFFFD'));
    return letters;
}
std::string Joined(std::u32string_view letters) {
    std::string text;
    for (char32_t letter : letters) AppendCharacter(text, letter);
    return text;
}
// Counts UTF-16 units: a letter above 0xFFFF takes two, so "a" followed by an emoji such as
// U+1F600 is 2 letters but 3 units.
size_t Units(std::u32string_view letters) {
    size_t units = letters.size();
    for (char32_t letter : letters) units += letter > 0xFFFF;
    return units;
}

bool IsDigit(char32_t letter) {
    return letter >= '0' && letter <= '9';
}
bool IsLetter(char32_t letter) {
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z');
}

}  // namespace

// The text

std::string InputField::GetText() const {
    return Joined(text_);
}

void InputField::SetText(std::string_view text) {
    std::u32string letters = Letters(text);
    if (lineType == LineType::SingleLine) std::erase(letters, U'\n');
    // Replace applies the character limit, and calls the listeners only if the resulting text
    // differs from the present one.
    Replace(0, text_.size(), letters);
    caret_ = std::min(caret_, text_.size());
    ShowText();
}

void InputField::SetCharacterLimit(int limit) {
    characterLimit_ = std::max(limit, 0);
    // Replacing nothing at the end leaves the text as it is, but makes Replace cut it to the new
    // limit and report the change if there is one.
    Replace(text_.size(), 0, {});
}

void InputField::SetContent(ContentType type) {
    contentType_ = type;
    ShowText();
}

void InputField::SetCaretPosition(int position) {
    caret_ = size_t(std::clamp(position, 0, int(text_.size())));
    ShowText();
}

// Builds the new text aside, so that it can be cut and compared before anything changes. begin
// must not lie beyond the end of the text; a count that reaches too far is shortened by the string
// itself.
void InputField::Replace(size_t begin, size_t count, std::u32string_view with) {
    std::u32string text = text_;
    text.replace(begin, count, with);
    // Whole letters are dropped from the end, so a letter of two units isn't split: with a limit
    // of 3, "ab" and an emoji (4 units) become "ab".
    if (characterLimit_ > 0)
        for (size_t units = Units(text); units > size_t(characterLimit_); text.pop_back())
            units -= Units({&text.back(), 1});
    if (text == text_) return;
    text_ = std::move(text);
    // Has to come before TellChanged, because drawing uses the caret as an index into the letter
    // positions.
    caret_ = std::min(caret_, text_.size());
    TellChanged();
}

void InputField::TellChanged() {
    ShowText();
    onValueChanged.CallEach(GetText());
}

// Writing

void InputField::ActivateInputField() {
    if (!MayUse() || isFocused_) return;
    EventSystem::Get().Select(&GetObject());
    // If another selection is still going on, this one is delayed, and OnSelect calls this function again. A listener
    // may also have selected another object.
    if (EventSystem::Get().Selected() != &GetObject()) return;
    isFocused_ = true;
    focusedIn_ = Time::FrameCount();
    // Editing starts at the end of the text, also when a press gave the focus: OnPointerDown
    // doesn't move the caret then.
    caret_ = text_.size();
    ShowText();
}

void InputField::DeactivateInputField() {
    // The flag is cleared before the listeners are called, so a listener that causes another call
    // doesn't make onEndEdit run twice.
    if (!std::exchange(isFocused_, false)) return;
    // Without the focus, a long line is shown from its beginning again.
    shownFrom_ = 0;
    ShowText();
    onEndEdit.CallEach(GetText());
}

void InputField::OnSelect(PointerEvent& event) {
    Selectable::OnSelect(event);
    ActivateInputField();
}
void InputField::OnDeselect(PointerEvent& event) {
    DeactivateInputField();
    Selectable::OnDeselect(event);
}

void InputField::OnPointerDown(PointerEvent& event) {
    // Read before the base class handles the press, as that may select the object and so give it
    // the focus.
    const bool wasFocused = isFocused_;
    Selectable::OnPointerDown(event);
    if (!isFocused_ || !textComponent) return;
    const auto point = PointOn(textComponent->GetTransform(), event.position, event.pressHit.camera.Get());
    if (!point || !wasFocused) return;
    // The text component knows just the visible part, so the hidden letters are added: with
    // shownFrom_ at 5, its letter 3 is letter 8 of the text.
    SetCaretPosition(int(shownFrom_ + textComponent->LetterAt(*point)));
    if (lineType != LineType::SingleLine) textComponent->ScrollTo(caret_, true);
}
void InputField::OnPointerClick(PointerEvent&) {
    ActivateInputField();
}

void InputField::OnEnable() {
    Selectable::OnEnable();
    // Typed markup is to appear as the letters that were typed.
    if (textComponent) textComponent->SetReadsMarkup(false);
    ShowText();
}

void InputField::OnDisable() {
    // Disabling the field ends the editing too, so onEndEdit is called here if it had the focus.
    DeactivateInputField();
    Selectable::OnDisable();
}

void InputField::OnUpdate() {
    Selectable::OnUpdate();
    // The screen may have been turned.
    const bool isPart = lineType == LineType::SingleLine || isFocused_;
    // ShowText stores the size in room_, so this redraws once per change of size and not in each
    // frame.
    if (isPart && textComponent && textComponent->GetRectTransform().Size() != room_) ShowText();
    // Keys are ignored in the frame in which the field gets the focus: they may have been meant for the previous field.
    if (!isFocused_ || focusedIn_ == Time::FrameCount()) return;
    // Typed letters come before the keys, so that letters typed in the same frame as enter still
    // get into the text before it is submitted. A read-only field skips them but still handles
    // keys, so its caret can move.
    if (!readOnly) Write(Input::TypedText());
    PressKeys();
    ShowCaret();
}

// Inserts letter by letter, because Allowed judges each one by the text and caret that the
// previous ones left. The listeners are called once for all of them.
void InputField::Write(std::string_view typed) {
    bool hasChanged = false;
    for (char32_t typedLetter : Letters(typed)) {
        const char32_t letter = Allowed(typedLetter);
        if (letter == 0) continue;
        // The first letter that doesn't fit ends the input; shorter ones after it aren't tried.
        if (characterLimit_ > 0 && Units(text_) + Units({&letter, 1}) > size_t(characterLimit_)) break;
        text_.insert(caret_++, 1, letter);
        hasChanged = true;
    }
    if (hasChanged) TellChanged();
}

char32_t InputField::Allowed(char32_t letter) const {
    // The callback decides alone: even the test for control characters below is skipped. Negative
    // results count as 0, which drops the letter.
    if (onValidateInput) return char32_t(std::max(onValidateInput(GetText(), int(caret_), int(letter)), 0));
    if (letter < ' ' && (letter != '\n' || lineType == LineType::SingleLine)) return 0;
    const bool isSign = letter == '-' && caret_ == 0 && text_.find(U'-') == text_.npos;
    switch (contentType_) {
        case ContentType::Pin:
            return IsDigit(letter) ? letter : 0;
        case ContentType::IntegerNumber:
            return IsDigit(letter) || isSign ? letter : 0;
        case ContentType::DecimalNumber:
            return IsDigit(letter) || isSign || (letter == '.' && text_.find(U'.') == text_.npos) ? letter : 0;
        case ContentType::Alphanumeric:
            return IsDigit(letter) || IsLetter(letter) ? letter : 0;
        case ContentType::Name: {
            // A name has no space at its start or after another space, and a to z are raised at
            // the start of each word: typing "ann", two spaces and "lee" gives "Ann Lee".
            const bool begins = caret_ == 0 || text_[caret_ - 1] == ' ';
            if (letter == ' ') return begins ? 0 : letter;
            if (IsDigit(letter)) return 0;
            return begins && letter >= 'a' && letter <= 'z' ? letter - 'a' + 'A' : letter;
        }
        case ContentType::EmailAddress: {
            constexpr std::u32string_view OTHERS = U"!#$%&'*+-/=?^_`{|}~.";
            if (letter == '@') return text_.find(U'@') == text_.npos ? letter : 0;
            return IsDigit(letter) || IsLetter(letter) || OTHERS.find(letter) != OTHERS.npos ? letter : 0;
        }
        default:
            return letter;
    }
}

// Whether the key was pressed in this frame, or repeats because it is held.
bool InputField::IsStruck(const char* key) {
    // Unscaled time, so that repeating doesn't depend on the speed of the game's time.
    const double now = Time::UnscaledNow();
    if (Input::WentDown(key)) {
        // One key at a time is remembered, so a newly pressed key stops the repeating of the one
        // before.
        heldKey_ = key;
        nextStrike_ = now + FIRST_REPEAT;
        return true;
    }
    if (heldKey_ != key || !Input::IsDown(key) || now < nextStrike_) return false;
    // Counted from now and not from the missed moment: after a slow frame a key strikes once,
    // without catching up.
    nextStrike_ = now + REPEATS;
    return true;
}

void InputField::PressKeys() {
    const size_t caret = caret_;
    // IsStruck is asked first in these conditions, so that it keeps track of the key even when the
    // caret can't move.
    if (IsStruck("left") && caret_ > 0) --caret_;
    if (IsStruck("right") && caret_ < text_.size()) ++caret_;
    if (Input::WentDown("home")) caret_ = 0;
    if (Input::WentDown("end")) caret_ = text_.size();
    if (caret != caret_) ShowText();
    if (IsStruck("backspace") && caret_ > 0 && !readOnly) {
        // The caret steps back first, and the letter now behind it is removed: in "abc" with the
        // caret at 3, letter 2 goes and "ab" is left.
        --caret_;
        Replace(caret_, 1, {});
    }
    if (IsStruck("delete") && caret_ < text_.size() && !readOnly) Replace(caret_, 1, {});
    // Giving up the selection leads to OnDeselect, which ends the editing. The text stays as
    // edited.
    if (Input::WentDown("escape")) return EventSystem::Get().Select(nullptr);
    if (!Input::WentDown("return") && !Input::WentDown("keypad enter")) return;
    if (lineType != LineType::MultiLineNewline) return EventSystem::Get().Select(nullptr);
    // Goes through Write, so the line break is subject to the limit and to Allowed like a typed
    // letter.
    if (!readOnly) Write("\n");
}

// Showing

// The visible part of a single line: if it is too long, the part around the caret.
std::u32string InputField::PartInLine(const std::u32string& text) {
    // A little more than the real width, so that rounding doesn't cut a text that just fits.
    const float room = room_.x * 1.0001f;
    const std::vector<float> places = textComponent->PlacesInLine(Joined(text));
    // Entry i of places is where letter i begins, and the last entry is the end of the text. With
    // places 0, 10, 20, 30, 40, a room of 25 and the caret at 4, shownFrom_ moves from 0 to 2,
    // where 40 - 20 fits.
    shownFrom_ = isFocused_ ? std::min(shownFrom_, caret_) : 0;
    while (shownFrom_ < caret_ && isFocused_ && places[caret_] - places[shownFrom_] > room) ++shownFrom_;
    if (room <= 0) return text.substr(shownFrom_);
    // Letters were deleted, or the field has grown.
    while (shownFrom_ > 0 && places.back() - places[shownFrom_ - 1] <= room) --shownFrom_;
    // Finds the first place beyond the room. The one before it ends the visible part, so a letter
    // that would stick out is left out whole.
    const auto end = std::upper_bound(places.begin() + ptrdiff_t(shownFrom_), places.end(), places[shownFrom_] + room);
    return text.substr(shownFrom_, size_t(end - places.begin()) - 1 - shownFrom_);
}

void InputField::ShowText() {
    // Restarts the blinking, so the caret is visible right after each change or move.
    caretMoved_ = Time::UnscaledNow();
    if (placeholder) placeholder->SetEnabled(text_.empty());
    if (!textComponent) return;
    const bool isSecret = contentType_ == ContentType::Password || contentType_ == ContentType::Pin;
    room_ = textComponent->GetRectTransform().Size();
    // One star per letter, so that caret positions mean the same in the shown text as in the real
    // one.
    std::u32string shown = isSecret ? std::u32string(text_.size(), U'*') : text_;
    if (lineType == LineType::SingleLine)
        shown = PartInLine(shown);
    else
        shownFrom_ = 0;
    textComponent->SetText(Joined(shown));
    if (lineType != LineType::SingleLine) textComponent->ScrollTo(isFocused_ ? caret_ : 0);
    ShowCaret();
}

void InputField::ShowCaret() {
    const double sinceMove = Time::UnscaledNow() - caretMoved_;
    // Seen in the first half of each second since the last move: at 1.2 s the remainder is 0.2 and
    // it shows, at 1.7 s it is 0.7 and it doesn't.
    const bool isSeen = isFocused_ && textComponent && std::fmod(sinceMove, BLINKS * 2) < BLINKS;
    if (!caretLine_ && isSeen) {
        caretLine_ = &SceneObject::Create("Caret", &textComponent->GetTransform()).Add<SpriteImage>();
        // Otherwise the caret could catch presses that are meant for the field.
        caretLine_->raycastTarget = false;
        caretLine_->GetRectTransform().SetPivot({0, 0});
    }
    if (!caretLine_) return;
    caretLine_->SetEnabled(isSeen);
    if (!isSeen) return;
    caretLine_->SetColor(textComponent->GetColor());
    RectTransform& rect = caretLine_->GetRectTransform();
    rect.SetSizeDelta({float(caretWidth), textComponent->LineHeight()});
    // The text component holds just the visible part, so the caret is counted from shownFrom_.
    // PartInLine keeps that at or before the caret.
    rect.SetLocalPosition({textComponent->PlaceBefore(caret_ - shownFrom_), 0});
}

}  // namespace engine
