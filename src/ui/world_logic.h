// The module that runs the Lua script for the world's part of the interface.
#pragma once

#include "lua/support_modules.h"

inline const SupportScript WORLD_LOGIC{.module = "XUIWorldLogic",
                                       .path = "UI/Common/XUIWorldLogic.lua",
                                       .functions = {"OnInit", "OnTick", "OnLateUpdate", "OnUpdate", "OnFini"}};
using XUIWorldLogic = SupportModuleOf<WORLD_LOGIC>;
