/*
 * Passes a field's changes on to script events, measures text against a width limit and recognises
 * rich-text tags. Listen takes the limit over from the field, and RemoveListeners puts it back.
 * Typing itself is not cut here: SplitString does that when it is called, directly or through
 * OnEndEditCheck.
 */
#include "ui/controls/input_field.h"

#include "base/text.h"

namespace XUI {

using namespace base;

void XUIInputField::Listen(engine::InputField& field) {
    // Kept twice, because scripts may change characterLimit, while ownLimit_ stays as the value to
    // restore.
    characterLimit = ownLimit_ = field.CharacterLimit();
    field.SetCharacterLimit(0);
    const auto held = Held();
    field.onValueChanged.Add({held, &XUIInputField::TellChanged});
    field.onEndEdit.Add({held, &XUIInputField::TellEnd});
}

void XUIInputField::RemoveListeners(engine::InputField& field) {
    field.onValueChanged.Clear();
    field.onEndEdit.Clear();
    field.onValidateInput = nullptr;
    field.SetCharacterLimit(ownLimit_);  // restored, because the next wrapper of the field reads it
}

void XUIInputField::Forget() {
    onValueChanged.Clear();
    onEndEdit.Clear();
}

// U+00E9, for example, has width 1 under Unicode, 2 under GB and ASCII, and 3 under UTF8.
static int WidthOf(char16_t unit, XUIInputField::SplitType type) {
    switch (type) {
        case XUIInputField::SplitType::ASCII:
            return unit < 0x80 && unit != '?' ? 1 : 2;
        case XUIInputField::SplitType::GB:
            return unit < 0x80 ? 1 : 2;
        case XUIInputField::SplitType::Unicode:
            return unit < 0x100 ? 1 : 2;
        case XUIInputField::SplitType::UTF8:
            return unit < 0x80 ? 1 : 3;
    }
    return 0;
}

std::string XUIInputField::SplitString(const std::string& text) const {
    if (characterLimit <= 0) return text;
    // An unknown type would give each character width 0, so the limit would never apply. The
    // result is empty instead.
    if (splitType < SplitType::ASCII || splitType > SplitType::UTF8) return {};
    int width = 0;
    size_t kept = 0;
    for (const char16_t unit : ToUtf16(text)) {
        width += WidthOf(unit, splitType);
        // With limit 5 under GB, two letters and two Chinese characters add up to 1, 2, 4 and 6,
        // so the last one is dropped. A wide character is never kept in part.
        if (width > characterLimit) return std::string(Sub16(text, 0, kept));
        ++kept;
    }
    return text;
}

namespace {

// `begin` and `end` delimit the opening tag, on one line; `close` is the closing tag, anywhere behind it.
struct Tag {
    std::string_view name, begin, end, close;
};
// In lower case, because the text is lowered before the search. An empty `end` or `close` is found
// at once, so it demands nothing.
constexpr Tag TAGS[] = {
    {"<b>", "<b>", "", "</b>"},
    {"<i>", "<i>", "", "</i>"},
    {"<size>", "<size=", ">", "</size>"},
    {"<color>", "<color=", ">", "</color>"},
    {"<material>", "<material=", ">", "</material>"},
    {"< quad >", "<quad", "/>", ""},
};

bool HasTag(std::string_view text, const Tag& tag) {
    size_t begin = text.find(tag.begin);
    while (begin != text.npos) {
        const size_t lineEnd = std::min(text.find('\n', begin), text.size());
        // The cut keeps positions valid for the whole text. In "<size=20>big</size>" the opening
        // tag ends at 8, and the closing tag is found at 12.
        const size_t end = text.substr(0, lineEnd).find(tag.end, begin + tag.begin.size());
        // If no closing tag follows here, none follows a later opening tag either.
        if (end != text.npos) return text.find(tag.close, end + tag.end.size()) != text.npos;
        // If the first opening on a line has no end, later ones on that line have none either, so
        // the search goes on behind it.
        begin = text.find(tag.begin, lineEnd);
    }
    return false;
}

}  // namespace

std::string XUIInputField::GetRichTextTag(std::string_view text) {
    const std::string letters = ToLower(text);
    for (const Tag& tag : TAGS)
        if (HasTag(letters, tag)) return std::string(tag.name);
    return {};
}

DESCRIBE(XUIInputField::SplitType, "XUI.XUIInputField.SplitType") {
    VALUES(ASCII, GB, Unicode, UTF8);
}

DESCRIBE(XUIInputField, "XUI.XUIInputField") {
    using Self = XUIInputField;
    Self::Describe(type);
    MEMBERS(CheckRichTextTag, GetRichTextTag, SplitString, OnEndEditCheck, characterLimit);
    type.field("SplitType", &Self::splitType);
    MEMBERS(onValueChanged, onEndEdit);
    // A second name for the same event, so both names share their listeners.
    type.event("onValueChange", &Self::onValueChanged);
    type.property("InputField", &Self::Get);
    type.property("placeholder", [](const Self& self) { return self.Get()->placeholder; });
    type.property(
        "enable", [](const Self& self) { return self.Get()->IsEnabled(); },
        [](Self& self, bool enabled) { self.Get()->SetEnabled(enabled); });
    type.property(
        "interactable", [](const Self& self) { return self.Get()->interactable; },
        [](Self& self, bool interactable) { self.Get()->interactable = interactable; });
    type.property(
        "text", [](const Self& self) { return self.Get()->GetText(); },
        [](Self& self, const std::optional<std::string>& text) {
            // A missing text leaves the field as it is; an empty one clears it.
            if (text) self.Get()->SetText(*text);
        });
    type.property(
        "onValidateInput", [](const Self& self) { return self.Get()->onValidateInput; },
        [](Self& self, base::Callback<int(std::string, int, int)> check) {
            self.Get()->onValidateInput = std::move(check);
        });
}

}  // namespace XUI
