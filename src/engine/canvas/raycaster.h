// What lies on canvases under a point of the screen.
#pragma once

#include "engine/canvas/canvas.h"

namespace engine {

struct CanvasHit {
    base::Ref<SceneObject> object;
    base::Ref<Camera> camera;  // that it is seen through; none on an overlay

    explicit operator bool() const { return bool(object); }
    bool operator==(const CanvasHit&) const = default;
};

// Beside a canvas: pointers find its graphics. What stands on a canvas without one is only seen.
class GraphicRaycaster : public Listed<GraphicRaycaster> {
public:
    // Front first, as it was last drawn.
    std::vector<CanvasHit> Raycast(const base::Vector2& position) const;
    // Those of all canvases, front first.
    static std::vector<CanvasHit> RaycastAll(const base::Vector2& position);

protected:
    void OnEnable() override;
};

// The line of sight through a point of the screen; without a camera, that of an overlay.
base::Ray RayThrough(const base::Vector2& position, const Camera* camera);
// Where it meets the plane of a rectangle, in the rectangle's own space.
std::optional<base::Vector2> PointOn(const Transform& rect, const base::Ray& ray);
inline std::optional<base::Vector2> PointOn(const Transform& rect, const base::Vector2& position,
                                            const Camera* camera) {
    return PointOn(rect, RayThrough(position, camera));
}

}  // namespace engine
