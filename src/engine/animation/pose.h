// What several clips together say about where the parts of a tree stand.
#pragma once

#include "engine/animation/animation_clip.h"
#include "engine/transform.h"

namespace engine {

class Pose {
public:
    // The joints that a clip's tracks move, found below the root once.
    using Joints = std::vector<int>;
    Joints Bind(Transform& root, const AnimationClip& clip);

    // Between Begin and Apply each clip adds what it says at its moment, as far as it counts.
    void Begin();
    void Add(const AnimationClip& clip, const Joints& joints, float time, float weight);
    void Apply();

private:
    struct Joint {
        std::string path;
        Ref<Transform> transform;
        base::Vector4 values[3];  // by the tracks' targets
        float weights[3];
    };
    int JointOf(Transform& root, const std::string& path);

    std::vector<Joint> joints_;
};

}  // namespace engine
