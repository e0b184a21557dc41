// The clip of one sound player, and the mixer group that it plays through.
#pragma once

#include "engine/audio/audio_mixer.h"
#include "resources/resource_group.h"

namespace engine {
class AudioClip;
class AudioSource;
}  // namespace engine

class SoundAssets {
public:
    // The mixer is ignored unless a group is named as well.
    SoundAssets(std::string clipPath, std::string mixerPath, std::string mixerGroup);
    ~SoundAssets() { Release(); }
    SoundAssets(const SoundAssets&) = delete;

    // Calls `onLoaded` when all assets have loaded or failed: at once, if the clip is cached and no mixer is needed.
    void Load(std::function<void()> onLoaded);
    bool IsLoading() const { return isLoading_; }
    bool IsLoaded() const { return isLoaded_; }
    // Whether ResourceAgent::Fini has unloaded all assets, and with them this clip, be it loaded or still loading.
    bool IsLost() const {
        return !clip_ && !clipPath_.empty() && resourceGroup_ && resourceGroup_->ResourceList().empty();
    }

    const std::string& ClipPath() const { return clipPath_; }
    engine::AudioClip* Clip() const { return clip_.Get(); }
    void PlayOn(engine::AudioSource& source) const;   // through the first matching group of the mixer
    static void Remove(engine::AudioSource* source);  // stops the source and clears its clip and mixer group

    void Release();  // cancels pending loads, too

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
