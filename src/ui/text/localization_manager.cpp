/*
 * Looks up words by id and turns asset names into those for the player's language. Until Init has
 * read the short codes, GetOriginaName strips nothing and GetLocalName just appends the language
 * number.
 */
#include "ui/text/localization_manager.h"

#include "config/config_data_manager.h"
#include "config/game_language.h"
#include "config/tables/LanguageTemplate.h"
#include "config/tables/UITextTemplate.h"
#include "ui/sprite_manager.h"

namespace XUI {

using namespace base;

DESCRIBE(XUIFontObject, "XUI.XUIFontObject") {
    type.base<engine::Asset>();
    MEMBERS(font);
}

DESCRIBE(XUILocalizationManager, "XUI.XUILocalizationManager") {
    using Self = XUILocalizationManager;
    Self::Describe(type, "FillFont");
    MEMBERS(GetLocalText, GetOriginaName, GetLocalName, EmptyFont);
    // Fonts and sprites follow the same naming rule, so both names lead to GetLocalName.
    type.function("GetLocalFontName", &Self::GetLocalName);
    type.function("GetLocalSpriteName", &Self::GetLocalName);
    type.function("FillSprite", &XUISpriteManager::FillSprite<engine::SpriteImage*>);
}

void XUILocalizationManager::Init() {
    // A second run would append the short codes again.
    if (IsInited()) return;
    NamedAssetsModule::Init();
    for (auto& language : ConfigDataManager::Instance().LanguageTemplates) postfixList_.push_back(language.ShortCode);
}

void XUILocalizationManager::Fini() {
    NamedAssetsModule::Fini();
    postfixList_.clear();
}

std::string XUILocalizationManager::GetLocalText(int textID) {
    const auto found = ConfigDataManager::Instance().GetUITextTemplate(textID);
    // TextOf in localization.cpp recognises a missing text by these digits, so the two must change
    // together.
    return found ? found->LocalText.Get() : std::to_string(textID);
}

std::string XUILocalizationManager::GetOriginaName(const std::string& nowName) {
    // For "title_en" and the code "en", 8 - 2 - 1 = 5 letters stay: "title". The size test keeps a
    // bare "_en" whole. An empty code is skipped, or it would cut off a trailing underscore.
    for (const std::string& postfix : Instance().postfixList_)
        if (!postfix.empty() && nowName.size() > postfix.size() + 1 && nowName.ends_with("_" + postfix))
            return nowName.substr(0, nowName.size() - postfix.size() - 1);
    return nowName;
}

std::string XUILocalizationManager::GetLocalName(const std::string& name) {
    return GetOriginaName(name) + "_" + std::to_string(GameLanguageAgent::GetGameLanguageId());
}

void XUILocalizationManager::EmptyFont(const std::string& fontName, const engine::Text* textComponent) {
    Instance().assets_.StopWaiting(fontName, textComponent);
}

}  // namespace XUI
