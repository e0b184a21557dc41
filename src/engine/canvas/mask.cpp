/*
 * Keeps pointers from hitting what lies outside a mask's rectangle, and picks the image that gives
 * a Mask its shape.
 */
#include "engine/canvas/mask.h"

#include "engine/canvas/graphic.h"
#include "engine/canvas/raycaster.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(CanvasMask, "CanvasMask") {
    type.base<Component>();
}
DESCRIBE(RectMask2D, "RectMask2D") {
    type.base<CanvasMask>();
}
DESCRIBE(Mask, "Mask") {
    type.base<CanvasMask>();
    MEMBERS(showMaskGraphic);
}

void CanvasMask::OnAttach() {
    GetObject().GetOrAdd<RectTransform>();
}

// A ray that misses the plane hits nothing. Without a RectTransform there is no limit.
bool CanvasMask::AllowsHit(const Ray& ray) const {
    const auto* rect = dynamic_cast<const RectTransform*>(&GetTransform());
    const auto point = PointOn(GetTransform(), ray);
    return !rect || (point && rect->GetRect().Contains(*point));
}

// A disabled or spriteless image gives nullptr, which means the whole rectangle.
const SpriteImage* Mask::Shape() const {
    const auto* image = GetObject().Get<SpriteImage>();
    return image && image->IsActiveAndEnabled() && image->SeenSprite() ? image : nullptr;
}

}  // namespace engine
