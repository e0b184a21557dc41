// The context of OpenGL ES: a window, or memory for screenshots and tests.
#pragma once

#include "engine/graphics/drawing.h"

namespace engine {

class GlContext {
public:
    virtual ~GlContext() = default;
    // The window's size in pixels; none without a window.
    virtual std::optional<std::pair<int, int>> WindowSize() const { return std::nullopt; }
    virtual void Show() {}
};

// Fails with a message that says what is missing on this machine.
std::unique_ptr<GlContext> MakeOffscreenContext();

std::unique_ptr<GraphicsDevice> MakeGlDevice(std::unique_ptr<GlContext> context);

}  // namespace engine
