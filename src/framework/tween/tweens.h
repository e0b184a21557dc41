// Tweens of an object's properties, such as opacity or position. `Begin` runs a tween once, from the current value
// unless another start is given.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/graphics/sprite.h"
#include "framework/tween/base_tweener.h"

namespace Framework {

// Tweens the opacity of the object's canvas group, or else of the canvas renderers on it and the active objects below,
// or else of its sprite, or else of its renderer's own material. The first use decides which. Without any, the opacity
// is 1.
class TweenAlpha final : public ValueTweener<float> {
public:
    TweenAlpha() { from = to = 1; }

    float Value() override;
    void SetValue(const float& alpha) override;
    static TweenAlpha& Begin(engine::SceneObject& object, float duration, float alpha);

protected:
    void Apply(float factor, bool isFinished) override;

private:
    struct Targets {
        base::Ref<engine::CanvasGroup> group;
        std::vector<base::Ref<engine::CanvasRenderer>> canvasRenderers;
        base::Ref<engine::SpriteRenderer> sprite;
        base::Ref<engine::Material> material;
    };
    const Targets& Find();
    std::optional<Targets> targets_;
};

class TweenPosition final : public ValueTweener<base::Vector3> {
public:
    bool worldSpace = false;

    base::Vector3 Value() override;
    void SetValue(const base::Vector3& position) override;
    static TweenPosition& Begin(engine::SceneObject& object, float duration, const base::Vector3& position,
                                std::optional<bool> worldSpace = std::nullopt);
};

class TweenScale final : public ValueTweener<base::Vector3> {
public:
    TweenScale() { from = to = base::Vector3(1); }
    bool updateTable = false;  // no effect; exists for data and scripts that set it

    base::Vector3 Value() override;
    void SetValue(const base::Vector3& scale) override;
    static TweenScale& Begin(engine::SceneObject& object, float duration, const base::Vector3& scale);
};

// Tweens the size of the object's RectTransform, and does nothing without one.
class TweenSize final : public ValueTweener<base::Vector2> {
public:
    TweenSize() { from = to = base::Vector2(1); }
    bool updateTable = false;  // no effect; exists for data and scripts that set it

    engine::RectTransform* Rectangle() const;
    base::Vector2 Value() override;
    void SetValue(const base::Vector2& size) override;
    static TweenSize& Begin(engine::SceneObject& object, float duration, const base::Vector2& size);
};

// Interpolates Euler angles (in degrees, applied in the order z, x, y) or, with quaternionLerp, takes the shortest way.
class TweenRotation final : public BaseTweener {
public:
    base::Vector3 from{0, 0, 0};
    base::Vector3 to{0, 0, 0};
    bool quaternionLerp = false;

    base::Quaternion Value() const;
    void SetValue(const base::Quaternion& rotation);
    void SetStartToCurrentValue() override { from = base::ToEuler(Value()); }
    void SetEndToCurrentValue() override { to = base::ToEuler(Value()); }
    void SetCurrentValueToStart() { SetValue(base::FromEuler(from)); }
    void SetCurrentValueToEnd() { SetValue(base::FromEuler(to)); }
    static TweenRotation& Begin(engine::SceneObject& object, float duration, const base::Quaternion& rotation);

protected:
    void Apply(float factor, bool isFinished) override;
};

// Moves, rotates and scales the object from one transform to another, both of which may move meanwhile. Without `from`,
// it starts from the pose that it had when the tween first ran.
class TweenTransform final : public BaseTweener {
public:
    base::Ref<engine::Transform> from;
    base::Ref<engine::Transform> to;
    bool parentWhenFinished = false;

    static TweenTransform& Begin(engine::SceneObject& object, float duration, engine::Transform* from,
                                 engine::Transform* to);

protected:
    void Apply(float factor, bool isFinished) override;

private:
    struct Pose {
        base::Vector3 position;
        base::Quaternion rotation;
        base::Vector3 scale;
    };
    static Pose PoseOf(const engine::Transform& transform) {
        return {transform.Position(), transform.Rotation(), transform.LocalScale()};
    }
    std::optional<Pose> start_;
};

// Disables a component while the tween runs, and enables it at the end.
class TweenEnable final : public BaseTweener {
public:
    base::Ref<engine::Component> component;

    float Value() const { return value_; }
    void SetValue(float value) { value_ = value; }
    void SetStartToCurrentValue() override;  // disables the component
    void SetEndToCurrentValue() override { SetStartToCurrentValue(); }

protected:
    void Apply(float factor, bool isFinished) override;

private:
    float value_ = 0;
};

// Disables a component at the end of the tween.
class TweenDisable final : public BaseTweener {
public:
    base::Ref<engine::Component> component;

    float Value() const { return value_; }
    void SetValue(float value) { value_ = value; }

protected:
    void Apply(float factor, bool isFinished) override;

private:
    float value_ = 0;
};

}  // namespace Framework
