// Walking in, and the run of a melee skill: to its target, where it casts, and back home.
#include "battle/debug_battle.h"
#include "battle/units/army.h"
#include "battle/units/battle_unit.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleConstConfig.h"
#include "config/tables/BattleSkillTemplate.h"

namespace Client::Battle::Unit {

using namespace base;

void BattleUnit::StartBeginMove(float beginMoveTime) {
    // Walking 6 units in 1.5 seconds gives a speed of 4. beginMoveTime has to be above 0.
    beginMoveSpeed_ = glm::distance(bornPose_.position, originPose_.position) / beginMoveTime;
    SetArmyMoveAndRotateFlag(true);
}

// Steps along the fixed line between the two poses without checking for arrival, so the walk lasts
// until FinishBeginMove. The test for a zero way is needed since normalizing a zero vector gives
// NaN.
void BattleUnit::BeginMove(float deltaTime) {
    const Vector3 way = originPose_.position - bornPose_.position;
    if (way != Vector3(0)) SetBattlePosition(GetPosition() + glm::normalize(way) * (deltaTime * beginMoveSpeed_));
    if (!CheckAnimationPlaying(ActionType::Run)) PlayAnimation(ActionType::Run);
}

void BattleUnit::FinishBeginMove() {
    PlayAnimation(ActionType::Idle);
    SetArmyMoveAndRotateFlag(false);
    StandIn(originPose_);
    PlayAnimation(ActionType::Clamor);
    if (battleArmy_) battleArmy_->SetIsClamor(true);
}

// A hero that still stands before its last target casts at once.
void BattleUnit::StartCastMeleeSkillState(BattleUnit& skillTarget, Battle::Skill& meleeSkill,
                                          ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER) {
    // Compared before the new target is stored below. EndMeleeSkill keeps the old target, while
    // ClearMeleeSkillMoveInfo drops it, so a hero that has run home runs again.
    const bool isThere = meleeSkillTarget_.lock().get() == &skillTarget;
    needFinishSkill_ = false;
    isInCastMeleeSkillState_ = true;
    isMoveToReallyFinished_ = false;
    phaseType_ = PhaseType::E_MoveTo;
    meleeSkillTarget_ = std::static_pointer_cast<BattleUnit>(skillTarget.shared_from_this());
    meleeSkill_ = meleeSkill.shared_from_this();
    // Both reports are held as plain pointers and must live until CastMeleeSkill has used them,
    // which can be many frames later.
    cber_ = &cber;
    triggerSkillCER_ = triggerSkillCER;
    castSkillTimer_.reset();
    if (!isThere) return StartMeleeSkillStateMove();
    CastMeleeSkill();
    targetPos_ = GetPosition();
    ArriveThere();
}

void BattleUnit::StartMeleeSkillStateMove() {
    auto& config = *ConfigDataManager::Instance().BattleConstConfigRef;
    if (phaseType_ == PhaseType::E_MoveTo) {
        auto target = meleeSkillTarget_.lock();
        if (!target) return;
        // A target at x = 10 that faces -x, with a cast distance of 2, gives x = 8.
        MeleeSkillRunToPos(target->GetPosition() + target->GetOriginDirection() * config.MeleeSkillCastDistance);
        // The cast fades in while the hero still runs.
        auto* skill = meleeSkill_->Template();
        auto fade = animCrossFadeTimeDic_.find(skill ? skill->ActionType : ActionType::None);
        const float fadeTime = fade == animCrossFadeTimeDic_.end() ? 0 : fade->second;
        // MeleeSkillRunToPos has just set the run's total, so this must follow it. A run of 1.2
        // seconds with a fade of 0.2 casts after 1 second; a run shorter than the fade gives 0.
        castSkillTimer_.emplace(std::max(0.0f, meleeSkillMoveTimer_.Total() - fadeTime));
        return SetArmyMoveAndRotateFlag(true);
    }
    // A dead hero doesn't run home. The next MeleeSkillMoveUpdate finishes the skill, since it
    // handles needFinishSkill_ before it checks for death.
    if (isDead_) {
        needFinishSkill_ = true;
        ClearMeleeSkillMoveInfo();
        return SetArmyMoveAndRotateFlag(false);
    }
    MeleeSkillRunToPos(originPose_.position);
    SetArmyMoveAndRotateFlag(true);
}

void BattleUnit::MeleeSkillRunToPos(const Vector3& target) {
    const Vector3 position = GetPosition();
    targetPos_ = {target.x, position.y, target.z};
    const float distance = glm::distance(position, targetPos_);
    const float speed = ConfigDataManager::Instance().BattleConstConfigRef->MeleeSkillMoveSpeed;
    meleeSkillMoveTimer_.Redefine(speed > 0 ? distance / speed : 0);
    targetDir_ = distance > 0 ? (targetPos_ - position) / distance : Vector3(0);
    SetRotation(targetDir_, UP);
    IsMoving = true;
    PlayAnimation(ActionType::Run);
}

void BattleUnit::MeleeSkillMoveUpdate(float deltaTime) {
    // The local copy keeps the skill alive if Finish leads to a new cast that replaces
    // meleeSkill_.
    if (std::exchange(needFinishSkill_, false) && meleeSkill_) std::shared_ptr(meleeSkill_)->Finish();
    if (isDead_ || !isInCastMeleeSkillState_ || !IsMoving) return;
    using enum Constant::ModelActionType;
    bool isPlaying = false;
    for (auto action : {Run, Attack, Skill, Attack01, Attack02, Skill01, Skill02})
        isPlaying |= CheckAnimationPlaying(action);
    if (!isPlaying) PlayAnimation(Run);
    // Checked before arrival, so with no fade time the skill is still cast before
    // MeleeMoveToReallyFinished is called.
    if (castSkillTimer_ && castSkillTimer_->Increase(deltaTime)) CastMeleeSkill();

    auto& watchdog = DebugBattle::Instance();
    watchdog.IsMoving = !meleeSkillMoveTimer_.Increase(deltaTime);
    if (!watchdog.IsMoving) return ArriveThere();
    const float speed = ConfigDataManager::Instance().BattleConstConfigRef->MeleeSkillMoveSpeed;
    SetBattlePosition(GetPosition() + targetDir_ * (speed * deltaTime));
}

// The timer is cleared first, since EndMeleeSkill casts while it is set; a call to it from within
// CastSkill would otherwise cast again.
void BattleUnit::CastMeleeSkill() {
    castSkillTimer_.reset();
    std::shared_ptr(meleeSkill_)->CastSkill(*cber_, triggerSkillCER_);
}

void BattleUnit::ArriveThere() {
    IsMoving = false;
    SetEulerAngle(originPose_.eulerY);
    TryPlayIdle();
    SetBattlePosition(targetPos_);
    SetArmyMoveAndRotateFlag(false);
    // The phase is switched before the skill is told, so a StartMeleeSkillStateMove called from
    // there takes the way back.
    if (phaseType_ == PhaseType::E_MoveTo) {
        phaseType_ = PhaseType::E_MoveBack;
        isMoveToReallyFinished_ = true;
        std::shared_ptr(meleeSkill_)->MeleeMoveToReallyFinished();
    } else {
        needFinishSkill_ = true;
        ClearMeleeSkillMoveInfo();
    }
}

// meleeSkill_ is left set because the update that follows still has to call Finish on it.
void BattleUnit::ClearMeleeSkillMoveInfo() {
    isMoveToReallyFinished_ = isInCastMeleeSkillState_ = false;
    meleeSkillTarget_.reset();
    cber_ = nullptr;
    triggerSkillCER_ = nullptr;
    castSkillTimer_.reset();
}

// Leaves the cast wherever the hero is. What the skill does is done all the same.
void BattleUnit::EndMeleeSkill() {
    if (castSkillTimer_) CastMeleeSkill();
    if (std::exchange(IsMoving, false)) DebugBattle::Instance().IsMoving = false;
    // Clearing needFinishSkill_ keeps the next update from finishing the skill a second time.
    needFinishSkill_ = isInCastMeleeSkillState_ = false;
    if (meleeSkill_) std::shared_ptr(meleeSkill_)->Finish();
}

}  // namespace Client::Battle::Unit
