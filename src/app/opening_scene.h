// What stands in the scene when the client starts: the place that the player sees, and the interface in front of it.
#pragma once

#include "base/common.h"

namespace Client {

constexpr const char* INTERFACE = "scenes/interface.json";

// A scene's name is that of its file: "siege" stands for "scenes/siege.json". Throws when there is none.
std::string FindScene(const std::string& name);
// Whether the game is to start in it: it does on a world map. Others are there to be looked at.
bool OpenScene(const std::string& file);

}  // namespace Client
