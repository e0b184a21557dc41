/*
 * Describes the two kinds of light, and a light as a Component with its public fields.
 */
#include "engine/graphics/light.h"

namespace engine {

DESCRIBE(LightType, "LightType") {
    VALUES(Directional, Point);
}

DESCRIBE(Light, "Light") {
    type.base<Component>();
    MEMBERS(lightType, color, intensity, range, cullingMask, shadowStrength, shadowBias, shadowNormalBias);
}

}  // namespace engine
