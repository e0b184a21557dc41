#include "engine/animation/skinned_mesh_renderer.h"

#include "engine/transform.h"

namespace engine {

using namespace base;

const Bounds& SkinnedMeshRenderer::Bounds() const {
    if (!mesh || bones.empty()) return Renderer::Bounds();
    bool isEmpty = true;
    float largest = 0;
    for (const auto& bone : bones) {
        if (!bone) continue;
        const Vector3& at = bone->Position();
        isEmpty ? void(around_ = {at, {}}) : around_.Encapsulate(at);
        isEmpty = false;
        const Vector3 scale = bone->Scale();
        largest = std::max({largest, std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
    }
    around_.extents += Vector3(mesh->BoneReach() * largest);
    return around_;
}

std::shared_ptr<const std::vector<Matrix4>> SkinnedMeshRenderer::Pose() const {
    if (!mesh || bones.empty()) return nullptr;
    const std::vector<Matrix4>& bindPoses = mesh->BindPoses();
    auto pose = std::make_shared<std::vector<Matrix4>>(bindPoses.size(), GetTransform().LocalToWorld());
    for (size_t i = 0; i < std::min(bones.size(), bindPoses.size()); ++i)
        if (bones[i]) (*pose)[i] = bones[i]->LocalToWorld() * bindPoses[i];
    return pose;
}

DESCRIBE(SkinnedMeshRenderer, "SkinnedMeshRenderer") {
    type.base<Renderer>();
    type.field("sharedMesh", &SkinnedMeshRenderer::mesh).field("bones", &SkinnedMeshRenderer::bones);
}

}  // namespace engine
