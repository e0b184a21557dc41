// Base class of renderers whose mesh changes all the time, such as particles and trails.
#pragma once

#include "engine/graphics/renderer.h"

namespace engine {

class ChangingMeshRenderer : public Renderer {
public:
    ChangingMeshRenderer() { castsShadows = receivesShadows = false; }
    Mesh* DrawnMesh() const override;  // makes the mesh if it is outdated

protected:
    void OnDestroy() override;

    // To be called when the mesh has to change: the next DrawnMesh makes it anew.
    void Outdate() { isCurrent_ = false; }
    virtual MeshData MakeMesh() const = 0;

private:
    mutable base::Ref<Mesh> mesh_;
    mutable bool isCurrent_ = false;
};

// One key of a colour gradient. `time` goes from 0 to 1 in a particle's life, or along a trail.
struct ColorKey {
    float time = 0;
    base::Color color = base::Color::WHITE;
};
// The colour between the keys at that time; white without keys.
base::Color ColorAt(const std::vector<ColorKey>& keys, float time);

}  // namespace engine
