// Components that move a value to a limit while their object is active.
#pragma once

#include "cinema/behaviours/cinema_behaviour.h"
#include "engine/graphics/light.h"
#include "engine/graphics/material.h"

namespace Cinema {

class BaseProgress : public CinemaBehaviour {
public:
    float speed = 0;  // per second; a negative one moves the value down to limitMin
    float limitMax = 1;
    float limitMin = 0;

protected:
    void OnUpdate() override;
    virtual void Advance() = 0;
    // The value one frame later; nullopt if it has reached its limit.
    std::optional<float> Next(float value) const;
};

// Changes the range of the lights on the object and below it.
class LightProgress : public BaseProgress {
protected:
    void OnEnable() override;
    void OnDisable() override;
    void Advance() override;

private:
    std::vector<base::Ref<engine::Light>> lights_;
};

// Changes the materials that use one shader, on the object and below it. Only the renderers' own copies change.
class MaterialProgress : public BaseProgress {
protected:
    explicit MaterialProgress(std::string shaderName) : shaderName_(std::move(shaderName)) {}
    void OnInternalInit() override;
    std::vector<base::Ref<engine::Material>> materials_;

private:
    std::string shaderName_;
};

class ParticleProgress : public MaterialProgress {
public:
    ParticleProgress() : MaterialProgress("Custom/Special/Rune") {}

protected:
    void Advance() override;
};

// Moves the texture vertically.
class UVProgress : public MaterialProgress {
public:
    UVProgress() : MaterialProgress("Custom/Particles/Additive") {}

protected:
    void Advance() override;
};

}  // namespace Cinema
