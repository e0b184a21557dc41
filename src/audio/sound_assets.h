// The clip of one player, and the mixer group that it plays through.
#pragma once

#include "engine/audio/audio_mixer.h"
#include "resources/resource_group.h"

namespace engine {
class AudioClip;
class AudioSource;
}  // namespace engine

class SoundAssets {
public:
    // A mixer counts only when its group is named as well.
    SoundAssets(std::string clipPath, std::string mixerPath, std::string mixerGroup);
    ~SoundAssets() { Release(); }
    SoundAssets(const SoundAssets&) = delete;

    // Calls back when all is there: at once, if the cache has it.
    void Load(std::function<void()> onLoaded);
    bool IsLoading() const { return isLoading_; }
    bool IsLoaded() const { return isLoaded_; }
    // Whether the clip went with all assets, as at a reset, be it from here or on its way.
    bool IsLost() const {
        return !clip_ && !clipPath_.empty() && resourceGroup_ && resourceGroup_->ResourceList().empty();
    }

    const std::string& ClipPath() const { return clipPath_; }
    engine::AudioClip* Clip() const { return clip_.Get(); }
    void PlayOn(engine::AudioSource& source) const;   // the clip, through the mixer's first group of that name
    static void Remove(engine::AudioSource* source);  // stops it and takes both from it

    void Release();  // what is still on its way doesn't come

private:
    void OnClip(Framework::ResourceRef resource);
    void OnMixer(Framework::ResourceRef resource);
    void OnGroup(Framework::ResourceGroupRef group);
    void OnThere();

    std::string clipPath_, mixerPath_, mixerGroup_;
    base::Ref<engine::AudioClip> clip_;
    base::Ref<engine::AudioMixer> mixer_;
    Framework::ResourceGroupRef resourceGroup_;
    std::function<void()> onLoaded_;
    bool isLoading_ = false;
    bool isLoaded_ = false;
};
