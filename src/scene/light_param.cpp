/*
 * Reads, blends and applies the values of a scene's lighting. The parts defined here share three
 * steps: GetData fills a part from the engine's settings or a tagged light, Lerp mixes two parts
 * into a new one, and Apply writes the values to the scene. LightParam runs the parts together and
 * asks TakeOver before it applies light, ambient, shadow or fog. Shadow and fog pass through
 * virtual methods, where WorldExtendLightParam first recomputes the distances from the zoom.
 */
#include "scene/light_param.h"

#include "engine/scene.h"
#include "scene/take_over.h"

using namespace base;
using engine::AmbientMode, engine::Light, engine::QualitySettings, engine::RenderSettings, engine::SceneObject;

// A light that was found once is returned without another check, even if it has been disabled
// since. A failed search isn't remembered, so each call repeats it until an active light turns up.
Light* TaggedLight::Find() {
    if (light_) return light_.Get();
    for (SceneObject* object : engine::Scene::FindAllByTag(tag_)) {
        auto* light = object->Get<Light>();
        if (!light || !light->IsActiveAndEnabled()) continue;
        light_ = light;
        return light;
    }
    return nullptr;
}

// Keeps the found lights outside the lighting parts: Lerp builds new parts for every blend, so a
// cache inside them would be lost each time.
struct SceneLights {
    TaggedLight main{DirectLightParam::LIGHT_TAG}, water{WaterLightParam::LIGHT_TAG};
    static SceneLights& Get() { return engine::Current().Service<SceneLights>(); }
};

// Unlike TaggedLight::Find, this neither keeps the light nor checks that it is active.
static Light* LightByTag(const char* tag) {
    SceneObject* object = engine::Scene::FindByTag(tag);
    return object ? object->Get<Light>() : nullptr;
}

// The comparison is strict, so a rate of exactly 0.5 still gives `from`, while
// AmbientLightParam::Lerp switches Enable at 0.5 already. The result refers to one of the
// arguments, so copy it before they go away.
template <class Value>
static const Value& Step(const Value& from, const Value& to, float rate) {
    return rate > 0.5f ? to : from;
}

bool AmbientLightParam::GetData() {
    const RenderSettings& settings = RenderSettings::Get();
    if (settings.ambientMode != AmbientMode::Gradient) return false;
    *this = {settings.ambientSkyColor, settings.ambientGroundColor, true};
    return true;
}

void AmbientLightParam::Apply() const {
    if (!Enable) return;
    RenderSettings& settings = RenderSettings::Get();
    settings.ambientMode = AmbientMode::Gradient;
    settings.ambientSkyColor = SkyColor;
    settings.ambientGroundColor = GroundColor;
}

// The colours blend even if one side is disabled. From a disabled set to an enabled one, nothing
// is applied below a rate of 0.5, and the ambient light then starts with colours that are already
// half-way.
AmbientLightParam AmbientLightParam::Lerp(const AmbientLightParam& from, const AmbientLightParam& to, float rate) {
    return {base::Lerp(from.SkyColor, to.SkyColor, rate), base::Lerp(from.GroundColor, to.GroundColor, rate),
            rate >= 0.5f ? to.Enable : from.Enable};
}

// Without such a light the fields keep their values. The list is matched to the fields by
// position, so it must follow the order of their declaration; swapping two floats would still
// compile.
bool DirectLightParam::GetData() {
    const Light* light = LightByTag(LIGHT_TAG);
    if (!light) return false;
    *this = {light->color,          light->intensity,  light->GetTransform().Rotation(),
             light->shadowStrength, light->shadowBias, light->shadowNormalBias};
    return true;
}

void DirectLightParam::Apply() const {
    Light* light = SceneLights::Get().main.Find();
    if (!light) return;
    light->color = DLColor;
    light->intensity = DLIntensity;
    light->GetTransform().SetRotation(DLRotation);
    light->shadowStrength = DLShadowStrength;
    light->shadowBias = DLShadowBias;
    light->shadowNormalBias = DLShadowNormalBias;
}

