// How a scene is lit. Sets of values are authored as assets, blended, and applied to the scene.
#pragma once

#include "base/curve.h"
#include "engine/graphics/light.h"
#include "engine/graphics/settings.h"
#include "scene/screen_effect_param.h"

// The scene's light of a tag: the first that shines, until it is destroyed.
class TaggedLight {
public:
    explicit TaggedLight(std::string tag) : tag_(std::move(tag)) {}
    engine::Light* Find();  // or nullptr
    const std::string& Tag() const { return tag_; }

private:
    std::string tag_;
    base::Ref<engine::Light> light_;
};

// The groups of a set. GetData takes the values that the scene has now, and says whether it has any. Lerp blends from
// `from` (rate 0) to `to` (rate 1); what can't be blended changes half-way.

struct AmbientLightParam {
    base::Color SkyColor, GroundColor;
    bool Enable = false;  // otherwise the scene's own stays

    bool GetData();
    void Apply() const;
    static AmbientLightParam Lerp(const AmbientLightParam& from, const AmbientLightParam& to, float rate);
};

struct DirectLightParam {
    static constexpr const char* LIGHT_TAG = "MainDirectionalLight";

    base::Color DLColor;
    float DLIntensity = 0;
    base::Quaternion DLRotation{1, 0, 0, 0};  // in the world
    float DLShadowStrength = 0;
    float DLShadowBias = 0;
    float DLShadowNormalBias = 0;

    bool GetData();
    void Apply() const;
    static DirectLightParam Lerp(const DirectLightParam& from, const DirectLightParam& to, float rate);
};

struct ShadowParam {
    float ShadowDistance = 0;
    engine::ShadowProjection ShadowProjection = engine::ShadowProjection::CloseFit;

    bool GetData();
    void Apply() const;
    static ShadowParam Lerp(const ShadowParam& from, const ShadowParam& to, float rate);
};

struct FogParam {
    bool FogEnable = false;
    base::Color FogColor;
    engine::FogMode FogMode = engine::FogMode::Linear;
    float FogStartDistance = 0;
    float FogEndDistance = 0;
    float FogDensity = 0;

    bool GetData();
    void Apply() const;
    static FogParam Lerp(const FogParam& from, const FogParam& to, float rate);
};

struct WaterLightParam {
    static constexpr const char* LIGHT_TAG = "WaterLight";

    base::Color DLColor;
    float DLIntensity = 0;
    base::Quaternion DLRotation{1, 0, 0, 0};

    bool GetData();
    void Apply() const;
    static WaterLightParam Lerp(const WaterLightParam& from, const WaterLightParam& to, float rate);
};

class LightParam : public engine::Asset {
public:
    AmbientLightParam ambientLight;
    DirectLightParam directLight;
    ShadowParam shadow;
    FogParam fog;
    ScreenEffectParam sceneEffect;
    WaterLightParam waterLight;

    // What counts of the shadow and the fog.
    virtual const ShadowParam& Shadow() { return shadow; }
    virtual const FogParam& Fog() { return fog; }

    // Without a target, `result` becomes a copy of `from`.
    static void Lerp(LightParam& result, LightParam& from, LightParam* to, float rate);
    static void Copy(LightParam& result, LightParam& from);

    // Into the scene, but for what a cinema has taken over.
    void Apply();
    void ApplyLight();  // without the effects on the camera: skills change those, too
};

// The map's: shadows and fog reach as far as the camera's zoom asks for.
class WorldExtendLightParam final : public LightParam {
public:
    base::Curve shadowDistanceCurve, fogStartDistanceCurve, fogEndDistanceCurve;  // over the zoom value

    const ShadowParam& Shadow() override;
    const FogParam& Fog() override;

    // The zoom value of the map's camera, or none while there is no such camera. The map fills it in.
    static std::function<std::optional<float>()> CameraValue;
};

// Carries sets in a scene.
class LightParamBehaviour final : public engine::Component {
public:
    std::vector<base::Ref<LightParam>> param;
};
