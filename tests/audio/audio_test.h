// Fixture for audio tests: a folder with short clips, and the modules that load and play them.
#pragma once

#include <gmock/gmock.h>

#include "audio/audio_clip_manager.h"
#include "audio/audio_source_manager.h"
#include "audio/setting_game_manager.h"
#include "config/tables/AudioConstConfig.h"
#include "engine/audio/sound_list.h"
#include "resources/resource_modules.h"
#include "tests/engine/assets/asset_folder.h"

class AudioTest : public engine::AssetTest {
protected:
    AudioTest() {
        constexpr const char* NAMES[] = {"one", "two", "three"};  // of clips that last 0.7 seconds each
        const std::string sound = engine::Files::Read("sample/sounds/sword.ogg");
        for (const std::string name : NAMES) Write("sounds/" + name + ".ogg", sound);
        // Keeps the clips in memory, so that sounds start at once even on a busy machine.
        for (const std::string name : NAMES) clips_.emplace_back(Clip(name));
        SetLimits(0);
        SettingGameManager::Instance().Init();
        hub.Init();
    }
    ~AudioTest() override {
        hub.Fini();
        ConfigDataManager::Instance().Release();
    }

    // Ticks ten times a second, like the game.
    void Run(double seconds) {
        for (int i = 0, count = int(std::lround(seconds * 10)); i < count; ++i) Tick();
    }
    void Tick() {
        hub.Tick();
        Client::ResourceAgent::Instance().Update();
        engine.Step(0.1);
    }
    engine::AudioClip* Clip(const std::string& name) { return Load<engine::AudioClip>("sounds/" + name); }
    static void SetLimits(int limit) {
        auto& limits = *ConfigDataManager::Instance().AudioConstConfigRef;
        limits.SFXSoundPlayLimit = limits.UISoundPlayLimit = limits.WorldSoundPlayLimit = limit;
    }
    static std::vector<std::string> Heard() {
        std::vector<std::string> names;
        for (auto& sound : engine::Sound::LastFrame()) names.push_back(sound.clip->Name());
        return names;
    }

    AudioSourceManager& hub = AudioSourceManager::Instance();

private:
    std::vector<base::Ref<engine::AudioClip>> clips_;
};
