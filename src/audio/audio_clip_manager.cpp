/*
 * Keeps clips in a map with a count per path: adding starts it at 1, a request raises it, and the
 * release that brings it to 0 erases the record.
 */
#include "audio/audio_clip_manager.h"

#include "base/describe.h"

void AudioClipManager::AddAudioClip(const std::string& path, engine::AudioClip* clip) {
    // try_emplace leaves an existing record's clip and count untouched, so adding again is no
    // extra reference.
    if (clip && !path.empty()) clips_.try_emplace(path, AudioClipRecord{clip, 1});
}

engine::AudioClip* AudioClipManager::RequestAudioClip(const std::string& path) {
    auto found = clips_.find(path);
    if (found == clips_.end()) return nullptr;
    ++found->second.referrence;
    return found->second.clip.Get();
}

void AudioClipManager::DestroyAudioClip(const std::string& path) {
    auto found = clips_.find(path);
    if (found != clips_.end() && --found->second.referrence < 1) clips_.erase(found);
}

DESCRIBE(AudioClipManager, "AudioClipManager") {
    MEMBERS(HasAudioClip, AddAudioClip, RequestAudioClip, DestroyAudioClip, DestroyAllAudioClips);
    PROPERTIES(Instance);
}
