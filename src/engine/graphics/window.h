// The window on a desktop, or the whole display of a phone.
#pragma once

#include "engine/graphics/gl_context.h"

namespace engine {

// As large as the screen is set to be. Fails with what is missing on this machine.
std::unique_ptr<GlContext> OpenWindow(const std::string& title);

// Takes in what happened to the window since the last call. False once it is to be closed. Nobody sees a window that is
// hidden or minimised: the client is paused then, and this waits for a moment.
bool HandleWindowEvents();

}  // namespace engine
