// Recorded movements of a tree of scene objects.
#pragma once

#include "base/maths.h"
#include "engine/graphics/asset.h"

namespace engine {

enum class AnimationWrap { Once, Loop, ClampForever };

class AnimationClip : public Asset {
public:
    // How one value of one object changes; in straight lines between its keys.
    struct Track {
        enum class Target { Position, Rotation, Scale };

        std::string path;  // from the object that plays it: "Hips/Spine", or "" for itself
        Target target;
        std::vector<float> times;  // rising, in seconds
        std::vector<base::Vector4> values;

        base::Vector4 At(float time) const;
    };

    // Fails when a track has no keys, or as many values as times.
    explicit AnimationClip(std::vector<Track> tracks, AnimationWrap wrap = AnimationWrap::Once);

    // Whoever still shows them keeps them when the clip is gone.
    using TrackList = std::shared_ptr<const std::vector<Track>>;
    const TrackList& Tracks() const { return tracks_; }
    float Length() const { return length_; }  // in seconds
    AnimationWrap wrap;

private:
    TrackList tracks_;
    float length_ = 0;
};

}  // namespace engine
