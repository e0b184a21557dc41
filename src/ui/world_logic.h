// The part of the interface that belongs to the world is written in Lua.
#pragma once

#include "lua/support_modules.h"

inline const SupportScript WORLD_LOGIC{.module = "XUIWorldLogic",
                                       .path = "UI/Common/XUIWorldLogic.lua",
                                       .functions = {"OnInit", "OnTick", "OnLateUpdate", "OnUpdate", "OnFini"}};
using XUIWorldLogic = SupportModuleOf<WORLD_LOGIC>;
