/*
 * Changes options through SettingGameManager and checks where they arrive: in the audio hub, in
 * storage, in the text paths and in the render quality. The hub and the storage outlive a single
 * manager, so a second manager on the same storage can play the next start of the program. Its
 * Init reads the saved texts and passes them on to the hub.
 */
#include "config/localization.h"
#include "core/quality_manager.h"
#include "engine/storage.h"
#include "tests/audio/audio_test.h"

namespace {

class SettingsTest : public AudioTest {
protected:
    SettingGameManager& settings = SettingGameManager::Instance();
};

TEST_F(SettingsTest, AFirstStartLeavesTheSoundsAsTheyAre) {
    EXPECT_FALSE(settings.BGMusicMute() || settings.SFXMute());
    EXPECT_EQ(settings.BGMusicVolume(), 1);
    EXPECT_EQ(hub.BGMusicVolume(), 1);
    EXPECT_EQ(settings.GetValueByKey("BGMusicMute"), "false");
    EXPECT_EQ(settings.GetValueByKey("unknown"), "");
    // Falling back on a default doesn't write it to storage.
    EXPECT_FALSE(engine::Storage::Has("SFXVolume"));
}

TEST_F(SettingsTest, OptionsAreSavedAndReadAgain) {
    int changes = 0;
    hub.BGMusicMuteChanged.Add([&] { ++changes; });
    hub.SetBGMusicMute(true);
    settings.SetBGMusicMute(true);
    // The hub was muted already when the settings muted it, and an unchanged value raises no
    // second event.
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(settings.BGMusicMute());
    settings.SetSFXVolume(5);
    EXPECT_EQ(hub.SFXVolume(), 1);
    settings.SetSFXVolume(0);
    EXPECT_EQ(hub.SFXVolume(), 0);
    settings.SetSFXMute(true);
    EXPECT_TRUE(hub.SFXMute());
    EXPECT_EQ(engine::Storage::GetText("BGMusicMute"), "True");
    EXPECT_EQ(engine::Storage::GetText("SFXVolume"), "0");

    // Set by key, the 5 is taken as it is and reaches the hub as 5 after the restart, whereas
    // SetSFXVolume(5) left the hub at 1.
    settings.SetKeyValue("BGMusicVolume", "5");
    settings.Fini();
    hub.InitBGMusicMute(false);  // the hub's defaults at the next start
    hub.InitSFXMute(false);
    hub.InitSFXVolume(1);
    SettingGameManager next;  // the settings of the next start
    next.Init();
    EXPECT_TRUE(next.BGMusicMute() && next.SFXMute());
    EXPECT_TRUE(hub.BGMusicMute() && hub.SFXMute());
    EXPECT_EQ(next.SFXVolume(), 0);
    EXPECT_EQ(hub.SFXVolume(), 0);
    EXPECT_EQ(hub.BGMusicVolume(), 5);

    // For a text that is no truth value the settings answer false, but the hub keeps the value it
    // had.
    next.SetKeyValue("SFXMute", "perhaps");
    next.Init();
    EXPECT_FALSE(next.SFXMute());
    EXPECT_TRUE(hub.SFXMute()) << "what can't be read changes nothing";
}

TEST_F(SettingsTest, ANewLanguageIsThatOfTheTextsLoadedNext) {
    // Two languages, so that at least one of them differs from the language in use before.
    for (int language : {10, 7}) {
        settings.SetLanguage(language);
        EXPECT_TRUE(LocalizationManager::Instance().GetResourcePath().ends_with("_" + std::to_string(language)));
    }
}

TEST_F(SettingsTest, TheQualityIsOneOfThreeNames) {
    auto& quality = Client::QualityManager::Instance();
    settings.SetQuality("Medium");
    EXPECT_EQ(quality.GetRenderQuality(), Client::RenderLevel::Medium);
    settings.SetQuality("medium");
    EXPECT_EQ(settings.Quality(), "medium");
    EXPECT_EQ(quality.GetRenderQuality(), Client::RenderLevel::Medium);
    settings.SetQuality("Low");
    EXPECT_EQ(quality.GetRenderQuality(), Client::RenderLevel::Low);
}

}  // namespace
