/*
 * Computes world boxes around a mesh that follows its bones, and the matrices that move its
 * vertices. Bounds reads the matrix of each bone, while RoughBounds makes do with the reach of a
 * pose whose joints aren't placed yet. Bounds leaves a radius in reach_ that later calls of
 * RoughBounds use.
 */
#include "engine/animation/skinned_mesh_renderer.h"

#include "engine/animation/pose.h"

namespace engine {

using namespace base;

const Bounds& SkinnedMeshRenderer::Bounds() const {
    if (!mesh || bones.empty()) return Renderer::Bounds();
    // The box starts inside out, so the first bone sets both corners. If there is none, min stays
    // above max, which is tested below.
    Vector3 min(std::numeric_limits<float>::infinity()), max = -min;
    float largest = 0;  // scale, squared
    for (const auto& bone : bones) {
        if (!bone) continue;
        const Matrix4& place = bone->LocalToWorld();
        min = glm::min(min, Vector3(place[3]));
        max = glm::max(max, Vector3(place[3]));
        // The first three columns are the bone's axes in world space, and their lengths are its
        // scales. Comparing squares leaves a single root for the end.
        for (int axis = 0; axis < 3; ++axis)
            largest = std::max(largest, dot(Vector3(place[axis]), Vector3(place[axis])));
    }
    if (min.x > max.x) return Renderer::Bounds();  // all bones are destroyed
    around_ = base::Bounds::FromMinMax(min, max);
    around_.extents += Vector3(mesh->BoneReach() * std::sqrt(largest));
    reach_ = distance(around_.center, GetTransform().Position()) + length(around_.extents);
    return around_;
}

std::optional<base::Bounds> SkinnedMeshRenderer::RoughBounds() const {
    // The first bone stands for all of them: if it doesn't wait for a pose, there is no rough box.
    Pose* pose = mesh && !bones.empty() && bones[0] ? bones[0]->WaitsFor() : nullptr;
    if (!pose) return std::nullopt;
    base::Bounds rough = pose->Reach(mesh->BoneReach());
    // The pose's reach covers only what the clips do. Scripts may also enlarge the bones, or move this renderer away
    // from the object that plays the clips.
    rough.extents = glm::max(rough.extents, Vector3(reach_));
    rough.Encapsulate(base::Bounds{GetTransform().Position(), rough.extents});
    return rough;
}

void SkinnedMeshRenderer::AddPose(std::vector<Matrix4>& pose) const {
    if (!mesh || bones.empty()) return;
    const std::vector<Matrix4>& bindPoses = mesh->BindPoses();
    // Each bind pose gets exactly one matrix, so the indexes in the mesh stay right even if a bone
    // is missing. Its vertices then follow this renderer.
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
