// Values that run to a limit while the cinema shows their objects.
#pragma once

#include "cinema/behaviours/cinema_behaviour.h"
#include "engine/graphics/light.h"
#include "engine/graphics/material.h"

namespace Cinema {

class BaseProgress : public CinemaBehaviour {
public:
    float speed = 0;  // in a second; below 0 it runs to the lower limit
    float limitMax = 1;
    float limitMin = 0;

protected:
    void OnUpdate() override;
    virtual void Advance() = 0;
    // One frame further; none once it has reached its limit.
    std::optional<float> Next(float value) const;
};

// The range of the lights on the object and below it.
class LightProgress : public BaseProgress {
protected:
    void OnEnable() override;
    void OnDisable() override;
    void Advance() override;

private:
    std::vector<base::Ref<engine::Light>> lights_;
};

// The materials of one shader on the object and below it; only its own copies of them change.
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

// How far the texture has moved up.
class UVProgress : public MaterialProgress {
public:
    UVProgress() : MaterialProgress("Custom/Particles/Additive") {}

protected:
    void Advance() override;
};

}  // namespace Cinema
