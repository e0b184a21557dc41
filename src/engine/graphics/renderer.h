// Components that draw meshes in the scene.
#pragma once

#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"
#include "engine/listed.h"

namespace engine {

// Draws the sub-meshes of a mesh, usually where its object stands, each with the material of the same index.
class Renderer : public Listed<Renderer> {
public:
    // Materials that other renderers may use, too.
    const std::vector<base::Ref<Material>>& SharedMaterials() const { return materials_; }
    void SetSharedMaterials(std::vector<base::Ref<Material>> materials);
    base::Ref<Material> SharedMaterial() const { return materials_.empty() ? nullptr : materials_[0]; }
    void SetSharedMaterial(base::Ref<Material> material);
    // Copies of the materials for this renderer alone: the first call makes them, and they are destroyed with the
    // renderer at the latest.
    const std::vector<base::Ref<Material>>& Materials();
    base::Ref<Material> OwnMaterial() { return Materials().empty() ? nullptr : Materials()[0]; }

    const std::vector<base::Ref<Material>>& DrawnMaterials() const { return own_.empty() ? materials_ : own_; }

    // Property values that override those of the materials.
    const MaterialPropertyBlock& PropertyBlock() const { return block_; }
    void SetPropertyBlock(MaterialPropertyBlock block) { block_ = std::move(block); }

    // The bounding box of what it draws, in the world. Without a mesh, the point where it stands.
    virtual const base::Bounds& Bounds() const;
    // A box that surely contains Bounds(), if one is known without computing them.
    virtual std::optional<base::Bounds> RoughBounds() const { return std::nullopt; }

    base::Ref<Renderer> drawnBy;  // the static batch with this mesh; while it is active, this renderer isn't drawn

    bool castsShadows = true;
    bool receivesShadows = true;

    // From its mesh to the world.
    virtual base::Matrix4 Matrix() const;
    // What it draws in this frame; nullptr for nothing.
    virtual Mesh* DrawnMesh() const = 0;
    // Appends the matrices of the mesh's bones, from the mesh to the world; nothing for a mesh without bones.
    virtual void AddPose(std::vector<base::Matrix4>&) const {}

protected:
    void OnDestroy() override;

private:
    std::vector<base::Ref<Material>> materials_;
    std::vector<base::Ref<Material>> own_;
    MaterialPropertyBlock block_;

    struct WorldBounds {
        base::Bounds box;
        int meshId = -1;
        uint32_t meshVersion = 0;
        uint32_t placeVersion = 0;
    };
    mutable WorldBounds bounds_;
};

// Says which mesh the MeshRenderer on the same object draws.
class MeshFilter : public Component {
public:
    base::Ref<Mesh> mesh;
};

class MeshRenderer : public Renderer {
public:
    Mesh* DrawnMesh() const override;

private:
    mutable base::Ref<MeshFilter> filter_;
};

}  // namespace engine
