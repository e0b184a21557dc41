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
    std::array<base::Plane, 6> reach;  // around what may darken something that the camera sees through the fog
    float least;                       // what is smaller is lost between the map's pixels

    bool Matters(const base::Bounds& bounds) const {
        return std::max({bounds.extents.x, bounds.extents.y, bounds.extents.z}) * 2 >= least &&
               base::TestPlanes(reach, bounds);
    }
};
std::optional<ShadowCaster> FindShadowCaster(const Camera& camera, const ViewCommand& seen);

}  // namespace engine
