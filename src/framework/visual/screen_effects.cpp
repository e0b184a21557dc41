/*
 * Applies shaders to the rendered image. EffectBase makes one material per effect and, on
 * enabling, switches the effect off if it isn't supported or its overhead exceeds the maximum
 * level; the drawing methods then use that material without testing it. Image effects write their
 * settings to it for each image and copy source to destination, Bloom and TiltShift by way of
 * smaller temporary pictures. Overlays write theirs and then draw a quad over what is already
 * there.
 */
#include "framework/visual/screen_effects.h"

#include "engine/graphics/drawing.h"

namespace ScreenEffect {

using namespace base;
using engine::PropertyId;
using engine::RenderTexture;
namespace Graphics = engine::Graphics;

namespace {

const PropertyId PARAM = "_Param";
const PropertyId SUB_TEXTURE = "_SubTex";
const PropertyId GRAYSCALE = "_Grayscale";

using Picture = std::shared_ptr<RenderTexture>;

// Sizes are rounded but stay at 1 or above, as a texture needs at least one pixel: at a scale of
// 0.25, a side of 683 gives 171 and a side of 1 gives 1.
Picture MakePicture(const engine::Texture& like, float scale) {
    auto scaled = [scale](int size) { return std::max(1, int(std::lround(float(size) * scale))); };
    return RenderTexture::Temporary(scaled(like.Width()), scaled(like.Height()));
}

// Maps -1..1 to 0..1, so 0, the middle, becomes 0.5.
Vector2 FromZeroToOne(float x, float y) {
    return (Vector2(x, y) + 1.0f) * 0.5f;
}

}  // namespace

DESCRIBE(Overhead::Level, "ScreenEffect.Overhead.Level") {
    VALUES(None, Low, Medium, High);
}
DESCRIBE(Overhead, "ScreenEffect.Overhead") {
    type.staticProperty("MaximumLevel", &Overhead::MaximumLevel,
                        [](Overhead::Level level) { Overhead::MaximumLevel() = level; });
}

Overhead::Level& Overhead::MaximumLevel() {
    struct Most {
        Level level = Level::High;
    };
    // Handing out a reference lets the property's setter assign through the same method. The level
    // is kept by the current engine and starts at High.
    return engine::Current().Service<Most>().level;
}

// What all effects share

DESCRIBE(EffectBase, "ScreenEffect.EffectBase") {
    type.base<engine::Component>();
    PROPERTIES(IsSupported, Material);
}

void EffectBase::OnCreate() {
    engine::Shader* shader = engine::Shader::Find(ShaderName());
    if (shader && shader->IsSupported()) material_ = &engine::Asset::Make<engine::Material>(*shader);
}

void EffectBase::OnEnable() {
    // Tested only here: lowering the maximum level later leaves a running effect on until it is
    // next enabled.
    if (!IsSupported() || OverheadLevel() > Overhead::MaximumLevel()) SetEnabled(false);
}

void EffectBase::OnDestroy() {
    if (material_) material_->Destroy();
}

void OverlayEffect::DrawOver() {
    Graphics::DrawNow(Graphics::ScreenQuad(), Matrix4(1), *Material());
}

// Bloom

DESCRIBE(Bloom, "ScreenEffect.Bloom") {
    type.base<EffectBase>();
    MEMBERS(Threshold, LowAngle, HighAngle, OnImage);
}

void Bloom::OnImage(RenderTexture& source, RenderTexture* destination) {
    enum Pass { EXTRACT, SHRINK, BLUR_ACROSS, BLUR_ALONG, JOIN };
    engine::Material& material = *Material();
    const float low = std::tan(glm::radians(LowAngle));
    const float high = std::tan(glm::radians(HighAngle));
    // The last value lets two lines meet at Threshold: low * x and high * x + w both give
    // Threshold * low there. With Threshold 0.5 and angles of 0 and 45 degrees, w is -0.5, so the
    // steeper line rises from 0 at 0.5 to 0.5 at 1.
    material.SetVector(PARAM, {Threshold, low, high, Threshold * low - Threshold * high});

    // Each size has a partner, because a pass can't read the picture that it writes. A source of
    // 1920 x 1080 gives 960 x 540, 240 x 135 and 60 x 34.
    const Picture half = MakePicture(source, 0.5f), halfBlurred = MakePicture(source, 0.5f);
    const Picture eighth = MakePicture(*half, 0.25f), eighthBlurred = MakePicture(*half, 0.25f);
    const Picture least = MakePicture(*eighth, 0.25f), leastBlurred = MakePicture(*eighth, 0.25f);
    Graphics::Copy(source, half.get(), &material, EXTRACT);
    Graphics::Copy(*half, eighth.get(), &material, SHRINK);
    Graphics::Copy(*eighth, least.get(), &material, SHRINK);

    // From the smallest picture up, each is blurred and added to the next larger one.
    auto blurAndJoin = [&](const Picture& picture, const Picture& other, const engine::Texture& larger,
                           RenderTexture* joined) {
        Graphics::Copy(*picture, other.get(), &material, BLUR_ACROSS);
        Graphics::Discard(*picture);
        Graphics::Copy(*other, picture.get(), &material, BLUR_ALONG);
        material.SetTexture(SUB_TEXTURE, picture.get());
        Graphics::Copy(larger, joined, &material, JOIN);
    };
    blurAndJoin(least, leastBlurred, *eighth, eighthBlurred.get());
    // eighth was last needed by the join above and now serves as the partner of eighthBlurred,
    // which holds the joined picture. half follows in the same way, so the order of these steps
    // can't change.
    Graphics::Discard(*eighth);
    blurAndJoin(eighthBlurred, eighth, *half, halfBlurred.get());
    Graphics::Discard(*half);
    blurAndJoin(halfBlurred, half, source, destination);
}

// Colours

DESCRIBE(ColorCorrection, "ScreenEffect.ColorCorrection") {
    type.base<EffectBase>();
    MEMBERS(Overlay, Grayscale);
}

void ColorCorrection::OnImage(RenderTexture& source, RenderTexture* destination) {
    Material()->SetColor("_Overlay", Overlay);
    Material()->SetColor(GRAYSCALE, Grayscale);
    Graphics::Copy(source, destination, Material().Get());
}

DESCRIBE(ColorTwitch, "ScreenEffect.ColorTwitch") {
    type.base<EffectBase>();
    MEMBERS(CenterX, CenterY, Range, Sharpness);
}

void ColorTwitch::OnImage(RenderTexture& source, RenderTexture* destination) {
    // The centre is mapped to 0..1 here, unlike in TiltShift and Vignetting, which pass it on as
    // it is.
    Material()->SetVector(PARAM, Vector4(FromZeroToOne(CenterX, CenterY), Range, Sharpness));
    Graphics::Copy(source, destination, Material().Get());
}

DESCRIBE(InvertColor, "ScreenEffect.InvertColor") {
    type.base<EffectBase>();
    MEMBERS(Grayscale, OnImage);
}

void InvertColor::OnImage(RenderTexture& source, RenderTexture* destination) {
    Material()->SetColor(GRAYSCALE, Grayscale);
    Graphics::Copy(source, destination, Material().Get());
}

// Blurs

DESCRIBE(RadialBlur, "ScreenEffect.RadialBlur") {
    type.base<EffectBase>();
    MEMBERS(Point, Range, CenterX, CenterY, OnImage);
}

void RadialBlur::OnImage(RenderTexture& source, RenderTexture* destination) {
    Vector2 centerOrDirection = FromZeroToOne(CenterX, CenterY);
    if (!Point) {
        const Vector2 direction(-CenterX, -CenterY);
        // Normalising a zero vector would divide by zero. Otherwise only the direction towards the
        // middle counts: a centre of (0.3, 0.4) gives (-0.6, -0.8).
        const bool leadsSomewhere = glm::length(direction) > 0.001f;
        centerOrDirection = leadsSomewhere ? glm::normalize(direction) : Vector2(1, 0);
        if (!leadsSomewhere) Range = 0;  // no blur until Range is set again
    }
    Material()->SetVector(PARAM, Vector4(centerOrDirection, Range, Point ? 1 : 0));
    Graphics::Copy(source, destination, Material().Get());
}

DESCRIBE(TiltShift, "ScreenEffect.TiltShift") {
    type.base<EffectBase>();
    MEMBERS(CenterX, CenterY, InnerRing, OuterRing, OnImage);
}

void TiltShift::OnImage(RenderTexture& source, RenderTexture* destination) {
    enum Pass { SHRINK, BLUR_ACROSS, BLUR_ALONG, JOIN };
    engine::Material& material = *Material();
    const Picture blurred = MakePicture(source, 0.25f), other = MakePicture(source, 0.25f);
    Graphics::Copy(source, blurred.get(), &material, SHRINK);
    Graphics::Copy(*blurred, other.get(), &material, BLUR_ACROSS);
    Graphics::Discard(*blurred);
    Graphics::Copy(*other, blurred.get(), &material, BLUR_ALONG);
    material.SetTexture(SUB_TEXTURE, blurred.get());
    // The shader gets the distance between the rings in place of the outer one: 0.3 and 0.8 are
    // passed as 0.3 and 0.5.
    material.SetVector(PARAM, {CenterX, CenterY, InnerRing, OuterRing - InnerRing});
    Graphics::Copy(source, destination, &material, JOIN);
}

// Overlays

DESCRIBE(ScreenFade, "ScreenEffect.ScreenFade") {
    type.base<EffectBase>();
    MEMBERS(FadeColor);
}

void ScreenFade::OnPostRender() {
    Material()->SetColor("_FadeColor", FadeColor);
    DrawOver();
}

DESCRIBE(Vignetting, "ScreenEffect.Vignetting") {
    type.base<EffectBase>();
    MEMBERS(Color, CenterX, CenterY, InnerRing, OuterRing, OnPostRender);
}

void Vignetting::OnPostRender() {
    Material()->SetColor("_Color", Color);
    // As in TiltShift, the last value is the distance between the rings, not OuterRing itself.
    Material()->SetVector(PARAM, {CenterX, CenterY, InnerRing, OuterRing - InnerRing});
    DrawOver();
}

}  // namespace ScreenEffect
