// Texts, fonts and names of assets in the player's language.
#pragma once

#include "engine/canvas/text.h"
#include "framework/module.h"
#include "ui/named_assets.h"

namespace XUI {

// What a font's asset holds.
class XUIFontObject final : public engine::Asset {
public:
    base::Ref<engine::Font> font;
};

class XUILocalizationManager final : public Framework::IModule {
public:
    using IsObject = void;
    using Fonts = NamedAssets<XUIFontObject, engine::Font, engine::Text>;
    static XUILocalizationManager& Instance() { return engine::Current().Service<XUILocalizationManager>(); }

    void Init() override;
    bool IsInited() override { return isInit_; }
    void Fini() override;
    void Tick() override {}
    void Update() override {}
    void LateUpdate() override {}

    // The interface's text of that number; the number itself when there is none.
    static std::string GetLocalText(int textID);

    // An asset with a variant for each language is named "title_en" by those who make it, and "title_10", with the
    // language's number, once it is that variant.
    static std::string GetOriginaName(const std::string& nowName);  // "title"
    static std::string GetLocalName(const std::string& name);

    static void FillFont(const std::string& fontName, engine::Text* textComponent);
    static void FillFont(const std::string& fontName, Fonts::Callback onCallBack);
    static void EmptyFont(const std::string& fontName, const engine::Text* textComponent);  // it waits no longer

private:
    bool isInit_ = false;
    std::vector<std::string> postfixList_;  // the languages' short names
    Fonts fonts_{"Font", &XUIFontObject::font, &engine::Text::SetFont};
};

}  // namespace XUI
