/*
 * Puts a view's listed texts, dropdowns and images into the player's language and lets go of them
 * again. OnLocalization gets words by id from XUILocalizationManager, sets them, and asks for
 * fonts and sprites under their localized names. OnEmptyLocalization cancels pending fonts, passes
 * the sprites' names to EmptySprite and blanks texts that the next OnLocalization can set anew.
 * Both work on the same lists, which Clear empties, and both may run repeatedly for one view.
 */
#include "ui/text/localization.h"

#include "ui/sprite_manager.h"
#include "ui/text/localization_manager.h"

namespace XUI {

using namespace base;
using Local = XUILocalizationManager;

DESCRIBE(XUILocalization::XUITextData, "XUI.XUILocalization.XUITextData") {
    MEMBERS(Trans, TextComponent, TextId);
}

DESCRIBE(XUILocalization::XUIImageData, "XUI.XUILocalization.XUIImageData") {
    MEMBERS(ImageComponent);
}

DESCRIBE(XUILocalization::XUIDropdownData, "XUI.XUILocalization.XUIDropdownData") {
    MEMBERS(dropdownComponent, textIDList);
}

DESCRIBE(XUILocalization, "XUI.XUILocalization") {
    using Self = XUILocalization;
    type.base<engine::Component>();
    MEMBERS(textStageId, textDataList, ignoreTextDataList, imageDataList, dropdownDataList, ignoreDropdownDataList,
            OnLocalization, OnEmptyLocalization, IsIgnoreText, IsIgnoreDropdown);
    // The name is overloaded, so a plain member pointer would be ambiguous. Each lambda picks one
    // overload by its argument type.
    type.method("GetTextData", [](const Self& self, const std::string& name) { return self.GetTextData(name); });
    type.method("GetTextData", [](const Self& self, const engine::Text* text) { return self.GetTextData(text); });
}

namespace {

// Nothing for an id without a text, or with the placeholder text only.
std::optional<std::string> TextOf(int id) {
    // An entry whose TextId was left at its default of -1 ends here.
    if (id <= 0) return std::nullopt;
    std::string text = Local::GetLocalText(id);
    // GetLocalText answers an id without an entry with its digits: 512 comes back as "512", which
    // counts as no text.
    if (text == std::to_string(id) || text == "TestString") return std::nullopt;
    return text;
}

// Texts without a font are invisible, and left as they are.
bool HasFont(const Ref<engine::Text>& text) {
    return text && text->GetFont();
}

// Needs a text that has a font, because the font's name is read without a check. Callers test
// HasFont first.
void Show(engine::Text& text, std::string words) {
    text.SetText(std::move(words));
    const std::string& font = text.GetFont()->Name();
    if (XUILocalization::IsNeedLocalizeFont(font)) Local::FillFont(Local::GetLocalName(font), &text);
}

// All or nothing: the words go into a copy of the options, so a list of the wrong length or a
// single id without a text leaves the dropdown as it was. Three options with the ids 11, 12 and 0
// change nothing, since 0 has no text.
void Localize(engine::Dropdown& dropdown, const std::vector<int>& textIds) {
    std::vector<engine::Dropdown::Option> options = dropdown.Options();
    if (textIds.empty() || textIds.size() != options.size() || !HasFont(dropdown.captionText)) return;
    for (size_t i = 0; i < options.size(); ++i) {
        auto text = TextOf(textIds[i]);
        if (!text) return;
        options[i].text = std::move(*text);
    }
    dropdown.SetOptions(std::move(options));
    // The caption is a text of its own, so it needs the chosen option's words and its font
    // separately. There is at least one option here, as an empty id list has returned above.
    Show(*dropdown.captionText, dropdown.Options()[dropdown.Value()].text);
}

// Clears only words that OnLocalization sets anew. Others must stay, because the same view may be shown again.
void Empty(const Ref<engine::Text>& text, bool isLocal) {
    if (!HasFont(text)) return;
    // Without isLocal the words stay, and only the pending font is cancelled.
    if (isLocal) text->SetText("");
    const std::string& font = text->GetFont()->Name();
    Local::EmptyFont(Local::GetLocalName(font.empty() ? "Normal" : font), text.Get());
}

}  // namespace

void XUILocalization::OnLocalization() {
    for (const XUITextData& data : textDataList) {
        if (!data.IsExist() || !HasFont(data.TextComponent)) continue;
        // An entry without a text keeps the words it was designed with.
        if (auto text = TextOf(data.TextId)) Show(*data.TextComponent, std::move(*text));
    }
    for (const XUITextData& data : ignoreTextDataList)
        if (data.IsExist() && HasFont(data.TextComponent)) Show(*data.TextComponent, "");
    for (const XUIDropdownData& data : dropdownDataList)
        if (data.dropdownComponent) Localize(*data.dropdownComponent, data.textIDList);
    for (const XUIDropdownData& data : ignoreDropdownDataList)
        if (data.dropdownComponent && HasFont(data.dropdownComponent->captionText))
            Show(*data.dropdownComponent->captionText, "");
    for (XUIImageData& data : imageDataList) {
        if (!data.ImageComponent) continue;
        // Remembered while the sprite is there. If the image has lost it by the next call, the
        // stored name still brings the picture back.
        if (const auto sprite = data.ImageComponent->GetSprite()) data.shown = sprite->Name();
        if (!data.shown.empty())
            XUISpriteManager::FillSprite(Local::GetLocalName(data.shown), data.ImageComponent.Get());
    }
}

void XUILocalization::OnEmptyLocalization() {
    // Asks TextOf just as OnLocalization does, so words that couldn't be set again aren't cleared.
    for (const XUITextData& data : textDataList) Empty(data.TextComponent, TextOf(data.TextId).has_value());
    for (const XUITextData& data : ignoreTextDataList) Empty(data.TextComponent, true);
    for (const XUIImageData& data : imageDataList)
        if (data.ImageComponent && data.ImageComponent->GetSprite())
            XUISpriteManager::EmptySprite(Local::GetLocalName(data.ImageComponent->GetSprite()->Name()));
    // Captions of dropdownDataList keep their words, since Localize may decline to set them again.
    // Those of ignoreDropdownDataList are placeholders and are blanked.
    for (const auto* list : {&dropdownDataList, &ignoreDropdownDataList})
        for (const XUIDropdownData& data : *list)
            if (data.dropdownComponent) Empty(data.dropdownComponent->captionText, list == &ignoreDropdownDataList);
}

void XUILocalization::Clear() {
    textDataList.clear();
    imageDataList.clear();
    dropdownDataList.clear();
    ignoreTextDataList.clear();
    ignoreDropdownDataList.clear();
}

// Returns a copy of the first match, so changing the result leaves the list's entry alone.
std::optional<XUILocalization::XUITextData> XUILocalization::GetTextData(const std::string& name) const {
    for (const XUITextData& data : textDataList)
        if (data.Trans && data.Trans->Name() == name) return data;
    return std::nullopt;
}

std::optional<XUILocalization::XUITextData> XUILocalization::GetTextData(const engine::Text* text) const {
    // Without the test of `text`, a null argument could match an entry whose component is empty.
    for (const XUITextData& data : textDataList)
        if (text && data.TextComponent == text) return data;
    return std::nullopt;
}

bool XUILocalization::IsIgnoreText(const std::string& name) const {
    return std::any_of(ignoreTextDataList.begin(), ignoreTextDataList.end(),
                       [&](const XUITextData& data) { return data.Trans && data.Trans->Name() == name; });
}

// Compares the name of the dropdown itself, because XUIDropdownData has no Trans.
bool XUILocalization::IsIgnoreDropdown(const std::string& name) const {
    return std::any_of(ignoreDropdownDataList.begin(), ignoreDropdownDataList.end(), [&](const XUIDropdownData& data) {
        return data.dropdownComponent && data.dropdownComponent->Name() == name;
    });
}

}  // namespace XUI
