// Draws skinned meshes, whose vertices follow bones.
#pragma once

#include "engine/graphics/renderer.h"

namespace engine {

class SkinnedMeshRenderer : public Renderer {
public:
    Ref<Mesh> mesh;
    std::vector<Ref<Transform>> bones;  // in the order of the mesh's bind poses

    Mesh* DrawnMesh() const override { return mesh.Get(); }
    const base::Bounds& Bounds() const override;  // around the bones and the vertices that follow them
    std::optional<base::Bounds> RoughBounds() const override;
    // Appends a matrix for each bone, which takes vertices from the mesh's bind pose to the world.
    void AddPose(std::vector<base::Matrix4>& pose) const override;

private:
    mutable base::Bounds around_;
    mutable float reach_ = 0;  // radius of a sphere around this object that enclosed around_ at the last call of Bounds
};

}  // namespace engine
