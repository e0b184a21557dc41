/*
 * Limits how many effect sounds are registered at once and applies the player's settings to them.
 * SFXSoundController keeps both kinds of sound, the battles' objects and the scene's components,
 * as references that may turn null. Sounds end through it: DestroySFXSoundPlayer calls the sound's
 * DestroyByManager and then drops it from the list. For a battle sound that is the end of the
 * object, while a component just falls silent and can play again when next enabled.
 */
#include "audio/effect_sounds.h"

#include "audio/audio_source_manager.h"
#include "audio/short_sounds.h"
#include "base/describe.h"
#include "framework/console_text.h"

using Framework::ConsoleText::FormatMessage;

void SFXSoundController::AddSFXSoundPlayer(ISFXSoundPlyer& player) {
    // Removes dead entries and an earlier entry of the same player, so the limit counts living
    // sounds and min_element below meets no null.
    Drop(player);
    const int limit = SoundLimit(ConfigDataManager::Instance().AudioConstConfigRef->SFXSoundPlayLimit);
    // With a limit of 3 and 3 known sounds, the one with the lowest serial is destroyed, and the
    // new one brings the count back to 3.
    if (int(sfxSoundPlayerList_.size()) >= limit) {
        ISFXSoundPlyer& oldest =
            *(*std::ranges::min_element(sfxSoundPlayerList_, {}, [](auto& known) { return known()->Serial; }))();
        base::log::Warning(base::Format("SFXSound count over limit, replace the oldest: {0}", oldest.Text()));
        DestroySFXSoundPlayer(oldest);
    }
    player.Serial = ++lastSerial_;
    sfxSoundPlayerList_.push_back(player.Refer());
}

void SFXSoundController::DestroySFXSoundPlayer(ISFXSoundPlyer& player) {
    // The list may hold the last reference to the player, so this one keeps it alive until the
    // function ends.
    const auto held = player.Refer();
    player.DestroyByManager();
    Drop(player);
}

void SFXSoundController::Drop(const ISFXSoundPlyer& player) {
    std::erase_if(sfxSoundPlayerList_, [&](auto& known) { return !known() || known() == &player; });
}

void SFXSoundController::ApplySettings() {
    for (auto& known : sfxSoundPlayerList_)
        if (ISFXSoundPlyer* player = known()) player->ApplySettings();
}

void SFXSoundController::Fini() {
    // The member is emptied first, so nothing a sound does in DestroyByManager can alter the
    // sequence being walked.
    for (auto& known : std::exchange(sfxSoundPlayerList_, {}))
        if (ISFXSoundPlyer* player = known()) player->DestroyByManager();
}

DESCRIBE(ISFXSoundPlyer, "ISFXSoundPlyer") {
    MEMBERS(DestroyByManager, Serial);
}

DESCRIBE(SFXSoundController, "SFXSoundController") {
    MEMBERS(AddSFXSoundPlayer, DestroySFXSoundPlayer, Init, Fini, Tick);
}

// Sounds of battles

SFXSoundPlayer::SFXSoundPlayer(const GameConfiguration::SFXKeyFrame& keyFrame)
    : assets_(keyFrame.AudioClipPath, keyFrame.AudioMixerPath, keyFrame.AudioMixerGroupSearchPath),
      minDistance_(keyFrame.MinDistance),
      maxDistance_(keyFrame.MaxDistance) {}

void SFXSoundPlayer::Load() {
    if (!IsDestroyed()) assets_.Load([this] { Play(); });
}

void SFXSoundPlayer::Play() {
    if (IsPlaying() || !IsLoaded()) return;
    // Without a game object the wish is remembered, and Tick starts the sound once the object
    // exists.
    QarnGameObject() ? Start() : void(isPlayWanted_ = true);
}

void SFXSoundPlayer::Start() {
    if (IsDestroyed()) return;
    if (!assets_.Clip()) return base::log::Error(FormatMessage("AudioSourcePlayer::Play null AudioClip"));
    audioSource_ = &QarnGameObject()->GetOrAdd<engine::AudioSource>();
    audioSource_->playOnAwake = false;
    audioSource_->spatialBlend = 1;
    audioSource_->minDistance = minDistance_;
    audioSource_->maxDistance = maxDistance_;
    ApplySettings();
    assets_.PlayOn(*audioSource_);
    isPlayStarted_ = true;
}

void SFXSoundPlayer::Stop() {
    if (IsPlaying()) audioSource_->Stop();
}

// The reference shares ownership of the sound player, which thus lives for as long as the controller keeps it.
ISFXSoundPlyer::Reference SFXSoundPlayer::Refer() {
    return [self = std::static_pointer_cast<SFXSoundPlayer>(shared_from_this())] { return self.get(); };
}

void SFXSoundPlayer::ApplySettings() {
    ApplyEffectSettings(audioSource_.Get());
}

