// Finds what lies on canvases under a point of the screen.
#pragma once

#include "engine/canvas/canvas.h"

namespace engine {

struct CanvasHit {
    base::Ref<SceneObject> object;
    base::Ref<Camera> camera;  // through which it is seen; none on an overlay

    explicit operator bool() const { return bool(object); }
    bool operator==(const CanvasHit&) const = default;
};

// Lets pointers hit the graphics of the canvas on the same object. Without a raycaster, a canvas is only seen.
class GraphicRaycaster : public Listed<GraphicRaycaster> {
public:
    // The hits on the graphics that the canvas had at the last Canvas::UpdateAll, front first.
    std::vector<CanvasHit> Raycast(const base::Vector2& position) const;
    // The hits on all canvases, front first.
    static std::vector<CanvasHit> RaycastAll(const base::Vector2& position);

protected:
    void OnEnable() override;
};

// The ray through a point of the screen. Without a camera, it is the one for overlays.
base::Ray RayThrough(const base::Vector2& position, const Camera* camera);
// Where a ray hits the plane of a rectangle, in the rectangle's own space.
std::optional<base::Vector2> PointOn(const Transform& rect, const base::Ray& ray);
inline std::optional<base::Vector2> PointOn(const Transform& rect, const base::Vector2& position,
                                            const Camera* camera) {
    return PointOn(rect, RayThrough(position, camera));
}

}  // namespace engine
