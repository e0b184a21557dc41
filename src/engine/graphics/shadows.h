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

// What one camera's shadows are thrown by. All that stands still keeps a map of its own, so that only the rest has to
// be drawn in each frame.
class StillShadows {
public:
    struct Thrower {
        static constexpr int LONG = 30;  // frames

        int mesh = 0;
        uint32_t meshVersion = 0, subMesh = 0;
        base::Matrix4 matrix{1};
        const void* holes = nullptr;  // the values of a material that has some
        bool isStiff = true;
        int stoodFor = LONG;
        bool Stands() const { return stoodFor == LONG; }
    };

    static StillShadows& Of(const Camera& camera);
    static void ForgetAll();  // another device has none of the maps

    // False when the light looks from elsewhere than in the last frame: then nothing stands still.
    bool LooksAsBefore(const base::Matrix4& worldToMap);
    // Takes them and finds out which of them stand still.
    void Follow(std::vector<Thrower>& throwers);
    bool Stands(size_t thrower) const { return thrower < throwers_.size() && throwers_[thrower].Stands(); }
    // The map of those that do; they have to be drawn into it when it is new.
    std::pair<ShadowMap*, bool> Map(int size);

private:
    base::Ref<const Camera> camera_;
    base::Ref<ShadowMap> map_;
    bool isDrawn_ = false;
    base::Matrix4 worldToMap_{0};
    std::vector<Thrower> throwers_;  // of the last frame
};

}  // namespace engine
