// Texts, fonts and names of assets in the player's language.
#pragma once

#include "engine/canvas/text.h"
#include "ui/named_assets.h"

namespace XUI {

// An asset at "prefabs/ui/Font/NAME". It refers to the font that views ask for as NAME.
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

    // The interface's text with that id; the id itself if there is none.
    static std::string GetLocalText(int textID);

    // An asset such as "title" has a variant for each language: "title_10" is the one for language number 10.
    // GetOriginaName removes a language's short code: "title_en" becomes "title". GetLocalName does so, too, and then
    // adds the number of the player's language: "title_10". Init reads the short codes.
    static std::string GetOriginaName(const std::string& nowName);
    static std::string GetLocalName(const std::string& name);

    // `to` is a text component, or a callback that gets the font.
    static void FillFont(const std::string& fontName, auto to) { Instance().assets_.Fill(fontName, std::move(to)); }
    static void EmptyFont(const std::string& fontName, const engine::Text* textComponent);  // cancels a pending fill

private:
    std::vector<std::string> postfixList_;  // the languages' short codes
};

}  // namespace XUI
