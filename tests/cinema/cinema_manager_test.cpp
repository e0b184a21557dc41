/*
 * Runs the cinema manager and the client proxy on a test engine with sample data, and checks that
 * light, sound and interface come back after a cinema. Some tests play the cinema called arrival
 * through the manager; others call TakeOver and GiveBack on the proxy directly. Manager, proxy and
 * settings are singletons, so a test that starts a cinema or fills a table also clears up after
 * itself. RecordedScreens notes which windows open and close.
 */
#include "cinema/cinema_manager.h"

#include <gtest/gtest.h>

#include "audio/audio_source_manager.h"
#include "audio/setting_game_manager.h"
#include "base/format.h"
#include "base/log.h"
#include "cinema/client/client_proxy.h"
#include "config/config_data_manager.h"
#include "config/tables/CinemaTextTemplate.h"
#include "console/console_mode.h"
#include "core/recorded_screens.h"
#include "engine/graphics/settings.h"
#include "engine/test_host.h"
#include "resources/optional_resources.h"
#include "scene/scene_render_manager.h"

namespace Cinema {
namespace {

class CinemaManagerTest : public testing::Test {
protected:
    // The data folder has to be set before Init, so that what Init reads comes from the samples.
    CinemaManagerTest() {
        engine.GetHost().dataFolder = SAMPLE_DATA;
        manager.Init();
    }
    // Runs frames until the condition is true. False if it isn't after 1000 of them.
    bool Until(const std::function<bool()>& condition) {
        // The condition is checked before each frame, so one that already holds costs no frame,
        // and one that comes true in the very last frame is missed. The thousand frames add up to
        // 30 s of engine time.
        for (int i = 0; i < 1000; ++i) {
            if (condition()) return true;
            engine.Step(0.03);
            engine.GetHost().Wait(0.001);
            Framework::ResourceManager::Instance().Update();
            manager.Update();
        }
        return false;
    }

