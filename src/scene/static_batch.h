// Static batching: meshes that never move are combined, which takes one draw call per material instead of one per
// object. If one of the objects is hidden, destroyed or gets other materials, the batch is built anew.
#pragma once

#include "engine/graphics/renderer.h"

class StaticBatch final : public engine::Renderer {
public:
    // Batches the opaque meshes on and below the object. Leaves out those with components that might move them.
    static void Combine(engine::SceneObject& root);

    engine::Mesh* DrawnMesh() const override { return mesh_.Get(); }

protected:
    void OnFollow() override;
    void OnDestroy() override;

private:
    base::Ref<engine::Mesh> mesh_;
    struct Original {
        base::Ref<engine::MeshRenderer> renderer;
        std::vector<base::Ref<engine::Material>> materials;
    };
    std::vector<Original> originals_;
};
