// The scene in which the client starts: the place that the player sees, and the interface in front of it.
#pragma once

#include "base/common.h"

namespace Client {

constexpr const char* INTERFACE = "scenes/interface.json";

// Returns the file of a scene: "scenes/siege.json" for "siege". Throws if there is none.
std::string FindScene(const std::string& name);
// Loads a scene. Returns whether the game starts in it, which is true for a world map; other scenes are only looked at.
bool OpenScene(const std::string& file);

}  // namespace Client
