// The picture that the player sees, in pixels, and the display that shows it.
#pragma once

#include "base/geometry.h"

namespace engine {

enum class ScreenOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

struct Screen {
    int width = 1280;
    int height = 720;
    float dpi = 96;  // of the display
    ScreenOrientation orientation = ScreenOrientation::LandscapeLeft;
    bool mayDim = true;                  // whether the display may switch itself off when nobody touches it
    std::optional<base::Rect> safeArea;  // what no notch or rounded corner covers; the whole screen unless it is set

    base::Rect SafeArea() const { return safeArea.value_or(base::Rect{0, 0, float(width), float(height)}); }
    // Sets the size of the picture, which is stretched if the display has another size. Fails for sizes below 1.
    void SetResolution(int newWidth, int newHeight);

    // Called by the window with its own size as that of the display. The size of the picture changes in proportion.
    void FollowDisplay(int displayWidth, int displayHeight);
    base::Vector2 FromDisplay(const base::Vector2& pixel) const { return pixel * scale_; }

    // How many pixels a press may move and still be a tap, because no finger rests quite still. Beyond that, it is a
    // drag.
    float TapSlack() const;

    static Screen& Get();

private:
    base::Vector2 display_{0, 0};  // its size; 0 until a window shows the picture
    base::Vector2 scale_{1, 1};    // pixels of the picture for one of the display
};

}  // namespace engine
