// Background music in three layers, chosen by a BackgroundMusicTemplate: a looping keynote, the tracks of the main
// theme with pauses in between, and a minor theme that accompanies them until the first pause.
#pragma once

#include "audio/music_controller.h"
#include "audio/sound_assets.h"
#include "base/random.h"
#include "config/config_data_manager.h"
#include "config/tables/BackgroundMusicTemplate.h"
#include "engine/audio/audio_source.h"

enum class BGMAudioSourceType { None, Keynote, MainTheme, MinorTheme };

// Plays one track.
class BackgroundMusicPlayer {
public:
    using Data = GameConfiguration::BackgroundMusicData;
    BackgroundMusicPlayer(const Data& data, BGMAudioSourceType layer);

    bool AudioLoop = false;

    void Load();  // starts playing as soon as it is loaded
    bool IsLoading() const { return assets_.IsLoading(); }
    bool IsLoaded() const { return assets_.IsLoaded(); }
    void Play();  // does nothing until the track is loaded
    void Stop();
    void Recover();  // reloads and replays the track if a restart of the game's modules has unloaded its clip
    bool IsPlaying() const { return audioSource_ && audioSource_->IsPlaying(); }
    bool IsPlayEnded() const { return isDestroyed_ || (isPlayStarted_ && !IsPlaying()); }
    void ApplySettings();
    void Destroy();
    bool IsDestroyed() const { return isDestroyed_; }

private:
    SoundAssets assets_;
    BGMAudioSourceType layer_;
    base::Ref<engine::AudioSource> audioSource_;  // the layer's source, set by Play
    bool isPlayStarted_ = false;                  // true even if the layer has no source
    bool isDestroyed_ = false;
};

class BackgroundMusicController final : public IMusicController {
public:
    using IsObject = void;
    using Template = GameConfiguration::BackgroundMusicTemplate;
    using Track = GameConfiguration::BackgroundMusicData;
    using MinorTheme = GameConfiguration::MinorThemeMusicRuleData;

    // The previous template's keynote plays on, unless it is stopped by force or the new template has its own.
    void Play(int templateId, bool isForceStopLoopKeynote);
    void Replay();
    void Stop();
    void StopTheme();  // stops the main and the minor theme
    Template* BGMusicTemplate() const { return bgMusicTemplate_.get(); }
    base::Callback<void(int)> onBGMMainThemePlaySingleEnd;  // gets the template's id

    // Null silences the layer.
    void SwitchLoopKeynote(const Track* track);
    void SwitchMainTheme(const Track* track);
    void SwitchMinorTheme(base::Shared<MinorTheme> rule);

    using Source = base::Ref<engine::AudioSource>;
    void SetBackgroundMusicAudioSource(Source keynote, Source mainTheme, Source minorTheme);
    engine::AudioSource* GetBackgroundMusicAudioSource(BGMAudioSourceType layer) const;

    void ApplySettings();
    void Tick() override;

private:
    enum class MainThemePlayState {
        None,
        MainThemeQueue,
        MainThemeSilent,
        MainThemeRandomMusic,
        MainThemeRandomSilent
    };
    using Player = std::unique_ptr<BackgroundMusicPlayer>;

    bool HasLoopKeynote() const;
    bool HasMainTheme() const;
    static void Switch(Player& player, const Track* track, BGMAudioSourceType layer);
    void PlayTheme(const Track* track);
    void StartSilence(MainThemePlayState state);
    template <class Silences>
    void WaitSilence(const Silences& silences);
    void PlayQueue();
    void PlayRandom();
    bool EndSingle();

    MainThemePlayState mainThemePlayState_ = MainThemePlayState::None;
    size_t curMainThemeQueueIdx_ = 0;
    int curMainThemeRandomIdx_ = -1;
    double silenceStart_ = 0;  // real time, in seconds
    int curMainThemeSilentSeconds_ = 0;
    base::Random random_;

    base::Shared<Template> bgMusicTemplate_;
    bool isForceStopLoopKeynote_ = false;
    base::Shared<MinorTheme> curMinorThemeRule_;
    Player loopKeynoteBGMPlayer_, mainThemeBGMPlayer_, minorThemeBGMPlayer_;
    std::array<Source, 4> sources_;  // indexed by BGMAudioSourceType
};
