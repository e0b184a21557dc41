/*
 * Gives a unit its model, clips and effects. LoadModel requests a model and keeps the old one
 * until the new one arrives; then OnModelLoad names the clips with SetActionMap and finds them
 * with SetStateMap, in that order. Subclasses override these steps and PlayAnimation, which the
 * base leaves empty. A subclass sets animationCounter_ when it plays a clip, and AnimationTick
 * calls PlayAnimationEnd when it runs out.
 */
#include "battle/units/unit.h"

#include <fmt/format.h>

#include "base/format.h"
#include "base/log.h"
#include "base/text.h"
#include "battle/gfx/gfx_action.h"
#include "config/config_data_manager.h"
#include "engine/graphics/screen.h"
#include "engine/gui/gui.h"
#include "engine/physics.h"

namespace Client::Battle::Unit {

using namespace base;
using Framework::ModelManager;

// Finished clips are replaced here, before a subclass that calls this first chooses its own.
void Unit::Tick(float deltaTime) {
    AnimationTick(deltaTime);
    TransformObject::Tick(deltaTime);
}

void Unit::Destroy() {
    if (IsDestroyed()) return;
    // Listeners to Destroying still find the model in place; by Destroyed, both it and a pending
    // load are gone. The check above makes each event fire once.
    Destroying(*this);
    TransformObject::Destroy();
    UnloadModel();
    StopLoading();
    Destroyed(*this);
}

void Unit::LoadModel(const std::string& path, const Framework::ResourceGroupRef& group, LoadCallback onLoad) {
    if (path.empty()) return;
    // Comes before the check of the current model, so that an earlier request can't replace the
    // model asked for last.
    StopLoading();
    if (model_ && model_->ResourcePathKey == path) {
        if (onLoad) onLoad(*this);
        return;
    }
    std::weak_ptr<TransformObject> weak = weak_from_this();
    // The callback holds the unit weakly, so a pending load doesn't keep it alive. If the unit is
    // gone, nobody else will take the model, so the callback destroys it.
    loading_ =
        ModelManager::Instance().CreateModel(path, group, [weak, onLoad](std::shared_ptr<Framework::Model> model) {
            auto self = std::static_pointer_cast<Unit>(weak.lock());
            if (!self) return ModelManager::Instance().Destroy(model);
            // Cleared before the model is put in use, or a later StopLoading would still treat it
            // as pending and destroy it.
            self->loading_ = nullptr;
            self->UnloadModel();
            self->SetModel(std::move(model));
            self->OnModelLoad();
            if (onLoad) onLoad(*self);
        });
}

void Unit::StopLoading() {
    ModelManager::Instance().Destroy(std::exchange(loading_, nullptr));
}

void Unit::UnloadModel() {
    if (!model_) return;
    // Keeps the model alive past SetModel, which detaches it and clears model_.
    auto model = model_;
    SetModel(nullptr);
    ModelManager::Instance().Destroy(model);
}

// The model keeps its asset's rotation and scale, but stands at the unit's position.
void Unit::SetModel(std::shared_ptr<Framework::Model> model) {
    if (model == model_) return;
    if (model_) DetachChild(model_.get());
    model_ = std::move(model);
    if (!model_) return;
    auto* asset = model_->Resource() ? dynamic_cast<engine::SceneObject*>(model_->Resource()->Asset()) : nullptr;
    if (!asset) return AttachChild(model_.get());
    auto& placed = asset->GetTransform();
    AttachChild(model_.get(), {}, placed.LocalRotation(), placed.LocalScale());
}

bool Unit::HasBone(const std::string& bone) const {
    return !IsDestroyed() && model_ && model_->HasBone(bone);
}

Unit::Transform* Unit::GetBoneTransform(const std::string& bone) const {
    return HasBone(bone) ? model_->GetBoneTransform(bone) : nullptr;
}

base::Ref<engine::SceneObject> Unit::GetUnitNode(const std::string& nodeName) const {
    Transform* bone = GetBoneTransform(nodeName);
    return bone ? &bone->GetObject() : QarnGameObject();
}

void Unit::OnModelLoad() {
    if (!model_ || model_->GetChildCount() == 0) return;
    SetActionMap();
    SetStateMap();
}

void Unit::SetActionMap() {
    // Doesn't replace a name that a subclass has already entered.
    actionsMap_.emplace(ActionType::Idle, "idle");
}

void Unit::SetStateMap() {
    // Cleared even if no body is found, so that states of the previous model don't linger.
    statesMap_.clear();
    Transform* body = model_ ? model_->GetChildByIndex(0) : nullptr;
    if (!body) return;
    animation_ = body->GetObject().GetBelow<engine::Animation>(true);
    if (animation_)
        for (auto& [action, clip] : actionsMap_) statesMap_[action] = animation_->State(clip);
    PlayAnimation(ActionType::Idle);
}

// Null means either that the action has no entry or that the model lacks its clip.
// Soldier::PlayAnimation looks in actionsMap_ first to tell these apart.
engine::AnimationState* Unit::StateOf(ActionType actionType) const {
    auto state = statesMap_.find(actionType);
    return state == statesMap_.end() ? nullptr : state->second.get();
}

void Unit::PlayAnimationEnd() {
    PlayAnimation(ActionType::Idle);
}

void Unit::SetAnimationSpeed(float speed) {
    // Stores the new speed and compares the old one, so setting the same speed again doesn't touch
    // the clips.
    if (std::exchange(curSpeed_, speed) == speed) return;
    for (auto& [action, state] : statesMap_)
        if (state) state->speed = speed;
}

float Unit::GetAnimationLength(ActionType actionType) const {
    auto* state = StateOf(actionType);
    return state ? state->Length() : 0;
}

void Unit::AnimationTick(float deltaTime) {
    if (animationCounter_.Increase(deltaTime)) PlayAnimationEnd();
}

// Compares clip names, so two actions that share a clip both count as playing.
bool Unit::CheckAnimationPlaying(ActionType actionType) const {
    auto clip = actionsMap_.find(actionType);
    return animation_ && clip != actionsMap_.end() && animation_->IsPlaying(clip->second);
}

// A weapon may consist of several objects of the model.
void Unit::ShowWeapons(const Weapons& weapons, std::optional<Constant::ModelWeaponType> inHand) const {
    Transform* body = model_ ? model_->GetChildByIndex(0) : nullptr;
    if (!body) return;
    for (auto& weapon : weapons) {
        if (!weapon) continue;
        for (auto& name : Split(weapon->WeaponGOName, '|'))
            if (Transform* object = name.empty() ? nullptr : body->Find(name))
                object->GetObject().SetActive(weapon->WeaponType == inHand);
    }
}

float Unit::IntervalOf(const IntervalTimes& times, ActionType action, int index) {
    for (auto& time : times)
        if (time->ActionType == action && index-- == 0) return time->IntervalTime;
    return 0;
}

GFXActionRef Unit::TryPlayGFXAction(int gfxActionID, GFXCasts casts) {
    // Checks the id first, so that no action is created for an unknown one. The unit must be owned
    // by a shared_ptr, as the action receives one.
    if (IsDestroyed() || !ConfigDataManager::Instance().GetGFXActionTemplate(gfxActionID)) return nullptr;
    auto action = GFXProcessor::GFXAction::GFXActionManager::Instance().CreateGFXAction(
        gfxActionID, std::static_pointer_cast<UnitBase>(shared_from_this()), std::move(casts));
    action->Play();
    return action;
}

GFXActionRef Unit::PlayGFXAction(int gfxActionID, GFXCasts casts) {
    auto action = TryPlayGFXAction(gfxActionID, std::move(casts));
    if (!action) log::Error(Format("GFXActionID {0} is invalid !!!", gfxActionID));
    return action;
}

void Unit::SetBattlePosition(const Vector3& pos) {
    constexpr float ABOVE = 20, REACH = 50, OVER_GROUND = 0.1f;
    // This position stays if the layer doesn't exist or the ray hits nothing.
    SetPosition(pos);
    const int layer = engine::SceneObject::LayerByName("BattleCollider");
    // A negative number can't be used as a shift for the layer mask.
    if (layer < 0) return;
    // The ray covers 20 above to 30 below. For a `pos` at height 0 and ground at 1.5, the unit
    // ends up at 1.6.
    auto hit = engine::Physics::Raycast({pos + Vector3(0, ABOVE, 0), -UP}, REACH, 1 << layer);
    if (hit) SetPosition(hit->point + Vector3(0, OVER_GROUND, 0));
}

void Unit::DebugDraw(const Vector3& screenPos) const {
    constexpr float WIDTH = 200, HEIGHT = 40;
    // Centres the box and flips y, which the GUI counts from the top. On a screen 1080 high, (500,
    // 300) puts the corner at (400, 780).
    const Rect place{screenPos.x - WIDTH / 2, float(engine::Screen::Get().height) - screenPos.y, WIDTH, HEIGHT};
    const Vector3 at = GetPosition();
    engine::Gui::Box(place);
    engine::Gui::Label(place, fmt::format("ID: {}\nPosition: ({:.1f}, {:.1f}, {:.1f})", ID, at.x, at.y, at.z), {14});
}

}  // namespace Client::Battle::Unit
