/*
 * Checks how a view's texts, pictures and dropdowns take on the current language. The fixture
 * fills the language and text tables, writes fonts, sprites and their wrapper assets to a scratch
 * folder, and puts one localization component on a view. Tests list controls in that component's
 * data lists, call OnLocalization or OnEmptyLocalization, and look at the controls. Words are
 * there as soon as the call returns, while fonts and sprites are awaited, because they come
 * through the resource manager. The managers are singletons, so each test ends by shutting them
 * down.
 */
#include "ui/text/localization.h"

#include <gmock/gmock.h>

#include <fstream>

#include "config/config_data_manager.h"
#include "config/game_language.h"
#include "config/localization.h"
#include "config/tables/LanguageTemplate.h"
#include "config/tables/UITextTemplate.h"
#include "engine/scene_object.h"
#include "resources/back_ends.h"
#include "tests/engine/assets/asset_folder.h"
#include "ui/sprite_manager.h"
#include "ui/text/localization_manager.h"

namespace XUI {
namespace {

using namespace base;
using engine::SceneObject, engine::Text;
using Local = XUILocalizationManager;
using testing::ElementsAre;

class LocalizationTest : public engine::AssetTest {
protected:
    LocalizationTest() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        // Language 10 has the short code "en" in the rows below. Assets made for the design carry
        // the code, as in XUITitle_en, and localized ones the id, as in XUITitle_10.
        GameLanguageAgent::SetGameLanguageId(10);
        auto& tables = ConfigDataManager::Instance();
        for (auto [id, code] : {std::pair(40, "cn"), {10, "en"}}) {
            auto language = MakeShared<GameConfiguration::LanguageTemplate>();
            language->Id = id;
            language->ShortCode = code;
            tables.LanguageTemplates.Add(language);
        }
        // The words equal the keys, so a test can tell from a shown text which row it came from.
        // Row 3 is the exception: its TestString isn't shown to players.
        for (auto [id, key] : {std::pair(1, "Mail"), {2, "Read"}, {3, "TestString"}, {4, "Unread"}}) {
            auto text = MakeShared<GameConfiguration::UITextTemplate>();
            text->Id = id;
            text->LocalText = key;
            tables.UITextTemplates.Add(text);
        }
        std::ifstream file("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", std::ios::binary);
        const std::string font{std::istreambuf_iterator<char>(file), {}};
        // One font file under three names: the one a designer picks, its counterpart for language
        // 10, and one without a language code, which has no counterpart.
        for (const char* name : {"XUITitle_en", "XUITitle_10", "plain"})
            Write(std::string("fonts/") + name + ".ttf", font);
        Write("view.template.json", R"({"components": [{"type": "XUI.XUILocalization", "textStageId": 3}]})");
        // Localized fonts and sprites are reached through small wrapper assets under prefabs/ui,
        // named after the asset with the language's id.
        Write("prefabs/ui/Font/XUITitle_10.data.json",
              R"({"type": "XUI.XUIFontObject", "font": {"$asset": "fonts/XUITitle_10"}})");
        Write("sprites/title.data.json", R"({"type": "Sprite"})");
        Write("prefabs/ui/Sprite/title_10.data.json",
              R"({"type": "XUI.XUISpriteObject", "sprite": {"$asset": "sprites/title"}})");
        Local::Instance().Init();
        title = Load<engine::Font>("fonts/XUITitle_en");
        plain = Load<engine::Font>("fonts/plain");
    }
    ~LocalizationTest() override {
        // These singletons outlive the fixture, so rows and codes left in them would reach the
        // next test.
        Local::Instance().Fini();
        XUISpriteManager::Instance().Fini();
        ConfigDataManager::Instance().Release();
    }

    // Makes a text below the view that says "design", so that a text the localization left alone
    // can be told from one it filled or emptied. The font may be null.
    Text& Words(const char* name, engine::Font* font) {
        Text& text = SceneObject::Create(name, &view.GetTransform()).Add<Text>();
        text.SetFont(font);
        text.SetText("design");
        return text;
    }
    static XUILocalization::XUITextData Data(Text& text, int id) { return {&text.GetTransform(), &text, id}; }
    // Hides the base class's Await in order to update the resource manager before each look at the
    // condition; requested fonts and sprites are delivered there.
    void Await(const std::function<bool()>& condition) {
        AssetTest::Await([&] {
            Framework::ResourceManager::Instance().Update();
            return condition();
        });
    }

