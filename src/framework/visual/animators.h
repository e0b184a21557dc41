// Components that animate models without clips, or vary how clips are played. Those for textures and colours change
// only the renderer's own copies of materials.
#pragma once

#include "engine/animation/animation.h"
#include "engine/animation/animator.h"
#include "engine/graphics/renderer.h"

namespace Framework {

class TweenRotation;

// Scrolls the main texture of a material.
class TextureCoordinateAnimator final : public engine::Component {
public:
    float StartTime = 0;        // seconds from enabling
    base::Vector2 Speed{0, 0};  // texture widths per second
    int MaterialIndex = 0;

protected:
    void OnEnable() override;
    void OnUpdate() override;

private:
    double startTime_ = 0;
    base::Vector2 offset_{0, 0};
    base::Ref<engine::Material> material_;
};

// Steps through the cells of a main texture, from the upper left to the lower right.
class TextureCoordinateAnimatorFrame final : public engine::Component {
public:
    float StartTime = 0;
    float Interval = 0;        // seconds; each cell is shown for two intervals
    base::Vector2 Plot{1, 1};  // columns and rows
    int MaterialIndex = 0;

protected:
    void OnEnable() override;  // disables the component if Interval, Plot or MaterialIndex is invalid
    void OnUpdate() override;

private:
    double nextTime_ = 0;
    int cell_ = 0;
    base::Ref<engine::Material> material_;
};

struct TexCoordAniUnit {
    int matIndex = 0;
    std::string texName;
    float startTime = 0;
    base::Vector2 speed{0, 0};
};

// Scrolls several textures of several materials. Enabling the component restarts all of them.
class TextureCoordinateAnimatorMulti final : public engine::Component {
public:
    std::vector<TexCoordAniUnit> texCoordAniList;

protected:
    void OnEnable() override;
    void OnUpdate() override;

private:
    double enableTime_ = 0;
    std::vector<base::Vector2> offsets_;
};

// Tints all materials that its object and the active objects below have when the component is created.
class TintColorModifier final : public engine::Component {
public:
    static constexpr base::Color DEFAULT_TINT_COLOR{1, 1, 1, 0.1f};
    base::Color TintColor = DEFAULT_TINT_COLOR;

protected:
    void OnCreate() override;
    void OnUpdate() override { Tint(TintColor); }
    void OnDisable() override { Tint(DEFAULT_TINT_COLOR); }

private:
    void Tint(const base::Color& color);
    std::vector<base::Ref<engine::Material>> materials_;
};

// Gives a TweenRotation a random delay and start, so that copies of a model don't turn in step.
class Land07TweenRandomRotation final : public engine::Component {
public:
    base::Ref<TweenRotation> tweenRotation;  // set on start: the first on this object or below

protected:
    void OnStart() override;
};

// Gives all clips of an Animation one random speed, so that copies of a model don't move in step.
class Land09BoneRandomAnim final : public engine::Component {
public:
    base::Ref<engine::Animation> anim;  // set on start: the first on this object or below
    float minSpeed = 0.5f;
    float maxSpeed = 1.2f;

protected:
    void OnStart() override;
};

// While the state is active, the animator plays at the speed that its parameter "animatorSpeed" had on entering.
class SMBAnimatorSpeedAdjust final : public engine::AnimatorBehaviour {
public:
    void OnStateEnter(engine::Animator& animator, const engine::AnimatorStateInfo&) override;
    void OnStateExit(engine::Animator& animator, const engine::AnimatorStateInfo&) override {
        animator.speed = lastSpeed_;
    }

private:
    float lastSpeed_ = 1;
};

}  // namespace Framework
