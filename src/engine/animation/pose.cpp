#include "engine/animation/pose.h"

#include "engine/scene_object.h"

namespace engine {

using namespace base;

void Pose::Bind(Transform& root, const AnimationClip& clip, Joints& joints) {
    if (joints.clip == &clip) return;
    ShowNow();  // it waits for all joints or none
    joints = {&clip, {}};
    for (const auto& track : clip.Tracks()) {
        joints.numbers.push_back(JointOf(root, track.path));
        if (track.target != AnimationClip::Track::Target::Position) continue;
        for (const Vector4& place : track.values)
            joints_[size_t(joints.numbers.back())].range.Encapsulate(Vector3(place));
    }
    travel_ = 0;
    for (const auto& [path, transform, range, values, weights] : joints_)
        if (transform && range.extents != Vector3(0))
            travel_ += length(range.Size()) * (transform->Parent() ? transform->Parent()->LargestScale() : 1);
}

int Pose::JointOf(Transform& root, const std::string& path) {
    for (size_t i = 0; i < joints_.size(); ++i)
        if (joints_[i].path == path) return int(i);
    Transform* joint = path.empty() ? &root : root.Find(path);
    joints_.push_back({path, joint, {joint ? joint->LocalPosition() : Vector3(0), {}}, {}, {}});
    return int(joints_.size()) - 1;
}

void Pose::ShowLater() {
    if (std::exchange(isWaiting_, true)) return;
    for (Joint& joint : joints_)
        if (joint.transform) joint.transform->PlaceLater(*this);
}

void Pose::LetGo() {
    isWaiting_ = false;
    for (Joint& joint : joints_)
        if (joint.transform) joint.transform->LetGo(*this);
}

void Pose::PlaceAll() {
    LetGo();
    show_();
}

void Pose::Begin() {
    for (Joint& joint : joints_) std::fill(std::begin(joint.weights), std::end(joint.weights), 0.0f);
}

void Pose::Add(const Joints& joints, float time, float weight) {
    if (!joints.clip) return;
    const auto& tracks = joints.clip->Tracks();
    for (size_t i = 0; i < tracks.size(); ++i) {
        Joint& joint = joints_[size_t(joints.numbers[i])];
        const size_t target = size_t(tracks[i].target);
        const Vector4 value = tracks[i].At(time) * weight;
        Vector4& sum = joint.values[target];
        const bool isFirst = joint.weights[target] == 0;
        const bool isOpposite = tracks[i].target == AnimationClip::Track::Target::Rotation && dot(sum, value) < 0;
        sum = isFirst ? value : isOpposite ? sum - value : sum + value;
        joint.weights[target] += weight;
    }
}

void Pose::Apply() {
    for (Joint& joint : joints_) {
        if (!joint.transform) continue;
        const auto& [position, rotation, scale] = joint.values;
        if (joint.weights[0] > 0) joint.transform->SetLocalPosition(Vector3(position) / joint.weights[0]);
        if (joint.weights[1] > 0)
            joint.transform->SetLocalRotation(Quaternion(rotation.w, rotation.x, rotation.y, rotation.z));
        if (joint.weights[2] > 0) joint.transform->SetLocalScale(Vector3(scale) / joint.weights[2]);
    }
}

}  // namespace engine
