// Full-screen effects: components beside a camera that change its picture or draw over it.
#pragma once

#include "engine/graphics/camera.h"
#include "engine/graphics/material.h"

namespace ScreenEffect {

// What an effect costs, and how much of it the device may be asked for.
struct Overhead {
    enum class Level { None, Low, Medium, High };
    static Level& MaximumLevel();  // an effect notices a change when it is enabled
};

// Disables itself when the device can't run its shader, or shouldn't.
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

// Changes the picture.
class ImageEffect : public EffectBase, public engine::ImagePass {};
// Draws over it.
class OverlayEffect : public EffectBase, public engine::PostRender {
protected:
    void DrawOver();
};

// Centres are given from -1 to 1 across the picture.

// Bright places shine beyond their edges.
class Bloom final : public ImageEffect {
public:
    // Up to the threshold, brightness shines by the tangent of the low angle, above it by that of the high one.
    float Threshold = 0.6f;
    float LowAngle = 1;
    float HighAngle = 30;

    Overhead::Level OverheadLevel() const override { return Overhead::Level::High; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/Bloom"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// Takes the colours out, as far as the overlay's alpha says, and puts the overlay's in.
class ColorCorrection final : public ImageEffect {
public:
    base::Color Overlay{0, 0, 0, 0};
    base::Color Grayscale{0.3f, 0.59f, 0.11f, 0};  // how bright each colour counts

    Overhead::Level OverheadLevel() const override { return Overhead::Level::Low; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/ColorCorrection"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// Red and blue drift apart, more so away from the centre; the sharper, the closer to the edges.
class ColorTwitch final : public ImageEffect {
public:
    float CenterX = 0, CenterY = 0;
    float Range = 0.01f;
    float Sharpness = 1;

    Overhead::Level OverheadLevel() const override { return Overhead::Level::Medium; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/ColorTwitch"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// The negative, in colours or, as far as the alpha of Grayscale says, without.
class InvertColor final : public ImageEffect {
public:
    base::Color Grayscale{0.3f, 0.59f, 0.11f, 0};

    Overhead::Level OverheadLevel() const override { return Overhead::Level::Low; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/InvertColor"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// Blurs away from a point or along a direction.
class RadialBlur final : public ImageEffect {
public:
    bool Point = true;
    float CenterX = 0, CenterY = 0;
    float Range = 0.1f;

    Overhead::Level OverheadLevel() const override { return Overhead::Level::Medium; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/RadialBlur"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// A colour over everything, as thick as its alpha.
class ScreenFade final : public OverlayEffect {
public:
    base::Color FadeColor{0, 0, 0, 0};

    Overhead::Level OverheadLevel() const override { return Overhead::Level::None; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/ScreenFade"; }
    void OnPostRender() override;
};

// Sharp within the inner ring, blurred beyond the outer one.
class TiltShift final : public ImageEffect {
public:
    float CenterX = 0, CenterY = 0;
    float InnerRing = 0.2f, OuterRing = 0.7f;

    Overhead::Level OverheadLevel() const override { return Overhead::Level::High; }
    const char* ShaderName() const override { return "Hidden/ScreenEffect/TiltShift"; }
    void OnImage(engine::RenderTexture& source, engine::RenderTexture* destination) override;
};

// A colour that grows from the inner to the outer ring.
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
