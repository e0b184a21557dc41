// Passes the window's input events on to Input.
#pragma once

#include <SDL_events.h>

namespace engine {

void PassOnInput(const SDL_Event& event);
void ShowCursorAsWanted();

}  // namespace engine
