// Sounds of battles and of scene objects. Their number is limited: one too many ends the oldest.
#pragma once

#include "audio/music_controller.h"
#include "audio/sound_assets.h"
#include "config/tables/SFXKeyFrame.h"
#include "engine/audio/audio_source.h"
#include "resources/transform_object.h"

// Base of all players that count towards the limit.
class ISFXSoundPlyer {
public:
    using IsObject = void;
    virtual ~ISFXSoundPlyer() = default;
    virtual void DestroyByManager() = 0;  // called when the controller removes the player
    int Serial = 0;                       // assigned by the controller; later players have higher numbers

    // How the controller refers to a player: returns it, or null once it has been destroyed.
    using Reference = std::function<ISFXSoundPlyer*()>;

private:
    friend class SFXSoundController;
    virtual void ApplySettings() = 0;
    virtual std::string Text() const = 0;
    virtual Reference Refer() = 0;
};

class SFXSoundController final : public IMusicController {
public:
    using IsObject = void;

    void AddSFXSoundPlayer(ISFXSoundPlyer& player);
    void DestroySFXSoundPlayer(ISFXSoundPlyer& player);

    void ApplySettings();
    void Fini() override;

private:
    void Drop(const ISFXSoundPlyer& player);  // removes destroyed players from the list, too

    int lastSerial_ = 0;
    std::vector<ISFXSoundPlyer::Reference> sfxSoundPlayerList_;  // oldest first
};

// A sound of a battle's effects. Its owner adds it to the controller, loads and plays it, and ticks it every frame.
class SFXSoundPlayer final : public Framework::TransformObject, public ISFXSoundPlyer {
public:
    using IsObject = void;
    explicit SFXSoundPlayer(const GameConfiguration::SFXKeyFrame& keyFrame);

    void Load();
    bool IsLoading() const { return assets_.IsLoading(); }
    bool IsLoaded() const { return assets_.IsLoaded(); }
    void Play();  // does nothing until loaded
    void Stop();
    bool IsPlaying() const { return audioSource_ && audioSource_->IsPlaying(); }
    bool IsPlayEnded() const { return IsDestroyed() || (isPlayStarted_ && !IsPlaying()); }
    void Tick(float deltaTime) override;  // destroys the player once its sound has ended
    void DestroyByManager() override;
    void Destroy() override;  // for the controller; other calls are redirected to it and logged as errors

private:
    void Start();
    void ApplySettings() override;
    std::string Text() const override { return "SFXSoundPlayer"; }
    Reference Refer() override;

    SoundAssets assets_;
    float minDistance_, maxDistance_;
    base::Ref<engine::AudioSource> audioSource_;
    bool isPlayStarted_ = false;
    bool isPlayWanted_ = false;  // Play found no scene object
    bool destroyByManager_ = false;
};

// Plays its clip `startTime` seconds after it is enabled.
class MBAudioSourcePlayer : public engine::Component, public ISFXSoundPlyer {
public:
    float startTime = 0;
    base::Ref<engine::AudioClip> audioClip;
    base::Ref<engine::AudioMixerGroup> audioMixerGroup;
    bool isLoop = false;
    bool is3DSound = false;
    float minDistance3DSound = 5;
    float maxDistance3DSound = 500;

    void DestroyByManager() override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void Begin();
    void LeaveController();
    void ApplySettings() override;
    std::string Text() const override { return Name() + " (MBAudioSourcePlayer)"; }
    Reference Refer() override;

    base::Ref<engine::AudioSource> audioSource_;
    bool isPlayStarted_ = false;
    bool isRegistered_ = false;
};
