// Texts, fonts and names of assets in the player's language.
#pragma once

#include "engine/canvas/text.h"
#include "ui/named_assets.h"

namespace XUI {

// The asset through which a font is loaded by name.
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

    // An asset "title" has a variant for each language, such as "title_10", where 10 is the language's number.
    // GetLocalName returns the name of the variant for the player's language. It first removes the short code of a
    // language, as in "title_en", and GetOriginaName does only that. The codes are those known when the module starts.
    static std::string GetOriginaName(const std::string& nowName);
    static std::string GetLocalName(const std::string& name);

    // `to` is a text component, or a callback that gets the font.
    static void FillFont(const std::string& fontName, auto to) { Instance().assets_.Fill(fontName, std::move(to)); }
    static void EmptyFont(const std::string& fontName, const engine::Text* textComponent);  // cancels a pending fill

private:
    std::vector<std::string> postfixList_;  // the languages' short codes
};

}  // namespace XUI
