// The window on a desktop, or the whole display of a phone.
#pragma once

#include "engine/graphics/gl_context.h"

namespace engine {

// The window is as large as Screen says. Fails with a message that says what is missing on this machine.
std::unique_ptr<GlContext> OpenWindow(const std::string& title);

// Handles the window's events since the last call. False once the window is to be closed. While it is hidden or
// minimised, the client is paused, and each call waits for a moment.
bool HandleWindowEvents();

}  // namespace engine
