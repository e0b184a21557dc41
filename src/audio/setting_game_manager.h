// The player's options, kept across starts.
#pragma once

#include "base/nullable.h"
#include "engine/engine.h"
#include "framework/module.h"

class SettingGameManager final : public Framework::IModule {
public:
    using IsObject = void;
    static SettingGameManager& Instance() { return engine::Current().Service<SettingGameManager>(); }

    // A changed value is saved at once and passed on to AudioSourceManager.
    bool BGMusicMute() const { return bgMute_; }
    void SetBGMusicMute(bool mute);
    bool SFXMute() const { return sfxMute_; }
    void SetSFXMute(bool mute);
    int BGMusicVolume() const { return bgVolume_; }  // whole numbers: 0 is silence, 1 and more are full
    void SetBGMusicVolume(int volume);
    int SFXVolume() const { return sfxVolume_; }
    void SetSFXVolume(int volume);

    int Language() const;
    void SetLanguage(int language);  // takes effect when the texts are next loaded
    const base::Text& Quality() const { return quality_; }
    void SetQuality(const base::Text& quality);  // "Low", "Medium" or "High"; any other value only changes Quality()

    // Saved values as text. A key that was never saved has its value in `defaultMap`, or an empty one.
    std::string GetValueByKey(const std::string& key) const;
    void SetKeyValue(const std::string& key, const std::string& value);
    base::OrderedMap<std::string, std::string> defaultMap;

    void Init() override;
    void Fini() override { defaultMap.Clear(); }

private:
    bool bgMute_ = false;
    bool sfxMute_ = false;
    int bgVolume_ = 0;
    int sfxVolume_ = 0;
    base::Text quality_ = nullptr;
};
