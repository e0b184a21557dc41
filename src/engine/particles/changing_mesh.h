// Renderers whose mesh is another one in each frame.
#pragma once

#include "engine/graphics/renderer.h"

namespace engine {

class ChangingMeshRenderer : public Renderer {
public:
    ChangingMeshRenderer() { castsShadows = receivesShadows = false; }
    Mesh* DrawnMesh() const override;  // made when it is first asked for

protected:
    void OnDestroy() override;

    // What is to be drawn has changed.
    void Outdate() { isCurrent_ = false; }
    virtual MeshData MakeMesh() const = 0;

private:
    mutable base::Ref<Mesh> mesh_;
    mutable bool isCurrent_ = false;
};

// A colour that changes from one moment to the next; from 0 to 1 in a life, or along a line.
struct ColorKey {
    float time = 0;
    base::Color color = base::Color::WHITE;
};
// White without keys.
base::Color ColorAt(const std::vector<ColorKey>& keys, float time);

}  // namespace engine
