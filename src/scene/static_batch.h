// What never moves, drawn as one: a draw for each material instead of one for each object. When one of the objects is
// hidden, destroyed or given another look, the others become a new one.
#pragma once

#include "engine/graphics/renderer.h"

class StaticBatch final : public engine::Renderer {
public:
    // Takes the place of the plain renderers on the object and below it. What something may move is left alone.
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
