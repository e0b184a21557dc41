// Clips that several players use at once, by path and with the number of their users.
#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/engine.h"
#include "framework/module.h"

class AudioClipManager final : public Framework::IModule {
public:
    using IsObject = void;
    static AudioClipManager& Instance() { return engine::Current().Service<AudioClipManager>(); }

    bool HasAudioClip(const std::string& path) const { return clips_.contains(path); }
    void AddAudioClip(const std::string& path,
                      engine::AudioClip* clip);                    // with one user; the first clip of a path stays
    engine::AudioClip* RequestAudioClip(const std::string& path);  // with one user more, or none
    void DestroyAudioClip(const std::string& path);                // with one user less
    void DestroyAllAudioClips() { clips_.clear(); }

    void Fini() override { DestroyAllAudioClips(); }

private:
    struct AudioClipRecord {
        base::Ref<engine::AudioClip> clip;
        int referrence;
    };
    std::map<std::string, AudioClipRecord, std::less<>> clips_;
};
