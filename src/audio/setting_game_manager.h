// The player's options, kept across starts.
#pragma once

#include "base/nullable.h"
#include "engine/engine.h"
#include "framework/module.h"

class SettingGameManager final : public Framework::IModule {
public:
    using IsObject = void;
    static SettingGameManager& Instance() { return engine::Current().Service<SettingGameManager>(); }

    // Writing another value than the current one saves it at once and passes it to the sounds.
    bool BGMusicMute() const { return bgMute_; }
    void SetBGMusicMute(bool mute);
    bool SFXMute() const { return sfxMute_; }
    void SetSFXMute(bool mute);
    int BGMusicVolume() const { return bgVolume_; }  // whole numbers: 0 is silence, 1 and more are full
    void SetBGMusicVolume(int volume);
    int SFXVolume() const { return sfxVolume_; }
    void SetSFXVolume(int volume);

    int Language() const;
    void SetLanguage(int language);  // from the next load of the texts on
    const base::Text& Quality() const { return quality_; }
    void SetQuality(const base::Text& quality);  // "Low", "Medium" or "High"; others are only kept

    // Saved texts; the default for a key that was never saved.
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
