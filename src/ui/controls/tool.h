// Helpers for the scripts of the interface.
#pragma once

#include "engine/scene_object.h"

namespace XUI {

struct XUITool {
    static int GetRandomNum(int min, int max);  // max excluded; min when they are equal
    // Lengths and positions in 16-bit units.
    static int GetStringLength(std::string_view text);
    static std::string SubString(std::string_view text, int startIndex, int subNum);  // as many as there are
};

}  // namespace XUI
