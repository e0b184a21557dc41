// Tracks for sounds. They read the player's sound settings whenever they apply a value.
#pragma once

#include "cinema/tracks/reflect_node.h"
#include "engine/audio/audio_source.h"

namespace Cinema {

// Sets an audio source up and starts it. With a target, the source follows that object and is heard from there.
class AudioPlayTrackNode final : public ComponentTrackNode<AudioPlayParamData, engine::AudioSource> {
public:
    void StartPlay() override;
    void Update(int32_t frameIdx, float modTime, float lifeTime) override;

protected:
    void Apply(const AudioPlayParamData& value) override;

private:
    base::Ref<engine::Transform> followed_;
    base::Ref<engine::AudioClip> ownClip_, keyClip_;  // the source's before the first key, and that of the last key
};

// The volume of an audio source. Keys hold it as a fraction of the music's volume.
class AudioVolumeTrackNode final : public ReflectNode<FloatParamData> {
protected:
    bool Read(FloatParamData& param) override;
    void Write(const FloatParamData& param) override;
    void Apply(const FloatParamData& value) override;
};

}  // namespace Cinema
