// The lighting of scenes. Lighting sets (LightParam) are authored as assets, blended, and applied to the scene.
#pragma once

#include "base/curve.h"
#include "engine/graphics/light.h"
#include "engine/graphics/settings.h"
#include "scene/screen_effect_param.h"

// Finds the scene's first active light with a tag, and keeps it until it is destroyed.
class TaggedLight {
public:
    explicit TaggedLight(std::string tag) : tag_(std::move(tag)) {}
    engine::Light* Find();  // or nullptr
    const std::string& Tag() const { return tag_; }

private:
    std::string tag_;
    base::Ref<engine::Light> light_;
};

// The parts of a lighting set. GetData reads the scene's current values, and returns false if it has none. Lerp blends
// from `from` (rate 0) to `to` (rate 1); values that can't be blended, such as flags, change half-way.

struct AmbientLightParam {
    base::Color SkyColor, GroundColor;
    bool Enable = false;  // otherwise the scene's ambient light stays

    bool GetData();
    void Apply() const;
    static AmbientLightParam Lerp(const AmbientLightParam& from, const AmbientLightParam& to, float rate);
};

struct DirectLightParam {
    static constexpr const char* LIGHT_TAG = "MainDirectionalLight";

    base::Color DLColor;
    float DLIntensity = 0;
    base::Quaternion DLRotation{1, 0, 0, 0};  // in world space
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

    // The shadow and fog values that are applied. Subclasses may adapt them first.
    virtual const ShadowParam& Shadow() { return shadow; }
    virtual const FogParam& Fog() { return fog; }

    // If `to` is nullptr, `result` becomes a copy of `from`.
    static void Lerp(LightParam& result, LightParam& from, LightParam* to, float rate);
    static void Copy(LightParam& result, LightParam& from);

    // Applies the set to the scene, except for the parts that a cutscene has taken over.
    void Apply();
    void ApplyLight();  // leaves out the screen effects, because a skill may have changed them
};

// The world map's lighting set: the distances of shadows and fog depend on the camera's zoom.
class WorldExtendLightParam final : public LightParam {
public:
    base::Curve shadowDistanceCurve, fogStartDistanceCurve, fogEndDistanceCurve;  // functions of the zoom value

    const ShadowParam& Shadow() override;
    const FogParam& Fog() override;

    // Returns the zoom value of the map's camera, or nullopt while there is no such camera. Set by the client at
    // startup.
    static std::function<std::optional<float>()> CameraValue;
};

// Attaches lighting sets to a scene object.
class LightParamBehaviour final : public engine::Component {
public:
    std::vector<base::Ref<LightParam>> param;
};
