#include "framework/tween/tweens.h"

namespace Framework {

using namespace base;
using engine::SceneObject;
using engine::Transform;

namespace {

// Scripts can use the tweened value under the name "value" or under the class's own name for it, such as "alpha".
template <class T, class Target = Transform& (T::*)() const>
void DescribeTween(TypeBuilder<T>& type, const char* valueName, Target target = &T::GetTransform) {
    type.template base<BaseTweener>();
    type.field("from", &T::from).field("to", &T::to);
    type.property("value", &T::Value, &T::SetValue).property(valueName, &T::Value, &T::SetValue);
    type.property("cachedTransform", target);
    type.method("SetCurrentValueToStart", &T::SetCurrentValueToStart);
    type.method("SetCurrentValueToEnd", &T::SetCurrentValueToEnd);
}

}  // namespace

DESCRIBE(TweenAlpha, "Framework.TweenAlpha") {
    DescribeTween(type, "alpha");
    MEMBERS(Begin);
}

const TweenAlpha::Targets& TweenAlpha::Find() {
    if (targets_) return *targets_;
    Targets& found = targets_.emplace();
    const SceneObject& object = GetObject();
    if ((found.group = object.Get<engine::CanvasGroup>())) return found;
    // The object's own renderers count even while it is inactive.
    for (auto* renderer : object.GetAll<engine::CanvasRenderer>()) found.canvasRenderers.push_back(renderer);
    for (Transform* child : GetTransform().Children())
        for (auto* renderer : child->GetObject().GetAllBelow<engine::CanvasRenderer>(false))
            found.canvasRenderers.push_back(renderer);
    if (!found.canvasRenderers.empty()) return found;
    if ((found.sprite = object.Get<engine::SpriteRenderer>())) return found;
    if (auto* renderer = object.Get<engine::Renderer>()) found.material = renderer->OwnMaterial();
    return found;
}

float TweenAlpha::Value() {
    const Targets& targets = Find();
    if (targets.group) return targets.group->alpha;
    for (auto& renderer : targets.canvasRenderers)
        if (renderer) return renderer->Alpha();
    if (targets.sprite) return targets.sprite->GetColor().a;
    return targets.material ? targets.material->MainColor().a : 1;
}

void TweenAlpha::SetValue(const float& alpha) {
    const Targets& targets = Find();
    auto faded = [&](Color color) { return Color(color.r, color.g, color.b, alpha); };
    if (targets.group) targets.group->alpha = alpha;
    for (auto& renderer : targets.canvasRenderers)
        if (renderer) renderer->SetAlpha(alpha);
    if (targets.sprite) targets.sprite->SetColor(faded(targets.sprite->GetColor()));
    if (targets.material) targets.material->SetMainColor(faded(targets.material->MainColor()));
}

void TweenAlpha::Apply(float factor, bool) {
    SetValue(Lerp(from, to, factor));
}

TweenAlpha& TweenAlpha::Begin(SceneObject& object, float duration, float alpha) {
    return Run(BaseTweener::Begin<TweenAlpha>(object, duration), alpha);
}

DESCRIBE(TweenPosition, "Framework.TweenPosition") {
    DescribeTween(type, "position");
    MEMBERS(worldSpace);
    type.function("Begin", &TweenPosition::Begin, std::optional<bool>());
}

Vector3 TweenPosition::Value() {
    return worldSpace ? GetTransform().Position() : GetTransform().LocalPosition();
}

void TweenPosition::SetValue(const Vector3& position) {
    worldSpace ? GetTransform().SetPosition(position) : GetTransform().SetLocalPosition(position);
}

TweenPosition& TweenPosition::Begin(SceneObject& object, float duration, const Vector3& position,
                                    std::optional<bool> worldSpace) {
    auto& tween = BaseTweener::Begin<TweenPosition>(object, duration);
    tween.worldSpace = worldSpace.value_or(tween.worldSpace);
    return Run(tween, position);
}

DESCRIBE(TweenScale, "Framework.TweenScale") {
    DescribeTween(type, "scale");
    MEMBERS(updateTable, Begin);
}

Vector3 TweenScale::Value() {
    return GetTransform().LocalScale();
}

void TweenScale::SetValue(const Vector3& scale) {
    GetTransform().SetLocalScale(scale);
}

TweenScale& TweenScale::Begin(SceneObject& object, float duration, const Vector3& scale) {
    return Run(BaseTweener::Begin<TweenScale>(object, duration), scale);
}

DESCRIBE(TweenSize, "Framework.TweenSize") {
    DescribeTween(type, "size", &TweenSize::Rectangle);
    MEMBERS(updateTable, Begin);
}

engine::RectTransform* TweenSize::Rectangle() const {
    return dynamic_cast<engine::RectTransform*>(&GetTransform());
}

Vector2 TweenSize::Value() {
    return Rectangle() ? Rectangle()->Size() : Vector2(0);
}

void TweenSize::SetValue(const Vector2& size) {
    if (Rectangle()) Rectangle()->SetSize(size);
}

TweenSize& TweenSize::Begin(SceneObject& object, float duration, const Vector2& size) {
    return Run(BaseTweener::Begin<TweenSize>(object, duration), size);
}

DESCRIBE(TweenRotation, "Framework.TweenRotation") {
    DescribeTween(type, "rotation");
    MEMBERS(quaternionLerp, Begin);
}

Quaternion TweenRotation::Value() const {
    return GetTransform().LocalRotation();
}

void TweenRotation::SetValue(const Quaternion& rotation) {
    GetTransform().SetLocalRotation(rotation);
}

void TweenRotation::Apply(float factor, bool) {
    SetValue(quaternionLerp ? Slerp(FromEuler(from), FromEuler(to), factor) : FromEuler(Lerp(from, to, factor)));
}

TweenRotation& TweenRotation::Begin(SceneObject& object, float duration, const Quaternion& rotation) {
    auto& tween = BaseTweener::Begin<TweenRotation>(object, duration);
    tween.SetStartToCurrentValue();
    tween.to = ToEuler(rotation);
    tween.FinishIfInstant();
    return tween;
}

DESCRIBE(TweenTransform, "Framework.TweenTransform") {
    type.base<BaseTweener>();
    MEMBERS(from, to, parentWhenFinished, Begin);
    type.function("Begin", [](SceneObject& object, float duration, Transform* to) {
        return &TweenTransform::Begin(object, duration, nullptr, to);
    });
}

void TweenTransform::Apply(float factor, bool isFinished) {
    if (!to) return;
    Transform& own = GetTransform();
    if (!start_) start_ = PoseOf(own);
    const Pose start = from ? PoseOf(*from) : *start_;
    const Pose end = PoseOf(*to);
    own.SetPosition(LerpUnclamped(start.position, end.position, factor));
    own.SetLocalScale(LerpUnclamped(start.scale, end.scale, factor));
    own.SetRotation(Slerp(start.rotation, end.rotation, factor));
    if (parentWhenFinished && isFinished) own.SetParent(to.Get());
}

TweenTransform& TweenTransform::Begin(SceneObject& object, float duration, Transform* from, Transform* to) {
    auto& tween = BaseTweener::Begin<TweenTransform>(object, duration);
    tween.from = from;
    tween.to = to;
    tween.FinishIfInstant();
    return tween;
}

DESCRIBE(TweenEnable, "Framework.TweenEnable") {
    type.base<BaseTweener>();
    MEMBERS(component);
    type.property("value", &TweenEnable::Value, &TweenEnable::SetValue);
}

void TweenEnable::SetStartToCurrentValue() {
    if (component) component->SetEnabled(false);
}

void TweenEnable::Apply(float factor, bool isFinished) {
    value_ = Clamp01(factor);
    if (component) component->SetEnabled(isFinished);
}

DESCRIBE(TweenDisable, "Framework.TweenDisable") {
    type.base<BaseTweener>();
    MEMBERS(component);
    type.property("value", &TweenDisable::Value, &TweenDisable::SetValue);
}

void TweenDisable::Apply(float factor, bool isFinished) {
    value_ = Clamp01(factor);
    if (component && isFinished) component->SetEnabled(false);
}

}  // namespace Framework
