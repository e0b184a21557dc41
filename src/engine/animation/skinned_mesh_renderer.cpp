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
        largest = std::max(largest, bone->LargestScale());
    }
    around_.extents += Vector3(mesh->BoneReach() * largest);
    const float scale = GetTransform().LargestScale();
    reach_ = scale > 0 ? (distance(around_.center, GetTransform().Position()) + length(around_.extents)) / scale : 0;
    return around_;
}

// Bones that nobody has asked for yet may have turned: they are no farther away than as much again as he reaches.
std::optional<base::Bounds> SkinnedMeshRenderer::RoughBounds() const {
    const LatePlacer* placer = bones.empty() || !bones[0] ? nullptr : bones[0]->WaitsFor();
    if (!placer || reach_ == 0) return std::nullopt;
    const Transform& place = GetTransform();
    return base::Bounds{place.Position(), Vector3(2 * reach_ * place.LargestScale() + placer->Travel())};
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
