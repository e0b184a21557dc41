/*
 * Hands out the current engine's settings and describes them to scripts. The Get() functions fetch
 * a service of the current engine, so nothing here is shared between engines. Screen also keeps
 * the ratio of picture to display: SetResolution() derives it, and FollowDisplay() applies it to a
 * new display size and then calls SetResolution() again.
 */
#include "engine/graphics/settings.h"

#include "base/describe.h"
#include "engine/engine.h"
#include "engine/graphics/screen.h"

namespace engine {

using base::TypeBuilder, base::Vector2;

RenderSettings& RenderSettings::Get() {
    return Current().Service<RenderSettings>();
}

QualitySettings& QualitySettings::Get() {
    return Current().Service<QualitySettings>();
}

GraphicsInfo& GraphicsInfo::Get() {
    return Current().Service<GraphicsInfo>();
}

Screen& Screen::Get() {
    return Current().Service<Screen>();
}

void Screen::SetResolution(int newWidth, int newHeight) {
    if (newWidth <= 0 || newHeight <= 0)
        throw std::invalid_argument("A screen can't be " + std::to_string(newWidth) + " x " +
                                    std::to_string(newHeight));
    width = newWidth;
    height = newHeight;
    // A picture of 1280 x 720 on a display of 2560 x 1440 gives a scale of 0.5. Until a display is
    // known the scale stays 1, so the first display gives the picture its own size.
    if (display_.x > 0) scale_ = Vector2(width, height) / display_;
}

void Screen::FollowDisplay(int displayWidth, int displayHeight) {
    // A window without an area changes nothing, and the same size again keeps the safe area.
    if (displayWidth <= 0 || displayHeight <= 0 || display_ == Vector2(displayWidth, displayHeight)) return;
    display_ = {displayWidth, displayHeight};
    // The old area was measured for the old size.
    safeArea.reset();
    // At a scale of 0.5, a side of 1081 becomes 541. At least 1 pixel remains, because
    // SetResolution() throws for less.
    auto scaled = [](int side, float scale) { return std::max(int(std::lround(float(side) * scale)), 1); };
    SetResolution(scaled(displayWidth, scale_.x), scaled(displayHeight, scale_.y));
}

float Screen::TapSlack() const {
    constexpr float INCHES = 0.06f, COMMON_DPI = 96;
    // With 96 dpi and a scale of 0.5, this is 0.06 * 96 * 0.5 = 2.88 pixels of the picture.
    return INCHES * (dpi > 0 ? dpi : COMMON_DPI) * scale_.x;
}

DESCRIBE(FogMode, "FogMode") {
    VALUES(Linear, Exponential, ExponentialSquared);
}
DESCRIBE(AmbientMode, "AmbientMode") {
    VALUES(Gradient, Flat);
}
DESCRIBE(ShadowQuality, "ShadowQuality") {
    VALUES(None, HardOnly, All);
}
DESCRIBE(ShadowResolution, "ShadowResolution") {
    VALUES(Low, Medium, High, VeryHigh);
}
DESCRIBE(ShadowProjection, "ShadowProjection") {
    VALUES(CloseFit, StableFit);
}
DESCRIBE(ScreenOrientation, "ScreenOrientation") {
    VALUES(Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight);
}

// Describes a member of a settings class as a static property, because the class has only one instance.
template <class Settings, class Value>
static void DescribeMember(TypeBuilder<Settings>& type, const char* name, Value Settings::*member) {
    // Both functions call Get() when they are used, not now, so they reach the engine that is
    // current at that time.
    type.staticProperty(
        name, [member]() -> Value& { return Settings::Get().*member; },
        [member](Value value) { Settings::Get().*member = std::move(value); });
}

DESCRIBE(RenderSettings, "RenderSettings") {
    MEMBERS(fog, fogMode, fogColor, fogDensity, fogStartDistance, fogEndDistance, ambientMode, ambientSkyColor,
            ambientEquatorColor, ambientGroundColor, skybox);
}

DESCRIBE(QualitySettings, "QualitySettings") {
    MEMBERS(antiAliasing, activeTier, masterTextureLimit, targetFrameRate, shadows, shadowResolution, shadowProjection,
            shadowDistance);
}

DESCRIBE(GraphicsInfo, "GraphicsInfo") {
    MEMBERS(name, vendor, version, supportsInstancing);
}

DESCRIBE(Screen, "Screen") {
    // Width and height can't be set one by one: SetResolution() checks them together and keeps the
    // scale in step.
    type.staticProperty("width", [] { return Screen::Get().width; });
    type.staticProperty("height", [] { return Screen::Get().height; });
    type.staticProperty("safeArea", [] { return Screen::Get().SafeArea(); });
    MEMBERS(dpi, orientation);
    type.function("SetResolution", [](int width, int height) { Screen::Get().SetResolution(width, height); });
}

}  // namespace engine