DirectLightParam DirectLightParam::Lerp(const DirectLightParam& from, const DirectLightParam& to, float rate) {
    return {base::Lerp(from.DLColor, to.DLColor, rate),
            base::Lerp(from.DLIntensity, to.DLIntensity, rate),
            Slerp(from.DLRotation, to.DLRotation, rate),
            base::Lerp(from.DLShadowStrength, to.DLShadowStrength, rate),
            base::Lerp(from.DLShadowBias, to.DLShadowBias, rate),
            base::Lerp(from.DLShadowNormalBias, to.DLShadowNormalBias, rate)};
}

bool ShadowParam::GetData() {
    const QualitySettings& settings = QualitySettings::Get();
    *this = {settings.shadowDistance, settings.shadowProjection};
    return true;
}

void ShadowParam::Apply() const {
    QualitySettings& settings = QualitySettings::Get();
    settings.shadowDistance = ShadowDistance;
    settings.shadowProjection = ShadowProjection;
}

ShadowParam ShadowParam::Lerp(const ShadowParam& from, const ShadowParam& to, float rate) {
    return {base::Lerp(from.ShadowDistance, to.ShadowDistance, rate),
            Step(from.ShadowProjection, to.ShadowProjection, rate)};
}

bool FogParam::GetData() {
    const RenderSettings& settings = RenderSettings::Get();
    *this = {
        settings.fog,       settings.fogColor, settings.fogMode, settings.fogStartDistance, settings.fogEndDistance,
        settings.fogDensity};
    return true;
}

void FogParam::Apply() const {
    RenderSettings& settings = RenderSettings::Get();
    settings.fog = FogEnable;
    settings.fogMode = FogMode;
    settings.fogColor = FogColor;
    settings.fogStartDistance = FogStartDistance;
    settings.fogEndDistance = FogEndDistance;
    settings.fogDensity = FogDensity;
}

FogParam FogParam::Lerp(const FogParam& from, const FogParam& to, float rate) {
    return {Step(from.FogEnable, to.FogEnable, rate),
            base::Lerp(from.FogColor, to.FogColor, rate),
            Step(from.FogMode, to.FogMode, rate),
            base::Lerp(from.FogStartDistance, to.FogStartDistance, rate),
            base::Lerp(from.FogEndDistance, to.FogEndDistance, rate),
            base::Lerp(from.FogDensity, to.FogDensity, rate)};
}

bool WaterLightParam::GetData() {
    const Light* light = LightByTag(LIGHT_TAG);
    if (!light) return false;
    *this = {light->color, light->intensity, light->GetTransform().Rotation()};
    return true;
}

void WaterLightParam::Apply() const {
    Light* light = SceneLights::Get().water.Find();
    if (!light) return;
    light->color = DLColor;
    light->intensity = DLIntensity;
    light->GetTransform().SetRotation(DLRotation);
}

WaterLightParam WaterLightParam::Lerp(const WaterLightParam& from, const WaterLightParam& to, float rate) {
    return {base::Lerp(from.DLColor, to.DLColor, rate), base::Lerp(from.DLIntensity, to.DLIntensity, rate),
            Slerp(from.DLRotation, to.DLRotation, rate)};
}

// `from` and `to` aren't const, because Shadow() and Fog() may rewrite their fields and
// ScreenEffectParam::Lerp resolves scripts in place. The zoom curves are evaluated here, at each
// blend, and a plain LightParam as `result` receives only the distances they yield.
void LightParam::Lerp(LightParam& result, LightParam& from, LightParam* to, float rate) {
    if (!to) return Copy(result, from);
    result.ambientLight = AmbientLightParam::Lerp(from.ambientLight, to->ambientLight, rate);
    result.directLight = DirectLightParam::Lerp(from.directLight, to->directLight, rate);
    result.shadow = ShadowParam::Lerp(from.Shadow(), to->Shadow(), rate);
    result.fog = FogParam::Lerp(from.Fog(), to->Fog(), rate);
    result.sceneEffect = ScreenEffectParam::Lerp(from.sceneEffect, to->sceneEffect, rate);
    result.waterLight = WaterLightParam::Lerp(from.waterLight, to->waterLight, rate);
}