    // Initialized before the constructor's body runs, and in this order, since the localization
    // component is added to the view.
    SceneObject& view = SceneObject::Create("View");
    XUILocalization& localization = view.Add<XUILocalization>();
    Ref<engine::Font> title, plain;
};

TEST_F(LocalizationTest, NamesOfAssetsFollowTheLanguage) {
    // A language code counts if it is the last part after an underscore, and one code is removed
    // at most: "title_cn_en" becomes "title_cn" and then "title_cn_10". "ui_screen" ends in "en"
    // too, but without an underscore right before it, so it stays whole.
    for (auto [name, original] : {std::pair("title_en", "title"),
                                  {"icon", "icon"},
                                  {"en_title", "en_title"},
                                  {"title_cn_en", "title_cn"},
                                  {"title_en_old", "title_en_old"},
                                  {"ui_screen", "ui_screen"}}) {
        EXPECT_EQ(Local::GetOriginaName(name), original);
        EXPECT_EQ(Local::GetLocalName(name), std::string(original) + "_10");
    }
    // Without the manager's data no code is known, so the name comes back unchanged.
    Local::Instance().Fini();
    EXPECT_EQ(Local::GetOriginaName("title_en"), "title_en");
}

TEST_F(LocalizationTest, AViewMayHoldItsMakersNumber) {
    EXPECT_EQ(Load<SceneObject>("view")->Get<XUILocalization>()->textStageId, 3);
    EXPECT_EQ(log.Count("textStageId"), 0);
}

TEST_F(LocalizationTest, TextsGetTheirWordsAndFonts) {
    Text &mail = Words("Mail", title.Get()), &same = Words("Same", plain.Get());
    Text &unknown = Words("Unknown", plain.Get()), &test = Words("Test", plain.Get()), &none = Words("None", nullptr);
    Text& placeholder = Words("Placeholder", title.Get());
    // Three of these keep "design": id 77 has no row, id 3 is the TestString row, and the last
    // text has no font, although its id 1 has words.
    localization.textDataList = {Data(mail, 1), Data(same, 2), Data(unknown, 77), Data(test, 3), Data(none, 1)};
    // An ignored text is emptied instead of filled, but its font is still exchanged.
    localization.ignoreTextDataList = {Data(placeholder, -1)};
    localization.OnLocalization();
    std::vector<std::string> shown;
    for (Text* text : {&mail, &same, &unknown, &test, &none, &placeholder}) shown.push_back(text->GetText());
    EXPECT_THAT(shown, ElementsAre("Mail", "Read", "design", "design", "design", ""));
    EXPECT_EQ(same.GetFont(), plain);
    Await([&] { return mail.GetFont()->Name() == "XUITitle_10"; });
    EXPECT_EQ(placeholder.GetFont(), mail.GetFont());
    EXPECT_TRUE(localization.IsIgnoreText("Placeholder"));
    EXPECT_EQ(localization.GetTextData("Same")->TextId, 2);

    localization.OnEmptyLocalization();
    EXPECT_EQ(mail.GetText(), "");
}

TEST_F(LocalizationTest, ATextThatIsEmptiedGetsNoFontAnyMore) {
    Text &emptied = Words("Emptied", title.Get()), &other = Words("Other", title.Get());
    localization.textDataList = {Data(emptied, 1)};
    localization.OnLocalization();
    localization.OnEmptyLocalization();
    // Asks for the same font for another text. Once that one has it, the font has been delivered,
    // and the emptied text must still have its old one.
    Local::FillFont("XUITitle_10", &other);
    Await([&] { return other.GetFont() != title; });
    EXPECT_EQ(emptied.GetFont(), title);
}

// Such as when the phone is turned, and turned back later.
TEST_F(LocalizationTest, APictureComesBackWithItsViewAfterItsBundleWasUnloaded) {
    auto& image = SceneObject::Create("Title", &view.GetTransform()).Add<engine::SpriteImage>();
    auto& design = engine::Asset::Make<engine::Sprite>();
    // The sprite's name decides what is loaded: "title_en" leads to the wrapper title_10.
    design.SetName("title_en");
    image.SetSprite(&design);
    localization.imageDataList = {{&image}};
    localization.OnLocalization();
    Await([&] { return image.GetSprite() != &design; });
    localization.OnEmptyLocalization();
    Framework::ResourceManager::Instance().Update();
    // Destroys both the sprite and its wrapper, as unloading their bundle does. Localizing again
    // must then load them anew rather than show the destroyed sprite.
    image.GetSprite()->Destroy();
    Load<XUISpriteObject>("prefabs/ui/Sprite/title_10")->Destroy();
    localization.OnLocalization();
    Await([&] { return image.GetSprite() != nullptr; });
}

TEST_F(LocalizationTest, ADropdownIsLocalizedAsAWhole) {
    auto& dropdown = SceneObject::Create("Dropdown", &view.GetTransform()).Add<engine::Dropdown>();
    dropdown.captionText = &Words("Caption", plain.Get());
    dropdown.AddOptions({"a", "b"});
    dropdown.SetValue(1);
    // Localizes the dropdown with these ids and returns "first second: caption". The caption shows
    // the second option, as the value is 1.
    auto options = [&](std::vector<int> ids) {
        localization.dropdownDataList = {{&dropdown, std::move(ids)}};
        localization.OnLocalization();
        return dropdown.Options()[0].text + " " + dropdown.Options()[1].text + ": " + dropdown.captionText->GetText();
    };
    // One id that can't be used leaves the whole dropdown as designed: here one is missing for the
    // second option, 77 has no row, and neither has 0.
    for (const auto& ids : {std::vector{2}, {2, 77}, {0, 2}}) EXPECT_EQ(options(ids), "a b: b");
    EXPECT_EQ(options({2, 4}), "Read Unread: Unread");
    // In the ignore list too, the dropdown keeps its localized options, but its caption is
    // emptied.
    localization.ignoreDropdownDataList = localization.dropdownDataList;
    EXPECT_EQ(options({2, 4}), "Read Unread: ");
}

}  // namespace
}  // namespace XUI
