/*
 * Turns elapsed time into texture offsets, writes a tint in each update, and sets playback speeds
 * and random starts. The scrolling and stepping animators find their material through OwnMaterial
 * on enabling and keep it, while the one with a list looks materials up in each frame. The
 * components for random motion draw their values once, in OnStart, from a generator seeded with
 * the object's id. The animator behaviour swaps the speed on entering a state and puts it back on
 * leaving.
 */
#include "framework/visual/animators.h"

#include "base/random.h"
#include "engine/scene_object.h"
#include "engine/time.h"
#include "framework/tween/tweens.h"

namespace Framework {

using namespace base;
using engine::Material;
using engine::Renderer;
namespace Time = engine::Time;

namespace {

Ref<Material> OwnMaterial(const engine::Component& component, int index) {
    auto* renderer = component.GetObject().Get<Renderer>();
    if (!renderer || index < 0 || size_t(index) >= renderer->Materials().size()) return nullptr;
    return renderer->Materials()[index];
}

}  // namespace

DESCRIBE(TextureCoordinateAnimator, "Framework.TextureCoordinateAnimator") {
    type.base<engine::Component>();
    MEMBERS(StartTime, Speed, MaterialIndex);
}

void TextureCoordinateAnimator::OnEnable() {
    startTime_ = Time::Now() + StartTime;
    // If the lookup fails, a material found at an earlier enabling stays in use. offset_ isn't
    // reset either, so scrolling goes on from where it stopped.
    if (auto material = OwnMaterial(*this, MaterialIndex)) material_ = material;
}

void TextureCoordinateAnimator::OnUpdate() {
    if (!material_ || Time::Now() < startTime_) return;
    // Keeping only the fraction stops the offset from growing and losing precision: 0.95 + 0.1
    // becomes 0.05, and 0.05 - 0.1 becomes 0.95.
    offset_ = glm::fract(offset_ + Speed * Time::Delta());
    material_->SetMainTextureOffset(offset_);
}

DESCRIBE(TextureCoordinateAnimatorFrame, "TextureCoordinateAnimatorFrame") {
    type.base<engine::Component>();
    MEMBERS(StartTime, Interval, Plot, MaterialIndex);
}

void TextureCoordinateAnimatorFrame::OnEnable() {
    auto material = OwnMaterial(*this, MaterialIndex);
    if (Interval <= 0 || Plot.x < 1 || Plot.y < 1 || !material) return SetEnabled(false);
    nextTime_ = Time::Now() + StartTime + Interval;
    material_ = material;
}

void TextureCoordinateAnimatorFrame::OnUpdate() {
    const double late = Time::Now() - nextTime_;
    if (!material_ || late < 0 || !(Interval > 0)) return;
    // A call right on time still makes one step, and a late one catches up: with Interval 0.1,
    // being 0.35 late gives 3 steps. The upper bound keeps the conversion to int defined.
    const int steps = int(std::clamp(late / Interval, 1.0, 1e6));
    // Adds one interval more than there were steps: models are made for cells that last two intervals.
    nextTime_ += (steps + 1) * double(Interval);

    // The bounds keep columns * rows above zero for the modulo and within int; NaN becomes 1.
    auto count = [](float cells) { return int(std::fmin(std::fmax(cells, 1.0f), 4096.0f)); };
    const int columns = count(Plot.x), rows = count(Plot.y);
    cell_ = (cell_ + steps) % (columns * rows);
    const Vector2 size(1 / float(columns), 1 / float(rows));
    const int row = cell_ / columns;
    material_->SetMainTextureScale(size);
    // Offsets count from the bottom, rows from the top. With 4 columns and 2 rows, cell 5 is
    // column 1 of row 1, so its offset is (0.25, 1 - 2 * 0.5) = (0.25, 0).
    material_->SetMainTextureOffset({float(cell_ % columns) * size.x, 1 - float(row + 1) * size.y});
}

DESCRIBE(TexCoordAniUnit, "TexCoordAniUnit") {
    MEMBERS(matIndex, texName, startTime, speed);
}
DESCRIBE(TextureCoordinateAnimatorMulti, "TextureCoordinateAnimatorMulti") {
    type.base<engine::Component>();
    MEMBERS(texCoordAniList);
}

void TextureCoordinateAnimatorMulti::OnEnable() {
    enableTime_ = Time::Now();
    offsets_.assign(texCoordAniList.size(), Vector2(0));
}

void TextureCoordinateAnimatorMulti::OnUpdate() {
    // The list may change its length while running: offsets of existing units stay, and new ones
    // start at 0.
    offsets_.resize(texCoordAniList.size(), Vector2(0));
    for (size_t i = 0; i < offsets_.size(); ++i) {
        const TexCoordAniUnit& unit = texCoordAniList[i];
        if (unit.speed == Vector2(0) || Time::Now() < enableTime_ + unit.startTime) continue;
        offsets_[i] = glm::fract(offsets_[i] + unit.speed * Time::Delta());
        if (auto material = OwnMaterial(*this, unit.matIndex)) material->SetTextureOffset(unit.texName, offsets_[i]);
    }
}

DESCRIBE(TintColorModifier, "TintColorModifier") {
    type.base<engine::Component>();
    MEMBERS(TintColor);
}

void TintColorModifier::OnCreate() {
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>(false))
        for (auto& material : renderer->Materials()) materials_.push_back(material);
}

void TintColorModifier::Tint(const Color& color) {
    static const engine::PropertyId TINT = "_TintColor";
    for (auto& material : materials_)
        if (material && material->HasProperty(TINT)) material->SetColor(TINT, color);
}

DESCRIBE(Land07TweenRandomRotation, "Land07TweenRandomRotation") {
    type.base<engine::Component>();
    MEMBERS(tweenRotation);
}

void Land07TweenRandomRotation::OnStart() {
    tweenRotation = GetObject().GetBelow<TweenRotation>(false);
    if (!tweenRotation) return;
    Random random(GetObject().Id());
    tweenRotation->delay = random.Float();
    tweenRotation->SetTweenFactor(random.Float());
}

DESCRIBE(Land09BoneRandomAnim, "Land09BoneRandomAnim") {
    type.base<engine::Component>();
    MEMBERS(anim, minSpeed, maxSpeed);
}

void Land09BoneRandomAnim::OnStart() {
    anim = GetObject().GetBelow<engine::Animation>(false);
    if (!anim) return;
    // One draw serves all clips: with the default limits, a draw of 0.5 gives 0.5 + 0.7 * 0.5 =
    // 0.85.
    const float speed = LerpUnclamped(minSpeed, maxSpeed, Random(GetObject().Id()).Float());
    for (const std::string& clip : anim->ClipNames())
        if (auto state = anim->State(clip)) state->speed = speed;
}

DESCRIBE(SMBAnimatorSpeedAdjust, "SMBAnimatorSpeedAdjust") {
    type.base<engine::AnimatorBehaviour>();
}

void SMBAnimatorSpeedAdjust::OnStateEnter(engine::Animator& animator, const engine::AnimatorStateInfo&) {
    // Must be saved before the next line replaces it, since OnStateExit gives it back.
    lastSpeed_ = animator.speed;
    animator.speed = animator.GetFloat("animatorSpeed");
}

}  // namespace Framework