void LightParam::Copy(LightParam& result, LightParam& from) {
    result.ambientLight = from.ambientLight;
    result.directLight = from.directLight;
    result.shadow = from.Shadow();
    result.fog = from.Fog();
    result.sceneEffect = from.sceneEffect;
    result.waterLight = from.waterLight;
}

void LightParam::Apply() {
    ApplyLight();
    sceneEffect.Apply();
}

void LightParam::ApplyLight() {
    const TakeOver& taken = TakeOver::Get();
    if (!taken.Has(ClientPart::Ambient)) ambientLight.Apply();
    if (!taken.Has(ClientPart::Light)) {
        directLight.Apply();
        waterLight.Apply();
    }
    // Calls Shadow() instead of reading the field, so that a set applied directly, without a
    // blend, also follows the zoom.
    if (!taken.Has(ClientPart::Shadow)) Shadow().Apply();
    if (!taken.Has(ClientPart::Fog)) Fog().Apply();
}

std::function<std::optional<float>()> WorldExtendLightParam::CameraValue;

// Calling an empty std::function throws, hence the check. An unset function and an absent camera
// both end up as nullopt.
static std::optional<float> Zoom() {
    return WorldExtendLightParam::CameraValue ? WorldExtendLightParam::CameraValue() : std::nullopt;
}

// Writes the distance into the field itself. Without a zoom value, the last computed distance
// therefore stays, or the authored one if none has been computed yet.
const ShadowParam& WorldExtendLightParam::Shadow() {
    if (auto zoom = Zoom()) shadow.ShadowDistance = shadowDistanceCurve.Evaluate(*zoom);
    return shadow;
}

// Both distances come from one zoom value, so they belong together.
const FogParam& WorldExtendLightParam::Fog() {
    if (auto zoom = Zoom()) {
        fog.FogStartDistance = fogStartDistanceCurve.Evaluate(*zoom);
        fog.FogEndDistance = fogEndDistanceCurve.Evaluate(*zoom);
    }
    return fog;
}

DESCRIBE(AmbientLightParam, "AmbientLightParam") {
    MEMBERS(SkyColor, GroundColor, Enable);
}
DESCRIBE(DirectLightParam, "DirectLightParam") {
    MEMBERS(DLColor, DLIntensity, DLRotation, DLShadowStrength, DLShadowBias, DLShadowNormalBias);
}
DESCRIBE(ShadowParam, "ShadowParam") {
    MEMBERS(ShadowDistance, ShadowProjection);
}
DESCRIBE(FogParam, "FogParam") {
    MEMBERS(FogEnable, FogColor, FogMode, FogStartDistance, FogEndDistance, FogDensity);
}
DESCRIBE(WaterLightParam, "WaterLightParam") {
    MEMBERS(DLColor, DLIntensity, DLRotation);
}
DESCRIBE(LightParam, "LightParam") {
    type.base<engine::Asset>();
    MEMBERS(ambientLight, directLight, shadow, fog, sceneEffect, waterLight);
}
// Lists only the curves; the inherited parts are in LightParam's description.
DESCRIBE(WorldExtendLightParam, "WorldExtendLightParam") {
    type.base<LightParam>();
    MEMBERS(shadowDistanceCurve, fogStartDistanceCurve, fogEndDistanceCurve);
}
DESCRIBE(LightParamBehaviour, "LightParamBehaviour") {
    type.base<engine::Component>();
    MEMBERS(param);
}
