#include "engine/animation/pose.h"

#include <set>

#include "engine/scene_object.h"

namespace engine {

using namespace base;

Pose::~Pose() {
    for (auto& skin : skins_)
        if (skin && skin->pose_ == this) skin->pose_ = nullptr;
}

Pose::Joints Pose::Bind(Transform& root, const AnimationClip& clip) {
    Joints joints;
    for (const auto& track : clip.Tracks()) joints.push_back(JointOf(root, track.path));
    FindSkins(root);
    return joints;
}

void Pose::FindSkins(Transform& root) {
    skins_.clear();
    std::set<const Transform*> bones;
    for (auto* skin : root.GetObject().GetAllBelow<SkinnedMeshRenderer>(true)) {
        skins_.push_back(skin);
        for (auto& bone : skin->bones) bones.insert(bone.Get());
    }
    const bool movesMore = std::any_of(joints_.begin(), joints_.end(), [&](const Joint& joint) {
        return joint.transform && !bones.contains(joint.transform.Get());
    });
    if (movesMore) return skins_.clear();
    for (auto& skin : skins_) skin->pose_ = this;
}

bool Pose::IsOutOfSight() const {
    return !skins_.empty() &&
           std::all_of(skins_.begin(), skins_.end(), [](auto& skin) { return !skin || skin->IsOutOfSight(); });
}

int Pose::JointOf(Transform& root, const std::string& path) {
    for (size_t i = 0; i < joints_.size(); ++i)
        if (joints_[i].path == path) return int(i);
    joints_.push_back({path, path.empty() ? &root : root.Find(path), {}, {}});
    return int(joints_.size()) - 1;
}

void Pose::Begin() {
    for (Joint& joint : joints_) std::fill(std::begin(joint.weights), std::end(joint.weights), 0.0f);
}

void Pose::Add(const AnimationClip& clip, const Joints& joints, float time, float weight) {
    const auto& tracks = clip.Tracks();
    for (size_t i = 0; i < tracks.size(); ++i) {
        Joint& joint = joints_[size_t(joints[i])];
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
            joint.transform->SetLocalRotation(
                glm::normalize(Quaternion(rotation.w, rotation.x, rotation.y, rotation.z)));
        if (joint.weights[2] > 0) joint.transform->SetLocalScale(Vector3(scale) / joint.weights[2]);
    }
}

}  // namespace engine