    // Members are initialised in this order, so the engine exists before the screens and the
    // manager are asked for.
    engine::TestEngine engine;
    RecordedScreens& screens = XUILogic::Record();
    CinemaManager& manager = CinemaManager::Instance();
};

TEST_F(CinemaManagerTest, ACinemaWhoseAssetsAreNotThereYet) {
    auto& optional = Client::OptionalResourceManager::Instance();
    optional.AddOptionalAsset("models/hero");
    EXPECT_TRUE(manager.IsValid("arrival")) << "until the list is there";
    EXPECT_TRUE(Until([&] { return !manager.IsValid("arrival"); }));
    struct Case {
        const char* path;
        bool isValid;
    };
    // Without an extension the name has to match in case, so ARRIVAL counts as another cinema;
    // with .bytes it is recognised in capitals, too. A name that the list says nothing about is
    // valid.
    for (auto [path, isValid] : {Case{"arrival", false}, {"ARRIVAL.bytes", false}, {"ARRIVAL", true}, {"other", true}})
        EXPECT_EQ(manager.IsValid(path), isValid) << path;
    optional.RemoveOptionalAsset("models/hero");
    EXPECT_TRUE(manager.IsValid("arrival"));
    manager.Fini();
}

TEST_F(CinemaManagerTest, AResetEndsWhatPlays) {
    auto unit = LuaCinemaUnit::Create();
    auto& fog = engine::RenderSettings::Get().fogColor;
    const base::Color before = fog;
    unit->PlayCinema("arrival");
    // After frame 90 the cinema has changed the fog and opened the subtitles. The next two checks
    // make sure of it, since otherwise finding everything as before would prove nothing.
    ASSERT_TRUE(Until([&] { return unit->Frame() > 90; }));
    EXPECT_NE(fog, before);
    EXPECT_TRUE(TakeOver::Get().Has(ClientPart::Light) && screens.IsOpen("XUIWindowSubtitle"));
    std::string told;
    for (const char* name : {"PreDestroy", "AftDestroy"}) unit->evtNotify.Register(name, [&, name] { told += name; });
    manager.Fini();
    EXPECT_EQ(told, "PreDestroyAftDestroy");
    // The test's own handle is the last one, so the manager no longer holds the unit.
    EXPECT_EQ(unit.use_count(), 1);
    EXPECT_FALSE(TakeOver::Get().Has(ClientPart::Light) || screens.IsOpen("XUIWindowSubtitle"));
    EXPECT_EQ(fog, before);
}

TEST_F(CinemaManagerTest, EachPartComesBackAsItWas) {
    IClientProxy& client = *IClientProxy::Find();
    auto& light = engine::RenderSettings::Get();
    auto& quality = engine::QualitySettings::Get();
    // Puts the watched values of all three parts into one text, so that a comparison also notices
    // a change in a part that was not taken over.
    auto now = [&] {
        auto shown = [](const base::Color& c) { return base::Format("{0} {1} {2}", c.r, c.g, c.b); };
        return base::Format("fog {0} {1} {2}, ambient {3} {4} {5}, shadows {6} {7}", light.fog, shown(light.fogColor),
                            light.fogEndDistance, int(light.ambientMode), shown(light.ambientSkyColor),
                            shown(light.ambientGroundColor), quality.shadowDistance, int(quality.shadowProjection));
    };
    light.fog = true;
    const std::string before = now();
    auto change = [&](ClientPart part) {
        if (part == ClientPart::Fog) light.fogColor = base::Color{1, 0, 0, 1}, light.fogEndDistance = 7;
        if (part == ClientPart::Ambient) {
            light.ambientMode = engine::AmbientMode::Flat;
            light.ambientSkyColor = light.ambientGroundColor = base::Color{1, 0, 0, 1};
        }
        if (part == ClientPart::Shadow) {
            quality.shadowDistance = 7;
            // Turns 0 into 1 and 1 into 0, so the projection differs from whatever it was.
            quality.shadowProjection = engine::ShadowProjection(1 - int(quality.shadowProjection));
        }
    };
    for (auto part : {ClientPart::Fog, ClientPart::Ambient, ClientPart::Shadow}) {
        client.TakeOver(part);
        change(part);
        EXPECT_NE(now(), before);
        client.GiveBack(part);
        EXPECT_EQ(now(), before);
    }
}

// While a cinema plays, a battle may begin, and a page that has its own light may close.
TEST_F(CinemaManagerTest, TheSceneKeepsTheLightThatItHasGotMeanwhile) {
    SceneRenderManager::Instance().Init();
    // Makes an owner of scene light with the same distance for fog and shadows. The pair that
    // shown() reads then tells whose light is on: 10 for the map, 20 for the page, 30 for the
    // battle.
    auto light = [](float distance) {
        auto owner = std::make_shared<CharViewSceneRenderParam>();
        owner->Prepare();
        auto& set = engine::Asset::Make<LightParam>();
        set.fog.FogEndDistance = set.shadow.ShadowDistance = distance;
        auto& container = engine::SceneObject::Create("model").Add<LightParamBehaviour>();
        container.param = {&set};
        owner->SetRenderParam(container);
        return owner;
    };
    const std::pair map(10.0f, 10.0f), battle(30.0f, 30.0f);
    auto shown = [] {
        return std::pair(engine::RenderSettings::Get().fogEndDistance, engine::QualitySettings::Get().shadowDistance);
    };
    const auto atHome = light(10), onPage = light(20);
    IClientProxy& client = *IClientProxy::Find();
    for (auto part : {ClientPart::Fog, ClientPart::Shadow}) client.TakeOver(part);
    // Begins while the cinema holds fog and shadows, so this light must be remembered but not
    // shown until both are given back.
    const auto inBattle = light(30);
    EXPECT_NE(shown(), battle) << "the cinema has it";
    for (auto part : {ClientPart::Fog, ClientPart::Shadow}) client.GiveBack(part);
    EXPECT_EQ(shown(), battle);
    // The page is no longer the newest owner, so its closing must not bring another light forward.
    // When the battle ends as well, the 20 of the closed page is passed over and the 10 of the map
    // is back.
    onPage->Dispose();
    EXPECT_EQ(SceneRenderManager::Instance().Param(), inBattle);
    inBattle->Dispose();
    EXPECT_EQ(shown(), map);
}

TEST_F(CinemaManagerTest, TheLastCinemaGivesAPartBack) {
    IClientProxy& client = *IClientProxy::Find();
    auto& fog = engine::RenderSettings::Get().fog;
    fog = true;
    client.TakeOver(ClientPart::Fog);
    client.TakeOver(ClientPart::Fog);
    client.GiveBack(ClientPart::Fog);
    EXPECT_TRUE(TakeOver::Get().Has(ClientPart::Fog));
    EXPECT_FALSE(fog);
    client.GiveBack(ClientPart::Fog);
    // One more than was taken. The surplus call must change nothing, as both holders have already
    // given the part back.
    client.GiveBack(ClientPart::Fog);
    EXPECT_FALSE(TakeOver::Get().Has(ClientPart::Fog));
    EXPECT_TRUE(fog);
}

TEST_F(CinemaManagerTest, ThePlayersOwnSilenceOutlivesTheCinema) {
    IClientProxy& client = *IClientProxy::Find();
    auto& settings = SettingGameManager::Instance();
    // For a player who has muted the music, the silence goes on after the cinema; for the other it
    // ends there. Writing the cinema's silence into the saved setting would lose this difference.
    for (bool isMute : {false, true}) {
        settings.SetBGMusicMute(isMute);
        client.TakeOver(ClientPart::Sound);
        EXPECT_TRUE(AudioSourceManager::Instance().IsMusicSilent());
        EXPECT_EQ(settings.GetValueByKey("BGMusicMute") == "True", isMute);  // the saved setting is unchanged
        client.GiveBack(ClientPart::Sound);
        EXPECT_EQ(AudioSourceManager::Instance().IsMusicSilent(), isMute);
    }
}

TEST_F(CinemaManagerTest, TheDebugConsolePlaysByName) {
    auto mode = DebugConsole::CustomModeAttribute::InOrder().at(0).make();
    EXPECT_EQ(mode->GetName(), "播放动画");
    mode->OnTextInput("arrival");
    EXPECT_NE(manager.FindCinema("arrival"), nullptr);
    mode->OnTextInput("arival");
    // The manager knows the misspelt name at once, before a frame has run, and drops it by itself
    // during the following frames.
    EXPECT_NE(manager.FindCinema("arival"), nullptr);
    EXPECT_TRUE(Until([&] { return !manager.FindCinema("arival"); }));
    manager.Fini();
}

TEST_F(CinemaManagerTest, Subtitles) {
    IClientProxy& client = *IClientProxy::Find();
    client.TakeOver(ClientPart::Interface);
    client.TakeOver(ClientPart::Interface);
    client.GiveBack(ClientPart::Interface);
    EXPECT_TRUE(screens.IsOpen("XUIWindowSubtitle")) << "another cinema still hides the interface";
    client.GiveBack(ClientPart::Interface);
    EXPECT_FALSE(screens.IsOpen("XUIWindowSubtitle"));
    screens.history.clear();

    IUIProxy& ui = client.UI();
    // Unlike TakeOver, these calls are not counted: the second false opens nothing more, and a
    // single true closes the window.
    ui.MainUIShow(false);
    ui.MainUIShow(false);
    ui.MainUIShow(true);
    EXPECT_EQ(screens.history, (std::vector<std::string>{"+XUIWindowSubtitle", "-XUIWindowSubtitle"}));

    auto& shown = CinemaUIDataCache::Instance().subTitle;
    auto& texts = ConfigDataManager::Instance().CinemaTextTemplates;
    auto configured = base::MakeShared<GameConfiguration::CinemaTextTemplate>();
    configured->Id = 1001;
    configured->LocalText = "cinema.arrival";
    texts.Add(configured);
    struct Case {
        const char *text, *shown;
    };
    // The text is looked up as an id, without the spaces around it. 1001 is in the table and gives
    // its LocalText; 1002 is not and appears as written, like a plain sentence.
    for (auto [text, expected] :
         {Case{" 1001 ", "cinema.arrival"}, {"1002", "1002"}, {"He came.", "He came."}, {"", ""}}) {
        ui.SubtitleText(text);
        EXPECT_EQ(shown.text, expected);
    }
    // The table belongs to a singleton and would carry the row into other tests.
    texts.Clear();
    ui.SubtitleShow(true);
    EXPECT_EQ(shown.alpha, 1);
    // The text that was set last is empty: alpha goes to 1, but show is still false.
    EXPECT_FALSE(shown.show);
}

}  // namespace
}  // namespace Cinema
