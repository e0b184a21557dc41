// Moves the joints of an object: the objects in its tree that clips move. Where several clips play, each joint gets the
// average of their values, by their weights.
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

    // The joints that a clip's tracks move. They are looked up by their paths only once.
    struct Binding {
        AnimationClip::TrackList tracks;
        std::vector<size_t> joints;
    };
    using Joints = std::shared_ptr<const Binding>;

    void Add(const AnimationClip& clip, Joints& joints, float time, float weight);
    // Shows the added clips instead of those of the last call. The joints are usually placed only when somebody reads
    // their transforms, since most of them are never seen.
    void Show();
    void PlaceAll();

    // A box in world space that contains everything within the distance `around` of any joint, in every pose that the
    // clips can give. The distance is measured in the local space of that joint.
    base::Bounds Reach(float around);

private:
    struct Joint {
        std::string path;
        base::Ref<Transform> transform;
        float farthest = 0, largest = 0;  // greatest distance from the parent and greatest scale in all clips so far
        base::Vector4 values[3] = {};     // weighted sums of position, rotation and scale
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
    bool isWaiting_ = false;  // the joints aren't placed yet, and their transforms refer to this pose
    bool hasRectangles_ = false;
    float around_ = -1, reach_ = 0;
};

}  // namespace engine
