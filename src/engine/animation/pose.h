// Where clips put the joints of an object: each between what several clips say, by their weights.
//
//   pose.Add(*clip, joints, time, weight);  // for each clip that plays
//   pose.Show();
#pragma once

#include "base/geometry.h"
#include "engine/animation/animation_clip.h"
#include "engine/transform.h"

namespace engine {

class Pose {
public:
    explicit Pose(const Component& player) : player_(player) {}
    Pose(const Pose&) = delete;
    ~Pose() { PlaceAll(); }

    // What a clip's tracks move, found below the object once.
    struct Movement {
        AnimationClip::TrackList tracks;
        std::vector<size_t> joints;
    };
    using Joints = std::shared_ptr<const Movement>;

    void Add(const AnimationClip& clip, Joints& joints, float time, float weight);
    // In place of what was shown before. The joints are placed when somebody asks where they are: most of them are seen
    // by nobody.
    void Show();
    void PlaceAll();

    // What no joint, and nothing that is as near to one as `around`, can leave whatever the clips do.
    base::Bounds Reach(float around);

private:
    struct Joint {
        std::string path;
        base::Ref<Transform> transform;
        float farthest = 0, largest = 0;  // its places and scales in all clips so far
        base::Vector4 values[3] = {};     // by target
        float weights[3] = {};
    };
    struct Share {
        Joints joints;
        float time;
        float weight;
    };
    Joints Bind(const AnimationClip& clip);
    size_t JointOf(const std::string& path);
    void Sum(const Share& share);
    float ReachBelow(const Transform& above) const;

    const Component& player_;
    std::vector<Joint> joints_;
    std::vector<Share> shown_, next_;
    bool isWaiting_ = false;  // then all joints wait for it
    bool hasRectangles_ = false;
    float around_ = -1, reach_ = 0;
};

}  // namespace engine
