#include "engine/animation/skinned_mesh_renderer.h"

#include "engine/animation/pose.h"

namespace engine {

using namespace base;

static float LargestOf(const Vector3& scale) {
    return std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
}

// Whose pose waits may have moved in it, but not by as much again as he reaches.
const Bounds& SkinnedMeshRenderer::Bounds() const {
    if (!mesh || bones.empty()) return Renderer::Bounds();
    if (!pose_ || !pose_->IsWaiting() || reach_ == 0) {
        Reckon();
        placeVersion_ = 0;
    } else if (std::exchange(placeVersion_, GetTransform().Version()) != GetTransform().Version()) {
        around_ = {GetTransform().Position(), Vector3(2 * reach_ * LargestOf(GetTransform().Scale()))};
    }
    return around_;
}

void SkinnedMeshRenderer::Reckon() const {
    bool isEmpty = true;
    float largest = 0;
    for (const auto& bone : bones) {
        if (!bone) continue;
        const Vector3& at = bone->Position();
        isEmpty ? void(around_ = {at, {}}) : around_.Encapsulate(at);
        isEmpty = false;
        largest = std::max(largest, LargestOf(bone->Scale()));
    }
    around_.extents += Vector3(mesh->BoneReach() * largest);
    const float scale = LargestOf(GetTransform().Scale());
    reach_ = scale > 0 ? (distance(around_.center, GetTransform().Position()) + length(around_.extents)) / scale : 0;
}

void SkinnedMeshRenderer::AddPose(std::vector<Matrix4>& pose) const {
    if (!mesh || bones.empty()) return;
    if (pose_) pose_->ShowNow();
    const std::vector<Matrix4>& bindPoses = mesh->BindPoses();
    for (size_t i = 0; i < bindPoses.size(); ++i)
        pose.push_back(i < bones.size() && bones[i] ? bones[i]->LocalToWorld() * bindPoses[i]
                                                    : GetTransform().LocalToWorld());
}

DESCRIBE(SkinnedMeshRenderer, "SkinnedMeshRenderer") {
    type.base<Renderer>();
    type.field("sharedMesh", &SkinnedMeshRenderer::mesh);
    MEMBERS(bones);
}

}  // namespace engine
