#pragma once

#include "base/color.h"
#include "engine/listed.h"

namespace engine {

enum class LightType { Directional = 1, Point = 2 };

class Light : public Listed<Light> {
public:
    LightType lightType = LightType::Directional;  // a directional one shines along its forward axis
    base::Color color = base::Color::WHITE;
    float intensity = 1;
    float range = 10;      // of a point light
    int cullingMask = -1;  // a bit for each layer that it shines on
    float shadowStrength = 1;
    float shadowBias = 0.05f;
    float shadowNormalBias = 0.4f;
};

}  // namespace engine
