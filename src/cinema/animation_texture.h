// A cinema as a picture on a canvas.
#pragma once

#include "engine/canvas/graphic.h"

namespace Cinema {
class LuaCinemaUnit;
}

namespace XUI {

// Plays while it is enabled. One is seen at a time: the last to begin takes the buffer that the cinema's camera fills.
class XUIAnimationTexture final : public engine::RawImage {
public:
    static constexpr int LARGEST = 512;

    int Width = 256, Height = 256;  // for a screen of the standard height
    std::string AnimationPath;      // without one, nothing is seen
    float hiddenAlpha = 0;          // what it had before it was hidden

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

// On the cinema's camera that draws the picture.
class XUIAnimationTextureCapturer final : public engine::Component {
protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace XUI
