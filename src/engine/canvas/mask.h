// Masks clip everything below them in the tree to their rectangle or shape. Of nested shapes, only the innermost one
// counts. Pointers hit only what is inside the rectangle.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/graphic.h"

namespace engine {

class CanvasMask : public Component, public RaycastFilter {
public:
    bool AllowsHit(const base::Ray& ray) const override;
    // The image whose opaque parts are the mask; nullptr for the whole rectangle.
    virtual const SpriteImage* Shape() const { return nullptr; }
    virtual bool HidesOwnGraphic() const { return false; }

protected:
    void OnAttach() override;
    void OnEnable() override { Canvas::MarkTree(); }
    void OnDisable() override { Canvas::MarkTree(); }
};

class RectMask2D : public CanvasMask {};

// Takes the shape of the image on the same object.
class Mask : public CanvasMask {
public:
    bool showMaskGraphic = true;

    const SpriteImage* Shape() const override;
    bool HidesOwnGraphic() const override { return !showMaskGraphic; }
};

}  // namespace engine
