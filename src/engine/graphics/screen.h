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
    bool mayDim = true;                  // the device may switch it off when nobody touches it
    std::optional<base::Rect> safeArea;  // what no notch or rounded corner covers; the whole screen unless it is set

    base::Rect SafeArea() const { return safeArea.value_or(base::Rect{0, 0, float(width), float(height)}); }
    // Another size than the display's stretches the picture. Fails for what is no size.
    void SetResolution(int newWidth, int newHeight);

    // The window says how large the display is now. The picture stays as fine in proportion as it was.
    void FollowDisplay(int displayWidth, int displayHeight);
    base::Vector2 FromDisplay(const base::Vector2& pixel) const { return pixel * scale_; }

    // How far a press may move and still be a tap, for no finger rests quite still. Beyond it, it is a drag.
    float TapSlack() const;

    static Screen& Get();

private:
    base::Vector2 display_{0, 0};  // its size; none until a window shows the picture
    base::Vector2 scale_{1, 1};    // pixels of the picture for one of the display
};

}  // namespace engine
