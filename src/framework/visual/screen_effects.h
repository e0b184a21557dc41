// Full-screen effects: components on a camera's object that change its picture or draw over it.
#pragma once

#include "engine/graphics/camera.h"
#include "engine/graphics/material.h"

namespace ScreenEffect {

// How much an effect costs, and the most that the device can afford.
struct Overhead {
    enum class Level { None, Low, Medium, High };
    static Level& MaximumLevel();  // checked when an effect is enabled
};

// An effect disables itself if the device can't run its shader, or if its level is above the maximum.
class EffectBase : public engine::Component {
public:
    virtual Overhead::Level OverheadLevel() const = 0;
    virtual const char* ShaderName() const = 0;
    bool IsSupported() const { return bool(material_); }
    const base::Ref<engine::Material>& Material() const { return material_; }

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDestroy() override;

private:
    base::Ref<engine::Material> material_;
};

// Replaces the camera's picture by a processed one.
class ImageEffect : public EffectBase, public engine::ImagePass {};
// Draws over the camera's picture.
class OverlayEffect : public EffectBase, public engine::PostRender {
protected:
    void DrawOver();
};

// CenterX and CenterY of all effects run from -1 to 1 across the picture.

// Makes bright areas glow beyond their edges.
class Bloom final : public ImageEffect {
public:
    // The glow as a function of brightness has the slope tan(LowAngle) up to the threshold, and tan(HighAngle) above
    // it. Angles are in degrees.
    float Threshold = 0.6f;
    float LowAngle = 1;
    float HighAngle = 30;

    Overhead::Level OverheadLevel() const override { return Overhead::Level::High; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/Bloom"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// Tints the picture: fades it towards a greyscale version in the colour of Overlay, whose alpha is the strength.
class ColorCorrection final : public ImageEffect {
public:
    base::Color Overlay{0, 0, 0, 0};
    base::Color Grayscale{0.3f, 0.59f, 0.11f, 0};  // weight of each channel in the brightness

    Overhead::Level OverheadLevel() const override { return Overhead::Level::Low; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/ColorCorrection"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// Chromatic aberration: shifts red and blue apart, more so away from the centre. A higher Sharpness limits it to the
// edges.
class ColorTwitch final : public ImageEffect {
public:
    float CenterX = 0, CenterY = 0;
    float Range = 0.01f;
    float Sharpness = 1;

    Overhead::Level OverheadLevel() const override { return Overhead::Level::Medium; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/ColorTwitch"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// Inverts the picture, after blending it with its greyscale version by the alpha of Grayscale.
class InvertColor final : public ImageEffect {
public:
    base::Color Grayscale{0.3f, 0.59f, 0.11f, 0};

    Overhead::Level OverheadLevel() const override { return Overhead::Level::Low; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/InvertColor"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// Blurs radially around the centre or, unless Point is set, along the direction (CenterX, CenterY).
class RadialBlur final : public ImageEffect {
public:
    bool Point = true;
    float CenterX = 0, CenterY = 0;
    float Range = 0.1f;

    Overhead::Level OverheadLevel() const override { return Overhead::Level::Medium; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/RadialBlur"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// Covers the picture with a colour, whose alpha is the opacity.
class ScreenFade final : public OverlayEffect {
public:
    base::Color FadeColor{0, 0, 0, 0};

    Overhead::Level OverheadLevel() const override { return Overhead::Level::None; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/ScreenFade"; }
    void OnPostRender() override;
};

// Keeps the picture sharp within the inner ring, and blurs it beyond the outer one.
class TiltShift final : public ImageEffect {
public:
    float CenterX = 0, CenterY = 0;
    float InnerRing = 0.2f, OuterRing = 0.7f;

    Overhead::Level OverheadLevel() const override { return Overhead::Level::High; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/TiltShift"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// Covers the picture with a colour whose opacity grows from the inner to the outer ring.
class Vignetting final : public OverlayEffect {
public:
    base::Color Color{0, 0, 0, 0};
    float CenterX = 0, CenterY = 0;
    float InnerRing = 1, OuterRing = 2;

    Overhead::Level OverheadLevel() const override { return Overhead::Level::None; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/Vignetting"; }
    void OnPostRender() override;
};

}  // namespace ScreenEffect
