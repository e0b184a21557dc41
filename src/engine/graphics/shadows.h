// The shadows that the brightest directional light throws. Only the engine itself uses this file.
#pragma once

#include "engine/graphics/drawing.h"

namespace engine {

// A texture that holds only depths.
class ShadowMap final : public RenderTexture {
public:
    explicit ShadowMap(int size) : RenderTexture(size, size, 24) {}
};

// The light's view of what a camera sees, as far as shadows reach. There is none without a directional light, or when
// shadows are off.
struct ShadowLightView {
    ViewCommand view;
    ShadowView shadow;
    std::array<base::Plane, 6> reach;  // around all objects whose shadows the camera can see, unless fog hides them
    float least;                       // size in the world; smaller things are lost between the map's pixels

    bool Matters(const base::Bounds& bounds) const {
        return std::max({bounds.extents.x, bounds.extents.y, bounds.extents.z}) * 2 >= least &&
               base::TestPlanes(reach, bounds);
    }
};
std::optional<ShadowLightView> FindShadowLight(const Camera& camera, const ViewCommand& seen);

// Finds out which of the objects that throw shadows into a camera's picture stand still. Their shadows are kept in a
// shadow map of their own, so that only the shadows of moving objects have to be drawn in each frame.
class StillShadows {
public:
    struct Caster {
        static constexpr int LONG = 30;  // frames without movement until a moved caster counts as standing still

        int mesh = 0;
        uint32_t meshVersion = 0, subMesh = 0;
        base::Matrix4 matrix{1};
        const void* holes = nullptr;  // identifies the properties of a cutout material; null for others
        bool isStiff = true;
        int stoodFor = LONG;
        bool Stands() const { return stoodFor == LONG; }
    };

    static StillShadows& Of(const Camera& camera);
    static void ForgetAll();  // after a change of the graphics device: all maps have to be drawn again

    // False when the light's view has changed since the last frame: then nothing counts as standing still.
    bool LooksAsBefore(const base::Matrix4& worldToMap);
    // Takes the casters of this frame, and compares them with the last frame's to find out which stand still.
    void Follow(std::vector<Caster>& casters);
    bool Stands(size_t caster) const { return caster < casters_.size() && casters_[caster].Stands(); }
    // The map of the casters that stand still, and whether it is new, so that they have to be drawn into it.
    std::pair<ShadowMap*, bool> Map(int size);

private:
    base::Ref<const Camera> camera_;
    base::Ref<ShadowMap> map_;
    bool isDrawn_ = false;
    base::Matrix4 worldToMap_{0};
    std::vector<Caster> casters_;  // of the last frame
};

}  // namespace engine
