/*
 * Loads a sound's clip and optional mixer through one resource group, sharing clips by path
 * through AudioClipManager. Load starts the requests, OnClip and OnMixer store what arrives, and
 * OnThere marks the end, reached from the group's callback or directly from Load. PlayOn then puts
 * the assets on a source, and Release gives them up so that Load can start afresh.
 */
#include "audio/sound_assets.h"

#include "audio/audio_clip_manager.h"
#include "engine/audio/audio_source.h"

using Framework::ResourceGroupManager, Framework::ResourceGroupRef, Framework::ResourceRef;

SoundAssets::SoundAssets(std::string clipPath, std::string mixerPath, std::string mixerGroup)
    : clipPath_(std::move(clipPath)), mixerPath_(std::move(mixerPath)), mixerGroup_(std::move(mixerGroup)) {}

void SoundAssets::Load(std::function<void()> onLoaded) {
    if (isLoading_ || isLoaded_) return;
    isLoading_ = true;
    onLoaded_ = std::move(onLoaded);
    resourceGroup_ = ResourceGroupManager::Instance().Create({this, &SoundAssets::OnGroup});
    if (!clipPath_.empty()) {
        clip_ = AudioClipManager::Instance().RequestAudioClip(clipPath_);
        // A cached clip is loaded into this group, too. Otherwise it would be unloaded together with the group that
        // loaded it first.
        if (clip_)
            resourceGroup_->LoadAsync(clipPath_);
        else
            resourceGroup_->LoadAsync(clipPath_, {this, &SoundAssets::OnClip});
    }
    const bool needsMixer = !mixerPath_.empty() && !mixerGroup_.empty();
    if (needsMixer) resourceGroup_->LoadAsync(mixerPath_, {this, &SoundAssets::OnMixer});
    // Nothing is left to wait for. If the group reports later, isLoading_ is already false, so
    // OnGroup does not call onLoaded_ a second time.
    if (clip_ && !needsMixer) OnThere();
}

void SoundAssets::OnClip(ResourceRef resource) {
    auto& clips = AudioClipManager::Instance();
    clip_ = clips.RequestAudioClip(clipPath_);  // another sound may have cached the clip meanwhile
    if (clip_) return;
    clip_ = dynamic_cast<engine::AudioClip*>(resource->Asset());
    clips.AddAudioClip(resource->Path(), clip_.Get());
}

void SoundAssets::OnMixer(ResourceRef resource) {
    mixer_ = dynamic_cast<engine::AudioMixer*>(resource->Asset());
}

void SoundAssets::OnGroup(ResourceGroupRef group) {
    if (isLoading_ && group->IsValid()) OnThere();
}

void SoundAssets::OnThere() {
    // Both flags change before the callback, so onLoaded_ already sees IsLoaded() as true.
    isLoading_ = false;
    isLoaded_ = true;
    onLoaded_();
}

void SoundAssets::PlayOn(engine::AudioSource& source) const {
    source.SetClip(clip_);
    // Cleared first, since a reused source would otherwise keep the group of its previous sound
    // when no group matches.
    source.outputAudioMixerGroup = nullptr;
    if (mixer_ && !mixerGroup_.empty()) {
        const auto groups = mixer_->FindMatchingGroups(mixerGroup_);
        if (!groups.empty()) source.outputAudioMixerGroup = groups[0];
    }
    source.Play();
}

void SoundAssets::Remove(engine::AudioSource* source) {
    if (!source) return;
    source->Stop();
    source->SetClip(nullptr);
    source->outputAudioMixerGroup = nullptr;
}

void SoundAssets::Release() {
    // Without this, a second call, such as the destructor's after an explicit Release, would pass
    // the path to DestroyAudioClip again.
    if (!resourceGroup_) return;
    isLoading_ = isLoaded_ = false;
    clip_ = nullptr;
    mixer_ = nullptr;
    AudioClipManager::Instance().DestroyAudioClip(clipPath_);
    ResourceGroupManager::Instance().Release(std::exchange(resourceGroup_, nullptr));
}
