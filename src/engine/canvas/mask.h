// Show only that part of what stands below them that lies within them, and let pointers through to no other.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/graphics/sprite.h"

namespace engine {

class CanvasMask : public Component, public RaycastFilter {
public:
    bool LetsThrough(const base::Ray& ray) const override;
    // A picture whose opaque parts are the mask; without one, all of the rectangle is.
    virtual const Sprite* Shape() const { return nullptr; }
    virtual bool HidesOwnGraphic() const { return false; }

protected:
    void OnAttach() override;
    void OnEnable() override { Canvas::MarkTree(); }
    void OnDisable() override { Canvas::MarkTree(); }
};

class RectMask2D : public CanvasMask {};

// Takes the shape of the image beside it.
class Mask : public CanvasMask {
public:
    bool showMaskGraphic = true;

    const Sprite* Shape() const override;
    bool HidesOwnGraphic() const override { return !showMaskGraphic; }
};

}  // namespace engine
