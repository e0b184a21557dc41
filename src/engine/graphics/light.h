// Lamps.
#pragma once

#include "base/color.h"
#include "engine/component.h"
#include "engine/graphics/running_list.h"

namespace engine {

enum class LightType { Directional = 1, Point = 2 };

class Light : public Component {
public:
    LightType lightType = LightType::Directional;  // a directional one shines along its forward axis
    base::Color color = base::Color::WHITE;
    float intensity = 1;
    float range = 10;      // of a point light
    int cullingMask = -1;  // a bit for each layer that it shines on
    float shadowStrength = 1;
    float shadowBias = 0.05f;
    float shadowNormalBias = 0.4f;

    // Those that shine, in the order in which they began to.
    static const std::vector<Light*>& All();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class RunningList<Light>;
    size_t place_ = 0;
};

}  // namespace engine
