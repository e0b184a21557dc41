// The shadows that the brightest directional light throws, for the engine itself.
#pragma once

#include "engine/graphics/drawing.h"

namespace engine {

// A picture that holds nothing but depths.
class ShadowMap final : public RenderTexture {
public:
    explicit ShadowMap(int size) : RenderTexture(size, size, 24) {}
};

// How the light sees what the camera sees, as far as shadows reach. None when there is no such light, or no shadows.
struct ShadowCaster {
    ViewCommand view;
    ShadowView shadow;
};
std::optional<ShadowCaster> FindShadowCaster(const Camera& camera, const ViewCommand& seen);

}  // namespace engine
