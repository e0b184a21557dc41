// Helpers for the scripts of the interface.
#pragma once

#include "ui/controls/image.h"

namespace XUI {

struct XUITool {
    static int GetRandomNum(int min, int max);  // max excluded; min when they are equal
    // Lengths and positions are in UTF-16 units.
    static int GetStringLength(std::string_view text);
    static std::string SubString(std::string_view text, int startIndex, int subNum);  // shorter if the text ends before
    // Grays out images, or resets them. SetGray affects all active images with a sprite on the object and below it.
    static void SetGray(engine::SceneObject* object, bool isGray, bool isOpaque = false);
    static void SetGrayForImage(const std::shared_ptr<XUIImage>& image, bool isGray, bool isOpaque = false);
};

}  // namespace XUI
