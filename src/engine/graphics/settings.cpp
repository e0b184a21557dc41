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
    if (display_.x > 0) scale_ = Vector2(width, height) / display_;
}

void Screen::FollowDisplay(int displayWidth, int displayHeight) {
    if (displayWidth <= 0 || displayHeight <= 0 || display_ == Vector2(displayWidth, displayHeight)) return;
    display_ = {displayWidth, displayHeight};
    safeArea.reset();
    auto scaled = [](int side, float scale) { return std::max(int(std::lround(float(side) * scale)), 1); };
    SetResolution(scaled(displayWidth, scale_.x), scaled(displayHeight, scale_.y));
}

float Screen::TapSlack() const {
    constexpr float INCHES = 0.06f, COMMON_DPI = 96;
    return INCHES * (dpi > 0 ? dpi : COMMON_DPI) * scale_.x;
}

DESCRIBE(FogMode, "FogMode") {
    type.value("Linear", FogMode::Linear).value("Exponential", FogMode::Exponential);
    type.value("ExponentialSquared", FogMode::ExponentialSquared);
}
DESCRIBE(AmbientMode, "AmbientMode") {
    type.value("Gradient", AmbientMode::Gradient).value("Flat", AmbientMode::Flat);
}
DESCRIBE(ShadowQuality, "ShadowQuality") {
    type.value("None", ShadowQuality::None).value("HardOnly", ShadowQuality::HardOnly);
    type.value("All", ShadowQuality::All);
}
DESCRIBE(ShadowResolution, "ShadowResolution") {
    type.value("Low", ShadowResolution::Low).value("Medium", ShadowResolution::Medium);
    type.value("High", ShadowResolution::High).value("VeryHigh", ShadowResolution::VeryHigh);
}
DESCRIBE(ShadowProjection, "ShadowProjection") {
    type.value("CloseFit", ShadowProjection::CloseFit).value("StableFit", ShadowProjection::StableFit);
}
DESCRIBE(ScreenOrientation, "ScreenOrientation") {
    type.value("Unknown", ScreenOrientation::Unknown).value("Portrait", ScreenOrientation::Portrait);
    type.value("PortraitUpsideDown", ScreenOrientation::PortraitUpsideDown);
    type.value("LandscapeLeft", ScreenOrientation::LandscapeLeft);
    type.value("LandscapeRight", ScreenOrientation::LandscapeRight);
}

// A member of the one object that there is, as a static property of its class.
template <class Settings, class Value>
static void Add(TypeBuilder<Settings>& type, const char* name, Value Settings::*member) {
    type.staticProperty(
        name, [member]() -> Value& { return Settings::Get().*member; },
        [member](Value value) { Settings::Get().*member = std::move(value); });
}

DESCRIBE(RenderSettings, "RenderSettings") {
    Add(type, "fog", &RenderSettings::fog);
    Add(type, "fogMode", &RenderSettings::fogMode);
    Add(type, "fogColor", &RenderSettings::fogColor);
    Add(type, "fogDensity", &RenderSettings::fogDensity);
    Add(type, "fogStartDistance", &RenderSettings::fogStartDistance);
    Add(type, "fogEndDistance", &RenderSettings::fogEndDistance);
    Add(type, "ambientMode", &RenderSettings::ambientMode);
    Add(type, "ambientSkyColor", &RenderSettings::ambientSkyColor);
    Add(type, "ambientEquatorColor", &RenderSettings::ambientEquatorColor);
    Add(type, "ambientGroundColor", &RenderSettings::ambientGroundColor);
    Add(type, "skybox", &RenderSettings::skybox);
}

DESCRIBE(QualitySettings, "QualitySettings") {
    Add(type, "antiAliasing", &QualitySettings::antiAliasing);
    Add(type, "activeTier", &QualitySettings::activeTier);
    Add(type, "masterTextureLimit", &QualitySettings::masterTextureLimit);
    Add(type, "targetFrameRate", &QualitySettings::targetFrameRate);
    Add(type, "shadows", &QualitySettings::shadows);
    Add(type, "shadowResolution", &QualitySettings::shadowResolution);
    Add(type, "shadowProjection", &QualitySettings::shadowProjection);
    Add(type, "shadowDistance", &QualitySettings::shadowDistance);
}

DESCRIBE(GraphicsInfo, "GraphicsInfo") {
    Add(type, "name", &GraphicsInfo::name);
    Add(type, "vendor", &GraphicsInfo::vendor);
    Add(type, "version", &GraphicsInfo::version);
    Add(type, "supportsInstancing", &GraphicsInfo::supportsInstancing);
}

DESCRIBE(Screen, "Screen") {
    type.staticProperty("width", [] { return Screen::Get().width; });
    type.staticProperty("height", [] { return Screen::Get().height; });
    type.staticProperty("safeArea", [] { return Screen::Get().SafeArea(); });
    Add(type, "dpi", &Screen::dpi);
    Add(type, "orientation", &Screen::orientation);
    type.function("SetResolution", [](int width, int height) { Screen::Get().SetResolution(width, height); });
}

}  // namespace engine
