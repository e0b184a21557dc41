/*
 * Moves the range of lights and the values of materials a little further each frame.
 * BaseProgress::OnUpdate() calls Advance() of the subclass unless the speed is 0; Advance() asks
 * Next() for the new value of each target and writes it back. The current value lives in the
 * target itself, so each one stops at the limit on its own.
 */
#include "cinema/behaviours/progress.h"

#include "engine/graphics/renderer.h"
#include "engine/time.h"

namespace Cinema {

using namespace engine;

void BaseProgress::OnUpdate() {
    if (speed != 0) Advance();
}

// The last step can pass the limit. With speed -0.5, limitMin 0 and a frame of 0.04 s, the value
// 0.01 becomes -0.01, and the next call returns nullopt. Callers that need the exact limit clamp
// the result.
std::optional<float> BaseProgress::Next(float value) const {
    if (speed < 0 ? value <= limitMin : value >= limitMax) return std::nullopt;
    return value + Time::Delta() * speed;
}

void LightProgress::OnEnable() {
    BaseProgress::OnEnable();
    for (Light* light : GetObject().GetAllBelow<Light>(false)) lights_.emplace_back(light);
}

void LightProgress::OnDisable() {
    lights_.clear();
    BaseProgress::OnDisable();
}

void LightProgress::Advance() {
    for (auto& light : lights_)
        if (auto range = light ? Next(light->range) : std::nullopt) light->range = *range;
}

void MaterialProgress::OnInternalInit() {
    // Init() can run more than once; without this, a material would be listed twice and move at
    // double speed.
    materials_.clear();
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>(false))
        for (auto& material : renderer->Materials())
            if (material && material->GetShader() && material->GetShader()->Name() == shaderName_)
                materials_.push_back(material);
}

void ParticleProgress::Advance() {
    for (auto& material : materials_)
        if (auto value = material ? Next(material->GetFloat("_Progress")) : std::nullopt)
            material->SetFloat("_Progress", base::Clamp01(*value));
}

void UVProgress::Advance() {
    for (auto& material : materials_) {
        if (!material) continue;
        base::Vector2 offset = material->MainTextureOffset();
        if (auto value = Next(offset.y))
            material->SetMainTextureOffset({offset.x, std::max(limitMin, std::min(*value, limitMax))});
    }
}

DESCRIBE(BaseProgress, "Cinema.BaseProgress") {
    type.base<CinemaBehaviour>();
    MEMBERS(speed, limitMax, limitMin);
}
DESCRIBE(LightProgress, "Cinema.LightProgress") {
    type.base<BaseProgress>();
}
DESCRIBE(ParticleProgress, "Cinema.ParticleProgress") {
    type.base<BaseProgress>();
}
DESCRIBE(UVProgress, "Cinema.UVProgress") {
    type.base<BaseProgress>();
}

}  // namespace Cinema
