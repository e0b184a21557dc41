/*
 * Blends the clips that play into the local positions, rotations and scales of joints. Add
 * collects shares in next_, Show makes them the current ones in shown_ and marks the transforms as
 * waiting, and PlaceAll later sums the shares and writes the results. joints_ only grows, so the
 * indexes kept in a Binding stay valid as long as the pose. Binding a clip also records how far it
 * can move and scale its joints, from which Reach derives its box.
 */
#include "engine/animation/pose.h"

#include "engine/scene_object.h"

namespace engine {

using namespace base;
using Target = AnimationClip::Track::Target;

static float LargestOf(const Vector3& scale) {
    return std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
}

// Clips

void Pose::Add(const AnimationClip& clip, Joints& joints, float time, float weight) {
    // The caller keeps `joints` between calls, so the paths are searched again only when the clip
    // comes with another track list.
    if (!joints || joints->tracks != clip.Tracks()) joints = Bind(clip);
    next_.push_back({joints, time, weight});
}

Pose::Joints Pose::Bind(const AnimationClip& clip) {
    // Joints added while the pose waits would miss PlaceLater, because Show skips that loop when
    // isWaiting_ is already set. Placing first clears the flag, so the next Show reaches the new
    // joints too.
    PlaceAll();
    Binding binding{clip.Tracks(), {}};
    for (const auto& track : *clip.Tracks()) {
        const size_t number = JointOf(track.path);
        binding.joints.push_back(number);
        Joint& joint = joints_[number];
        for (const Vector4& value : track.values) {
            if (track.target == Target::Position) joint.farthest = std::max(joint.farthest, length(Vector3(value)));
            if (track.target == Target::Scale) joint.largest = std::max(joint.largest, LargestOf(Vector3(value)));
        }
    }
    // The new clip may reach farther. Since -1 is below every real distance, the next Reach
    // computes its result again.
    around_ = -1;
    return std::make_shared<Binding>(std::move(binding));
}

// Gives the index of the joint, which is added at its first use. An empty path means the root. A
// path without an object still gets an entry, with a null transform that the other methods skip.
size_t Pose::JointOf(const std::string& path) {
    for (size_t i = 0; i < joints_.size(); ++i)
        if (joints_[i].path == path) return i;
    Transform& root = player_.GetTransform();
    Transform* joint = path.empty() ? &root : root.Find(path);
    // Moving a RectTransform has other effects, such as a new layout, so Show doesn't delay it.
    if (joint && &joint->GetType() != &Type::Of<Transform>()) hasRectangles_ = true;
    joints_.push_back({path, joint});
    return joints_.size() - 1;
}

void Pose::Show() {
    auto isSame = [](const Share& a, const Share& b) { return a.joints == b.joints; };
    // If other clips play now, the last pose of the previous ones is applied first: joints that the new clips don't
    // move keep it.
    if (!std::equal(shown_.begin(), shown_.end(), next_.begin(), next_.end(), isSame)) PlaceAll();
    std::swap(shown_, next_);
    next_.clear();
    // While the pose still waits, the transforms refer to it already and only the shares have
    // changed, so several calls of Show cost a single placing.
    if (shown_.empty() || std::exchange(isWaiting_, true)) return;
    for (Joint& joint : joints_)
        if (joint.transform) joint.transform->PlaceLater(*this);
    if (hasRectangles_) PlaceAll();
}

// Placing the joints

void Pose::PlaceAll() {
    // The flag is cleared before any transform is touched, so a call that comes back here during
    // the placing returns at once.
    if (!std::exchange(isWaiting_, false)) return;
    for (Joint& joint : joints_) {
        if (joint.transform) joint.transform->LetGo();
        // Only the weights need a reset: at weight 0, Sum overwrites the old value instead of
        // adding to it.
        std::fill(std::begin(joint.weights), std::end(joint.weights), 0.0f);
    }
    for (const Share& share : shown_) Sum(share);
    for (Joint& joint : joints_) {
        if (!joint.transform) continue;
        const auto& [position, rotation, scale] = joint.values;
        // Positions 2 and 6 with weights 1 and 3 sum up to 20, and 20 / 4 gives 5. A property that
        // no track moved has weight 0 and stays as it is.
        if (joint.weights[0] > 0) joint.transform->SetLocalPosition(Vector3(position) / joint.weights[0]);
        if (joint.weights[1] > 0)
            joint.transform->SetLocalRotation(Quaternion(rotation.w, rotation.x, rotation.y, rotation.z));
        if (joint.weights[2] > 0) joint.transform->SetLocalScale(Vector3(scale) / joint.weights[2]);
    }
}

void Pose::Sum(const Share& share) {
    const auto& [tracks, joints] = *share.joints;
    for (size_t i = 0; i < joints.size(); ++i) {
        const auto& track = (*tracks)[i];
        Joint& joint = joints_[joints[i]];
        const size_t target = size_t(track.target);
        const Vector4 value = track.At(share.time) * share.weight;
        Vector4& sum = joint.values[target];
        const bool isFirst = joint.weights[target] == 0;
        // A quaternion and its negative are the same rotation, but they would cancel out in a sum.
        // With w = 0.5 in the sum and w = -0.5 in the value, the dot product is -0.25, so the
        // value is subtracted and w becomes 1 instead of 0.
        const bool isOpposite = track.target == Target::Rotation && dot(sum, value) < 0;
        sum = isFirst ? value : isOpposite ? sum - value : sum + value;
        joint.weights[target] += share.weight;
    }
}

// Bounds

Bounds Pose::Reach(float around) {
    const Transform& root = player_.GetTransform();
    // A result for a larger distance also covers smaller ones, so after a call with 0.5, a call
    // with 0.3 reuses it.
    if (around > around_) {
        around_ = around;
        reach_ = ReachBelow(root);
    }
    return {root.Position(), Vector3(reach_ * root.LargestScale())};
}

// Radius around `above`, in its local space, that encloses the joints below it with their
// surroundings. With around_ = 1, a childless joint at distance 2 with scale 1.5 gives 2 + 1.5 * 1
// = 3.5. The current transforms count as well as the clips, since not every child is moved by a
// clip.
float Pose::ReachBelow(const Transform& above) const {
    float reach = around_;
    for (const Transform* child : above.Children()) {
        float distance = length(child->LocalPosition()), scale = LargestOf(child->LocalScale());
        for (const Joint& joint : joints_) {
            if (joint.transform != child) continue;
            distance = std::max(distance, joint.farthest);
            scale = std::max(scale, joint.largest);
        }
        reach = std::max(reach, distance + scale * ReachBelow(*child));
    }
    return reach;
}

}  // namespace engine
