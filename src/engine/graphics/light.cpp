#include "engine/graphics/light.h"

namespace engine {

const std::vector<Light*>& Light::All() {
    return RunningList<Light>::Get().All();
}

void Light::OnEnable() {
    RunningList<Light>::Get().Join(*this);
}

void Light::OnDisable() {
    RunningList<Light>::Get().Leave(*this);
}

DESCRIBE(LightType, "LightType") {
    type.value("Directional", LightType::Directional).value("Point", LightType::Point);
}

DESCRIBE(Light, "Light") {
    type.base<Component>();
    type.field("lightType", &Light::lightType).field("color", &Light::color).field("intensity", &Light::intensity);
    type.field("range", &Light::range).field("cullingMask", &Light::cullingMask);
    type.field("shadowStrength", &Light::shadowStrength).field("shadowBias", &Light::shadowBias);
    type.field("shadowNormalBias", &Light::shadowNormalBias);
}

}  // namespace engine
