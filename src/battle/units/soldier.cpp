/*
 * Drives a soldier's state, clip and position. Tick lets Unit end finished clips, then keeps the
 * soldier in its place, cheers, and handles hits and the delayed attack effect. OnHit starts a
 * throw that moves the model alone; Land turns the distance thrown into hitOffset_, and RunBack
 * shrinks that to zero while TakePlace positions the soldier by it. PlayAnimation checks state_,
 * so Enter sets the state before it asks for a clip.
 */
#include "battle/units/soldier.h"

#include "base/format.h"
#include "base/log.h"
#include "battle/battle_manager.h"
#include "battle/config.h"
#include "battle/gfx/gfx.h"
#include "config/tables/BattleGethitEffectTemplate.h"

namespace Client::Battle::Unit {

using namespace base;

Soldier::Soldier(BattleUnit& hero, GameConfiguration::SoldierTemplate& soldierTemplate, int indexType)
    : IndexType(indexType),
      hero_(hero),
      template_(&soldierTemplate),
      clamorRandomCounter_(engine::Current().GetRandom().Float(0, Config().SoldierClamorStartRandomTime)),
      soldierGethitBackTime_(Config().SoldierGethitBackTime > 0 ? Config().SoldierGethitBackTime : 6) {}

void Soldier::OnModelLoad() {
    Unit::OnModelLoad();
    // With no type in hand, each weapon of the template is hidden until SetIsMelee picks a kind.
    ShowWeapons(template_->Weapons, {});
    // Must follow the base call, as the speed is written to the clip states that SetStateMap
    // finds.
    SetAnimationSpeed(1);
}

void Soldier::SetActionMap() {
    SetActionMap(hero_.IsMeleeUnit());
}
void Soldier::SetActionMap(bool isMelee) {
    actionsMap_.clear();
    for (auto& action : isMelee ? template_->MeleeActions : template_->RangedActions)
        actionsMap_[action->ActionType] = action->ActionName;
    // Adds "idle" only if the template names no Idle clip. PlayAnimation needs this entry, since
    // it falls back to Idle for an action without a clip.
    Unit::SetActionMap();
}

void Soldier::SetIsMelee(bool isMelee) {
    isMelee_ = isMelee;
    ShowWeapons(template_->Weapons, isMelee ? Constant::ModelWeaponType::Melee : Constant::ModelWeaponType::Ranged);
    SetActionMap(isMelee);
    // Looks up the names just set, so it comes last. It also asks for the idle clip, which cuts
    // short what a living soldier was playing.
    SetStateMap();
}

void Soldier::SetSoldierHiding(bool hidden) {
    if (Model()) Model()->SetSkinnedMeshRenderersVisible(!hidden);
}

// State.

void Soldier::ResetState(bool isAlive) {
    ReturnToPlace();
    Enter(isAlive ? State::Normal : State::Disappear);
}

void Soldier::Die() {
    // Only a Normal soldier can die, so a second call doesn't restart the clip or the countdown.
    if (state_ == State::Normal) Enter(State::Die);
}

void Soldier::Revive() {
    if (state_ == State::None) return;
    ReturnToPlace();
    Enter(State::Normal);
}

void Soldier::Enter(State state) {
    constexpr float SEEN_DEAD = 2;  // seconds until a dead soldier disappears
    state_ = state;
    SetActive(state != State::Disappear);
    if (state == State::Normal) PlayAnimation(ActionType::Idle);
    if (state != State::Die) return;
    PlayAnimation(ActionType::Die);
    dieCounter_.Redefine(SEEN_DEAD);
    // Tick doesn't advance this timer for the dead, so an effect left pending would play after a
    // revival.
    intervalTimer_.reset();
}

void Soldier::TakePlace() {
    // The offsets are added along the world's axes, not turned with the hero. Hero (10, 0, 5),
    // initPos (-2, 0, 1) and hitOffset_ (0, 0, -3) give (8, 0, 3), before the height is fitted to
    // the ground.
    SetBattlePosition(hero_.GetPosition() + initPos + randPos + hitOffset_);
    if (hitOffset_ == Vector3(0)) SetRotation(hero_.GetRotation(), Space::World);
}

void Soldier::ReturnToPlace() {
    // Ends a throw first, so that the model is back on the soldier. The offset which that adds is
    // wiped by the next line.
    Land();
    hitOffset_ = {0, 0, 0};
    TakePlace();
}

// Every frame.

void Soldier::Tick(float deltaTime) {
    if (IsDestroyed()) return;
    Unit::Tick(deltaTime);
    if (state_ == State::Die && dieCounter_.Increase(deltaTime)) Enter(State::Disappear);
    if (IsDead()) return;
    if (hero_.DoesArmyFollow() && !ClientBattleManager::Instance().BattleFinish) TakePlace();

    // The delay is tested last, so it runs down only while the soldier stands idle.
    if (IsClamor && !IsMoving && CheckAnimationPlaying(ActionType::Idle) && clamorRandomCounter_.Increase(deltaTime)) {
        PlayAnimation(ActionType::Clamor);
        IsClamor = false;
    }
    PlayWhatIsDue();
    if (offsetCounter_ && offsetCounter_->Increase(deltaTime)) {
        Land();
        PlayAnimation(ActionType::Run);
        // Faces its place: an offset of (0, 0, -3) gives the direction (0, 0, 1). A zero offset
        // has no direction and can't be normalized.
        if (hitOffset_ != Vector3(0)) SetRotation(glm::normalize(-hitOffset_), UP);
    }
    if (hitOffset_ != Vector3(0)) RunBack(deltaTime);
    if (intervalTimer_ && intervalTimer_->Increase(deltaTime)) PlayAttackGFX();
}

// Plays the run or idle clip if no clip plays, and the idle clip after a run. While the army moves, the run clip
// replaces every clip but that of an attack.
void Soldier::PlayWhatIsDue() {
    using enum Constant::ModelActionType;
    const ActionType due = IsMoving || hitOffset_ != Vector3(0) ? Run : Idle;
    const bool isFree = IsMoving || !animation_ || !animation_->IsPlaying() || CheckAnimationPlaying(Run);
    if (isFree && !CheckAnimationPlaying(due)) PlayAnimation(due);
}

void Soldier::PlayAnimation(ActionType actionType) {
    using enum Constant::ModelActionType;
    // The dying accept no clip but Die, and those that have disappeared accept none.
    if (!animation_ || state_ == State::Disappear || (state_ == State::Die && actionType != Die)) return;
    auto clip = actionsMap_.find(actionType);
    if (clip == actionsMap_.end()) return PlayAnimation(Idle);
    auto* clipState = StateOf(actionType);
    if (!clipState)
        return log::Error(
            Format("PlayAnimation Error !!! SoldierTemplate.Id : {0} ,Animation Name : {1} is Invalid !!! ",
                   template_->Id, clip->second));
    // Lets the attack finish. The endless counter keeps PlayAnimationEnd from starting the idle
    // clip afterwards; PlayWhatIsDue starts the run instead.
    if (actionType == Run && CheckAnimationPlaying(Attack)) return animationCounter_.Infinity();
    animation_->Play(clip->second);
    const bool returnsToIdle = actionType == Attack || actionType == Hit || actionType == SpecialHit ||
                               actionType == SpecialHit2 || actionType == Clamor;
    // After these clips, AnimationTick calls PlayAnimationEnd, which plays Idle. Idle, Run and Die
    // last until another clip replaces them.
    animationCounter_.Redefine(returnsToIdle ? clipState->Length() : Framework::Counter::INFINITE);
}

// Hits.

void Soldier::OnHit(int gethitEffectId) {
    auto* reaction = ConfigDataManager::Instance().GetBattleGethitEffectTemplate(gethitEffectId);
    // With three actions listed, IndexType 2 takes the last, while 3 falls back to Hit, as does an
    // unknown effect id.
    const bool isNamed = reaction && IndexType < int(reaction->SoldierGethitActionType.size());
    PlayAnimation(isNamed ? reaction->SoldierGethitActionType[IndexType] : ActionType::Hit);
    if (!reaction || reaction->SoldierGethitTrackActionName.empty() || !hitAnim_) return;
    const std::string& track = reaction->SoldierGethitTrackActionName;
    auto state = hitAnim_->State(track);
    if (!state) return;
    // A hit during a throw first settles the distance covered so far, so that the new track starts
    // from there.
    Land();
    offsetCounter_.emplace(state->Length());
    hitAnim_->Play(track);
}

void Soldier::Land() {
    // A set offsetCounter_ means that a throw is under way. Without one this does nothing, so
    // callers needn't check.
    if (!std::exchange(offsetCounter_, std::nullopt)) return;
    auto model = Model();
    if (!model || model->IsDestroyed()) return;
    // Must be measured before the soldier moves. With the soldier at (8, 0, 3) and the model at
    // (8, 0, 0), the offset grows by (0, 0, -3); then the soldier takes the model's position and
    // the model's local one is cleared.
    hitOffset_ += model->GetPosition() - GetPosition();
    SetPosition(model->GetPosition());
    if (hitAnim_) hitAnim_->Play("zero");
    model->SetRotation({}, Space::Self);
    model->SetPosition({0, 0, 0}, Space::Self);
}

void Soldier::RunBack(float deltaTime) {
    constexpr float IS_HOME = 0.01f;
    const float distance = glm::length(hitOffset_);
    const float left = distance < IS_HOME ? 0 : std::max(0.0f, distance - soldierGethitBackTime_ * deltaTime);
    // Needs a nonzero offset, which Tick checks. From a distance of 3, at speed 6 and a deltaTime
    // of 0.1, 2.4 is left, so the offset is scaled by 0.8.
    hitOffset_ *= left / distance;
    TakePlace();
    if (left == 0) PlayWhatIsDue();
}

// Attacks.

void Soldier::DoAttack(const std::shared_ptr<Unit>& target) {
    PlayAnimation(ActionType::Attack);
    if (!Config().ShowArmyGFX || IsDead()) return;
    gfxTarget_ = target;
    // Replaces a timer still running, so a new attack drops the pending effect of the last one.
    intervalTimer_.emplace(
        IntervalOf(isMelee_ ? template_->MeleeIntervalTimes : template_->RangedIntervalTimes, ActionType::Attack));
}

void Soldier::ResetAttackLazy() {
    const auto& kind = *template_;
    auto& random = engine::Current().GetRandom();
    attackLazy.Redefine(isMelee_ ? random.Float(kind.MeleeAttackLagFloor, kind.MeleeAttackLagCeiling)
                                 : random.Float(kind.RangedAttackLagFloor, kind.RangedAttackLagCeiling));
}

void Soldier::ResetAttackRound() {
    ResetAttackLazy();
    const float attack = GetAnimationLength(ActionType::Attack);
    const float clip = attack > 0 ? attack : GetAnimationLength(ActionType::Idle);
    // Reads the lag just drawn: a clip of 1.2, a lag of 0.3 and an after-lag of 0.5 make a round
    // of 2.
    attackRound.Redefine(clip + attackLazy.Total() +
                         (isMelee_ ? template_->MeleeAfterAttackLag : template_->RangedAfterAttackLag));
}

void Soldier::PlayAttackGFX() {
    intervalTimer_.reset();
    // The target is held weakly, so if it is gone by now, the effect is skipped.
    const auto target = gfxTarget_.lock();
    if (!target) return;
    PlayGFXAction(isMelee_ ? template_->MeleeGFXActionID : template_->RangedGFXActionID, {.Receivers = {{target}}});
}

}  // namespace Client::Battle::Unit
