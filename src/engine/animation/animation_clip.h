// Recorded movements of a tree of scene objects.
#pragma once

#include "base/maths.h"
#include "engine/graphics/asset.h"

namespace engine {

enum class AnimationWrap { Once, Loop, ClampForever };

class AnimationClip : public Asset {
public:
    // The keys of one value of one object. Between them, the value is interpolated linearly.
    struct Track {
        enum class Target { Position, Rotation, Scale };

        std::string path;  // from the object that plays the clip: "Hips/Spine", or "" for that object itself
        Target target;
        std::vector<float> times;  // ascending, in seconds
        std::vector<base::Vector4> values;

        base::Vector4 At(float time) const;
    };

    // Fails when a track has no keys, or not as many values as times.
    explicit AnimationClip(std::vector<Track> tracks, AnimationWrap wrap = AnimationWrap::Once);

    // Shared with each Pose that shows the clip, which may still need the tracks after the clip is destroyed.
    using TrackList = std::shared_ptr<const std::vector<Track>>;
    const TrackList& Tracks() const { return tracks_; }
    float Length() const { return length_; }  // in seconds
    AnimationWrap wrap;

private:
    TrackList tracks_;
    float length_ = 0;
};

}  // namespace engine