void SFXSoundPlayer::Tick(float deltaTime) {
    if (IsDestroyed()) return;
    const auto self = shared_from_this();  // DestroySFXSoundPlayer may drop the last reference
    // The wish is cleared only when the object is there, because && evaluates the exchange last.
    if (QarnGameObject() && std::exchange(isPlayWanted_, false)) Start();
    if (isPlayStarted_ && audioSource_ && !audioSource_->IsPlaying())
        AudioSourceManager::Instance().SFXSoundController.DestroySFXSoundPlayer(*this);
    TransformObject::Tick(deltaTime);
}

void SFXSoundPlayer::DestroyByManager() {
    destroyByManager_ = true;
    Destroy();
    destroyByManager_ = false;
}

// A call from outside reaches the cleanup by a detour: it hands the sound to the controller, whose
// call of DestroyByManager sets the flag and enters Destroy again, and the controller then drops
// the sound from its list. Without the flag the two would call each other endlessly.
void SFXSoundPlayer::Destroy() {
    if (IsDestroyed()) return;
    if (!destroyByManager_) {
        base::log::Error("SFXSoundPlayer not Destroy by manager!");
        return AudioSourceManager::Instance().SFXSoundController.DestroySFXSoundPlayer(*this);
    }
    SoundAssets::Remove(audioSource_.Get());
    audioSource_ = nullptr;
    assets_.Release();
    TransformObject::Destroy();
}

DESCRIBE(SFXSoundPlayer, "SFXSoundPlayer") {
    type.base<Framework::TransformObject>().base<ISFXSoundPlyer>();
    type.constructor<const GameConfiguration::SFXKeyFrame&>();
    MEMBERS(Load, Play, Stop, Tick, Destroy);
    PROPERTIES(IsLoading, IsLoaded, IsPlaying, IsPlayEnded);
}

// Sounds of things in the scene

void MBAudioSourcePlayer::OnCreate() {
    audioSource_ = &GetObject().GetOrAdd<engine::AudioSource>();
    audioSource_->playOnAwake = false;
}

void MBAudioSourcePlayer::OnEnable() {
    if (audioSource_ && audioClip) CallLater(startTime, {this, &MBAudioSourcePlayer::Begin});
}

void MBAudioSourcePlayer::Begin() {
    if (!audioSource_) return;
    audioSource_->loop = isLoop;
    audioSource_->spatialBlend = is3DSound ? 1 : 0;
    audioSource_->minDistance = minDistance3DSound;
    audioSource_->maxDistance = maxDistance3DSound;
    audioSource_->outputAudioMixerGroup = audioMixerGroup;
    audioSource_->SetClip(audioClip);
    ApplySettings();
    audioSource_->Play();
    isPlayStarted_ = true;
    isRegistered_ = true;
    AudioSourceManager::Instance().SFXSoundController.AddSFXSoundPlayer(*this);
}

ISFXSoundPlyer::Reference MBAudioSourcePlayer::Refer() {
    return [self = base::Ref(this)] { return self.Get(); };
}

void MBAudioSourcePlayer::ApplySettings() {
    ApplyEffectSettings(audioSource_.Get());
}

void MBAudioSourcePlayer::OnUpdate() {
    // A looping sound doesn't leave by itself; others give up their place under the limit once
    // they fall silent.
    if (isPlayStarted_ && audioSource_ && !audioSource_->loop && !audioSource_->IsPlaying()) LeaveController();
}

void MBAudioSourcePlayer::LeaveController() {
    // The exchange lets OnUpdate, OnDisable and OnDestroy all call this while the controller is
    // told once per Begin.
    if (std::exchange(isRegistered_, false))
        AudioSourceManager::Instance().SFXSoundController.DestroySFXSoundPlayer(*this);
}

void MBAudioSourcePlayer::OnDisable() {
    // A Begin still waiting for startTime would otherwise play and register a disabled component.
    CancelLater({this, &MBAudioSourcePlayer::Begin});
    if (audioSource_) audioSource_->Stop();
    isPlayStarted_ = false;
    LeaveController();
}

void MBAudioSourcePlayer::OnDestroy() {
    SoundAssets::Remove(audioSource_.Get());
    LeaveController();
}

// Only silences the component, which stays in the scene. Clearing the flag keeps OnUpdate from
// taking the stopped source for a sound that has just ended.
void MBAudioSourcePlayer::DestroyByManager() {
    if (audioSource_) audioSource_->Stop();
    isPlayStarted_ = false;
}

DESCRIBE(MBAudioSourcePlayer, "MBAudioSourcePlayer") {
    type.base<engine::Component>().base<ISFXSoundPlyer>();
    MEMBERS(startTime, audioClip, audioMixerGroup, isLoop, is3DSound, minDistance3DSound, maxDistance3DSound);
}
