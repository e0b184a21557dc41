/*
 * Plays interface clips on a small pool of audio sources. UISoundPlay asks for a player, stamps it
 * with the next serial and starts the clip, while Tick clears clips that have ended. The choice of
 * player rests on Reset, which tells whether a source is free, and on the serials, which tell
 * whose sound began first. ApplySettings brings the pooled sources up to date, and Fini destroys
 * their scene objects.
 */
#include "audio/interface_sounds.h"

#include "audio/audio_source_manager.h"
#include "audio/short_sounds.h"
#include "base/describe.h"
#include "framework/console_text.h"

using Framework::ConsoleText::FormatMessage;

void UISoundPlayer::Play(engine::AudioClip* clip) {
    if (!clip) return base::log::Error(FormatMessage("UISoundPlayer::Play null AudioClip"));
    if (!audioSource_) return base::log::Error(FormatMessage("UISoundPlayer::Play null _audioSource"));
    audioSource_->playOnAwake = false;
    audioSource_->spatialBlend = 0;
    audioSource_->outputAudioMixerGroup = AudioSourceManager::Instance().uiSoundAudioMixerGroup;
    audioSource_->SetClip(clip);
    // The source may be new, or idle since before a settings change, so the values are applied
    // again at each start.
    ApplySettings();
    audioSource_->Play();
}

void UISoundPlayer::Stop() {
    if (IsPlaying()) audioSource_->Stop();
}

void UISoundPlayer::ApplySettings() {
    ApplyEffectSettings(audioSource_.Get());
}

bool UISoundPlayer::Reset() {
    if (!audioSource_ || IsPlaying()) return false;
    audioSource_->SetClip(nullptr);
    return true;
}

void UISoundPlayer::Destroy() {
    if (!audioSource_) return;
    SoundAssets::Remove(audioSource_.Get());
    audioSource_->GetObject().Destroy();
}

std::string ToText(const UISoundPlayer& player) {
    const engine::AudioSource* source = player.audioSource_.Get();
    const engine::AudioClip* clip = source ? source->Clip().Get() : nullptr;
    return base::Format("Serial = {0}, AudioSource = {1}, AudioClip = {2}, ClipLength = {3}", player.Serial,
                        source ? source->Name() : "", clip ? clip->Name() : "", clip ? clip->Length() : 0.0f);
}

void UISoundController::UISoundPlay(engine::AudioClip* clip) {
    if (!clip) return base::log::Error(FormatMessage("AudioSourceManager::UISoundPlay null AudioClip"));
    UISoundPlayer& player = GetUISoundPlayer();
    player.Serial = ++lastSerial_;
    player.Play(clip);
}

UISoundPlayer& UISoundController::GetUISoundPlayer() {
    // Must come first: a destroyed player never passes Reset, yet it would count towards the limit
    // and could be picked as the oldest.
    std::erase_if(uiSoundPlayerList_, [](auto& player) { return player->IsDestroyed(); });
    for (auto& player : uiSoundPlayerList_)
        if (player->Reset()) return *player;
    const int limit = SoundLimit(ConfigDataManager::Instance().AudioConstConfigRef->UISoundPlayLimit);
    if (int(uiSoundPlayerList_.size()) >= limit) {
        // With a limit of 3 and serials 7, 5 and 6, the player with 5 is returned while still
        // playing. UISoundPlay then gives it serial 8, and Play replaces its clip.
        auto& oldest = **std::ranges::min_element(uiSoundPlayerList_, {}, [](auto& player) { return player->Serial; });
        base::log::Warning(base::Format("UISound count over limit, replace the oldest: {0}", oldest));
        return oldest;
    }
    auto& object = engine::SceneObject::Create("AudioSource" + std::to_string(uiSoundPlayerList_.size()));
    if (soundParent_) object.GetTransform().SetParent(soundParent_.Get());
    return *uiSoundPlayerList_.emplace_back(std::make_unique<UISoundPlayer>(object.Add<engine::AudioSource>()));
}

void UISoundController::ApplySettings() {
    for (auto& player : uiSoundPlayerList_) player->ApplySettings();
}

void UISoundController::Tick() {
    // The result is ignored: the call is made to let go of ended clips, which idle sources would
    // otherwise keep until their next sound.
    for (auto& player : uiSoundPlayerList_) player->Reset();
}

void UISoundController::Fini() {
    for (auto& player : std::exchange(uiSoundPlayerList_, {})) player->Destroy();
}

DESCRIBE(UISoundController, "UISoundController") {
    MEMBERS(Init, Fini, Tick);
}

DESCRIBE(UISoundData, "UISoundData") {
    MEMBERS(UIBehaviourType, UISoundClip);
}

DESCRIBE(MBUISoundRule, "MBUISoundRule") {
    type.base<engine::Component>();
    MEMBERS(UISoundRules);
}
