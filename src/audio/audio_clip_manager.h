// Reference-counted cache of audio clips, keyed by path. Several sounds can share a clip.
#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/engine.h"
#include "framework/module.h"

class AudioClipManager final : public Framework::IModule {
public:
    using IsObject = void;
    static AudioClipManager& Instance() { return engine::Current().Service<AudioClipManager>(); }

    bool HasAudioClip(const std::string& path) const { return clips_.contains(path); }
    // The clip starts with one reference. If the path already has a clip, that one stays.
    void AddAudioClip(const std::string& path, engine::AudioClip* clip);
    engine::AudioClip* RequestAudioClip(const std::string& path);  // adds a reference; null for an unknown path
    void DestroyAudioClip(const std::string& path);  // removes a reference, and with the last one the clip
    void DestroyAllAudioClips() { clips_.clear(); }

    void Fini() override { DestroyAllAudioClips(); }

private:
    struct AudioClipRecord {
        base::Ref<engine::AudioClip> clip;
        int referrence;
    };
    std::map<std::string, AudioClipRecord, std::less<>> clips_;
};
