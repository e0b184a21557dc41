// Shows a cinema as a picture on a canvas.
#pragma once

#include "engine/canvas/graphic.h"

namespace Cinema {
class LuaCinemaUnit;
}

namespace XUI {

// Plays a cinema while it is enabled. Enabling it replaces the frame buffer that all components of this class share. A
// camera renders into the buffer that is there when its XUIAnimationTextureCapturer is enabled.
class XUIAnimationTexture final : public engine::RawImage {
public:
    static constexpr int LARGEST = 512;

    int Width = 256, Height = 256;  // in pixels of a screen that is STANDARD_HEIGHT high (dynamic_texture.h)
    std::string AnimationPath;      // name of the cinema; empty: nothing is shown
    float hiddenAlpha = 0;          // the alpha that the color gets back when the cinema has loaded

    static const std::shared_ptr<engine::RenderTexture>& FrameBuffer();

protected:
    void OnEnable() override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    void Unhide();

    std::shared_ptr<Cinema::LuaCinemaUnit> animation_;
    std::shared_ptr<engine::RenderTexture> buffer_;
};

// A component for the cinema's camera: makes it render into the frame buffer.
class XUIAnimationTextureCapturer final : public engine::Component {
protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace XUI
