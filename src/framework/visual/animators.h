// Components that bring models to life without animation data. The texture and colour ones change their renderer's own
// materials only.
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
    base::Vector2 Speed{0, 0};  // texture widths a second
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
    float Interval = 0;        // half the seconds that a cell is seen
    base::Vector2 Plot{1, 1};  // columns and rows
    int MaterialIndex = 0;

protected:
    void OnEnable() override;  // disables it when there is nothing to step through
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

// Scrolls several textures of several materials. Enabled again, all begin anew.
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

// Gives all materials of its object and the active ones below it, as they are when it is created, a tint.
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

// Lets the copies of a model turn out of step: a delay and a place in the turn for its TweenRotation, by chance.
class Land07TweenRandomRotation final : public engine::Component {
public:
    base::Ref<TweenRotation> tweenRotation;  // found when it starts: its own or the first below it

protected:
    void OnStart() override;
};

// Does so with the clips of an animated model: all of one copy play at the same speed, by chance.
class Land09BoneRandomAnim final : public engine::Component {
public:
    base::Ref<engine::Animation> anim;  // found when it starts: its own or the first below it
    float minSpeed = 0.5f;
    float maxSpeed = 1.2f;

protected:
    void OnStart() override;
};

// While the animator is in the state, it plays at the speed that its parameter "animatorSpeed" has on entering.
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
