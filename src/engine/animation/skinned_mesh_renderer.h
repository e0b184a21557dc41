// Meshes that follow bones.
#pragma once

#include "engine/graphics/renderer.h"

namespace engine {

class SkinnedMeshRenderer : public Renderer {
public:
    Ref<Mesh> mesh;
    std::vector<Ref<Transform>> bones;  // in the order of the mesh's

    Mesh* DrawnMesh() const override { return mesh.Get(); }
    const base::Bounds& Bounds() const override;  // around the bones and what hangs on them
    std::optional<base::Bounds> RoughBounds() const override;
    // From the mesh as it was made to the world, by bone.
    void AddPose(std::vector<base::Matrix4>& pose) const override;

private:
    mutable base::Bounds around_;
    mutable float reach_ = 0;  // from where it stands, when it was measured last
};

}  // namespace engine
