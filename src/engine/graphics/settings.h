// Settings for everything that is drawn. Each engine begins with the defaults.
#pragma once

#include "base/color.h"
#include "engine/graphics/material.h"

namespace engine {

enum class FogMode { Linear = 1, Exponential = 2, ExponentialSquared = 3 };
// Ambient light: the same everywhere (Flat), or depending on how far a surface faces up or down (Gradient).
enum class AmbientMode { Gradient = 1, Flat = 3 };

struct RenderSettings {
    bool fog = false;
    FogMode fogMode = FogMode::ExponentialSquared;
    base::Color fogColor{0.5f, 0.5f, 0.5f};
    float fogDensity = 0.01f;
    float fogStartDistance = 0;
    float fogEndDistance = 300;

    AmbientMode ambientMode = AmbientMode::Gradient;
    base::Color ambientSkyColor{0.45f, 0.5f, 0.6f};  // the only one that counts for Flat
    base::Color ambientEquatorColor{0.35f, 0.36f, 0.38f};
    base::Color ambientGroundColor{0.2f, 0.19f, 0.18f};

    base::Ref<Material> skybox;  // drawn behind everything by cameras that clear with the sky

    static RenderSettings& Get();
};

// What the graphics device says about itself.
struct GraphicsInfo {
    std::string name, vendor, version;
    bool supportsInstancing = true;

    static GraphicsInfo& Get();
};

enum class ShadowQuality { None, HardOnly, All };
enum class ShadowResolution { Low, Medium, High, VeryHigh };
// CloseFit fits the shadow map to what the camera sees, which makes shadows finer. With StableFit, their edges stand
// still while the camera moves.
enum class ShadowProjection { CloseFit, StableFit };

// The quality of drawing that the device can afford.
struct QualitySettings {
    int antiAliasing = 0;                        // samples for each pixel; 0 for none
    int activeTier = 2;                          // shader quality, 0 to 2; the renderer ignores it
    int masterTextureLimit = 0;                  // how many times textures from files are halved
    int targetFrameRate = -1;                    // -1: that of the screen
    ShadowQuality shadows = ShadowQuality::All;  // all: with soft edges
    ShadowResolution shadowResolution = ShadowResolution::Medium;
    ShadowProjection shadowProjection = ShadowProjection::StableFit;
    float shadowDistance = 150;  // from the camera to where shadows end

    static QualitySettings& Get();
};

}  // namespace engine
