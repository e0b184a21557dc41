// Texts, fonts and names of assets in the player's language.
#pragma once

#include "engine/canvas/text.h"
#include "ui/named_assets.h"

namespace XUI {

// What a font's asset holds.
class XUIFontObject final : public engine::Asset {
public:
    base::Ref<engine::Font> font;
};

using XUIFonts = NamedAssets<XUIFontObject, engine::Font, engine::Text>;

class XUILocalizationManager final : public NamedAssetsModule<XUILocalizationManager, XUIFonts> {
public:
    XUILocalizationManager() : NamedAssetsModule("Font", "Font", &XUIFontObject::font, &engine::Text::SetFont) {}
    void Init() override;
    void Fini() override;

    // The interface's text of that number; the number itself when there is none.
    static std::string GetLocalText(int textID);

    // An asset "title" has a variant for each language, "title_10" by the language's number. Names that end with a
    // short name of a language, as "title_en", lose that first. Only languages that are known when the module starts
    // count.
    static std::string GetOriginaName(const std::string& nowName);
    static std::string GetLocalName(const std::string& name);

    // A text, or a callback gets it.
    static void FillFont(const std::string& fontName, auto to) { Instance().assets_.Fill(fontName, std::move(to)); }
    static void EmptyFont(const std::string& fontName, const engine::Text* textComponent);  // it waits no longer

private:
    std::vector<std::string> postfixList_;  // the languages' short names
};

}  // namespace XUI
