/*
 * Turns a screen position into a ray and collects the graphics that it reaches. Raycast handles
 * the canvas on its own object, and RaycastAll joins the results of all listed raycasters and
 * sorts them by camera. PointOn does the geometry, for graphics here and for masks that act as
 * filters.
 */
#include "engine/canvas/raycaster.h"

#include "engine/canvas/event_system.h"
#include "engine/canvas/graphic.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(GraphicRaycaster, "GraphicRaycaster") {
    type.base<Component>();
}

void GraphicRaycaster::OnEnable() {
    EventSystem::Get();
    Listed::OnEnable();
}

// Overlays have pixels as their units, so the position is used as it is.
Ray RayThrough(const Vector2& position, const Camera* camera) {
    if (camera) return camera->ScreenRay({position, 0});
    return {{position, -Canvas::OVERLAY_DEPTH}, FORWARD};
}

std::optional<Vector2> PointOn(const Transform& rect, const Ray& ray) {
    // Solves origin = position + a * x axis + b * y axis - t * direction for a, b and t. There is no solution when an
    // axis is scaled to nothing, or the plane is seen from its edge.
    const Matrix4& toWorld = rect.LocalToWorld();
    // The ray's direction takes the place of the z axis, so a rectangle with a z scale of zero can
    // still be hit.
    const auto way = Inverse({toWorld[0], toWorld[1], Vector4(-ray.direction, 0), Vector4(0, 0, 0, 1)});
    if (!way) return std::nullopt;
    // With the rectangle at z = 10 and a scale of 2, a ray from (6, 0, 0) along z gives (3, 0,
    // 10): the local point (3, 0), at distance 10.
    const Vector3 steps = TransformDirection(*way, ray.origin - rect.Position());
    // Refuses planes behind the ray's origin and, because the test is negated, NaN as well.
    if (!(steps.z >= 0)) return std::nullopt;
    return Vector2(steps);
}

static bool IsReached(const Graphic& graphic, const Ray& ray) {
    if (!graphic.raycastTarget || !graphic.IsActiveAndEnabled()) return false;
    const auto point = PointOn(graphic.GetTransform(), ray);
    if (!point || !graphic.GetRectTransform().GetRect().Contains(*point)) return false;
    // Filters count from the graphic's own object up to the root, and a single refusal is enough.
    for (const Transform* at = &graphic.GetTransform(); at; at = at->Parent())
        for (auto* filter : at->GetObject().GetAll<RaycastFilter>())
            if (dynamic_cast<Component&>(*filter).IsActiveAndEnabled() && !filter->AllowsHit(ray)) return false;
    return true;
}

std::vector<CanvasHit> GraphicRaycaster::Raycast(const Vector2& position) const {
    std::vector<CanvasHit> hits;
    const auto* canvas = GetObject().Get<Canvas>();
    if (!canvas || !canvas->IsActiveAndEnabled()) return hits;
    Camera* camera = canvas->EventCamera();
    // Without this, RayThrough would treat the canvas as an overlay.
    if (canvas->place == CanvasPlace::World && !camera) return hits;
    if (camera && !camera->IsActiveAndEnabled()) return hits;
    const Ray ray = RayThrough(position, camera);
    for (Graphic* graphic : canvas->Graphics()) {
        // The shift comes before the &, so layer 5 tests bit 5 of the mask.
        const bool isSeen = !camera || camera->cullingMask >> graphic->GetObject().Layer() & 1;
        if (isSeen && IsReached(*graphic, ray)) hits.push_back({&graphic->GetObject(), camera});
    }
    std::reverse(hits.begin(), hits.end());
    return hits;
}

std::vector<CanvasHit> GraphicRaycaster::RaycastAll(const Vector2& position) {
    const auto& all = All();
    std::vector<CanvasHit> hits;
    const std::vector<Canvas*> canvases = Canvas::InOrder();
    // Goes from the front canvas to the back. The stable sort below keeps that order among
    // overlays and among cameras of equal depth.
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
        for (const GraphicRaycaster* raycaster : all)
            if (&raycaster->GetObject() == &(*canvas)->GetObject())
                for (CanvasHit& hit : raycaster->Raycast(position)) hits.push_back(std::move(hit));
    // Overlays cover the pictures of all cameras, and a camera of higher depth covers those of lower depth.
    std::stable_sort(hits.begin(), hits.end(), [](const CanvasHit& a, const CanvasHit& b) {
        if (!a.camera || !b.camera) return !a.camera && b.camera;
        return a.camera->depth > b.camera->depth;
    });
    return hits;
}

}  // namespace engine
