// The picture that the player sees, in pixels.
#pragma once

#include "base/geometry.h"

namespace engine {

enum class ScreenOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

struct Screen {
    int width = 1280;
    int height = 720;
    float dpi = 96;
    ScreenOrientation orientation = ScreenOrientation::LandscapeLeft;
    bool mayDim = true;                  // the device may switch it off when nobody touches it
    std::optional<base::Rect> safeArea;  // what no notch or rounded corner covers; the whole screen unless it is set

    base::Rect SafeArea() const { return safeArea.value_or(base::Rect{0, 0, float(width), float(height)}); }
    void SetResolution(int newWidth, int newHeight);  // fails for what is no size

    static Screen& Get();
};

}  // namespace engine
