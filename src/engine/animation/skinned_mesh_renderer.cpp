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

void SkinnedMeshRenderer::AddPose(std::vector<Matrix4>& pose) const {
    if (!mesh || bones.empty()) return;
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
