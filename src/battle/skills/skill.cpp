#include "battle/skills/skill.h"

#include "battle/battle_manager.h"
#include "battle/debug_battle.h"
#include "battle/gfx/gfx.h"
#include "battle/gfx/gfx_action.h"
#include "battle/skills/melee_run.h"
#include "battle/units/battle_unit_manager.h"

namespace Client::Battle {

using engine::Routine;
using GameConfiguration::Constant;
using GFXProcessor::GFXManager, GFXProcessor::GFXAction::GFXActionManager;

Skill::Skill(const Report::SkillReleaseEvent& release, Unit::BattleUnit& caster)
    : release_(release), caster_(caster), template_(FindSkill({release.skillGroupId, release.skillGroupIndex})) {
    for (auto& effects : release.effectGroups) {
        if (effects->effects.empty()) continue;
        auto& group = hitGroups_.emplace_back();
        for (auto& effect : effects->effects) group.Reports.push_back({effect.get()});
    }
}

// A skill without a template shows nothing, but PlayRest applies its effects all the same.
Routine Skill::Play(bool isTriggerSkill) {
    if (!template_) co_return;
    auto* enemy = WhomToRunTo(isTriggerSkill);
    if (enemy) co_await RunToTarget(caster_, *enemy, template_->ActionType);
    co_await Cast();
    if (template_->Type == Constant::SkillType::E_ActiveSkill) caster_.SyncBattleUnitCD(0, release_.coolDownMax);
    if (!enemy) co_return;
    co_await Battle().Until([this] { return !caster_.IsMoving; });
    if (Battle().CheckMeleeSkillFinishIsNeedMoveBack(caster_, isTriggerSkill)) co_await RunHome(caster_);
}

// Returns null if the caster stays where it is: if the skill is ranged or has no target, if the caster is dead, or if
// the skill was triggered in the middle of another melee skill of the caster.
Unit::BattleUnit* Skill::WhomToRunTo(bool isTriggerSkill) const {
    if (template_->RangeType != Constant::SkillRangeType::Melee || caster_.IsDead()) return nullptr;
    if (isTriggerSkill && caster_.MeleeSkillTarget.lock()) return nullptr;
    return Unit::BattleUnitManager::Instance().GetBattleUnit(release_.skillTargetId);
}

// Plays one hit group after the other. The next one starts when the hits are over and the skills that they triggered
// have been cast.
Routine Skill::Cast() {
    auto& watchdog = DebugBattle::Instance();
    watchdog.SkillID = template_->Id;
    watchdog.Run(DebugBattle::CastSkill);
    caster_.GetHighlight().ForgetGFX();
    if (template_->Type == Constant::SkillType::E_ComboSkill) --Battle().ComboSkillCastCount;
    if (hitGroups_.empty()) co_return;
    InitSkillHitInfo();

    const auto clip = template_->ActionType;
    isCasting_ = true;
    ClientBattleManager::Instance().RunningSkillID = template_->Id;
    if (template_->UIFlyTextShow)
        caster_.ShowNumber(Constant::DamageNumType::SkillName, 0, release_.skillGroupId, release_.skillGroupIndex, "");
    caster_.PlayAnimation(clip);
    SetCasterRotation();
    Battle().PlayBeside(PlayExtraGFXAction(template_->ExtraGFXActionId1, 1));
    Battle().PlayBeside(PlayExtraGFXAction(template_->ExtraGFXActionId2, 2));
    const double clipEnd = Battle().Now() + caster_.GetAnimationLength(clip);
    const bool wasDead = caster_.IsDead();

    co_await Battle().Seconds(caster_.GetActionIntervalTime(clip, 0));
    const bool isMultistage = template_->IsMultiStageAttack;  // one effect action then plays the hits of all groups
    auto action = isMultistage ? StartMultistageHits() : nullptr;
    for (; runningHitGroup_ < hitGroups_.size(); ++runningHitGroup_) {
        auto& group = hitGroups_[runningHitGroup_];
        if (!isMultistage) {
            action = PlayHitGroup(group);
            watchdog.Run(DebugBattle::PlayHitEffectGroup);
        }
        // Waits until all hits of the group are over, the effect action has ended, or the caster has died during a
        // melee skill.
        co_await Battle().UntilShown([&] {
            const bool isCutShort = caster_.IsDead() && !wasDead && caster_.MeleeSkillTarget.lock();
            return AreHitsOver(group) || !action || !action->IsPlaying() || isCutShort;
        });
        ShowRest(group);
        co_await Battle().Until([this] { return TriggerSkillCount == 0; });
        ClientBattleManager::Instance().RunningSkillID = template_->Id;  // a triggered skill may have changed it
    }
    co_await Battle().Seconds(float(clipEnd - Battle().Now()));
    EndCast();
}

Routine Skill::PlayExtraGFXAction(int gfxActionID, int interval) {
    if (gfxActionID < 1) co_return;
    co_await Battle().Seconds(caster_.GetActionIntervalTime(template_->ActionType, interval));
    if (!isCasting_) co_return;
    extraActions_.push_back(caster_.PlayGFXAction(gfxActionID, {.Receivers = {{caster_.Reference()}},
                                                                .OnCastEffect = Told(&Skill::KeepUntilEnd),
                                                                .OnEffect = Told(&Skill::Highlight)}));
}

// An effect may finish loading after the cast has ended.
void Skill::KeepUntilEnd(const Unit::GFXRef& gfx) {
    if (!isCasting_) return GFXManager::Instance().DestroyGFX(gfx);
    extraCastGFXList_.push_back(gfx);
}

void Skill::Highlight(const Unit::GFXRef& gfx) {
    if (isCasting_) caster_.GetHighlight().Collect(gfx);
}

void Skill::EndCast() {
    isCasting_ = false;
    for (auto& gfx : std::exchange(extraCastGFXList_, {})) GFXManager::Instance().DestroyGFX(gfx);
    for (auto& action : std::exchange(extraActions_, {})) GFXActionManager::Instance().DestroyGFXAction(action);
}

Routine Skill::PlayRest() {
    for (auto& group : hitGroups_) ShowRest(group);
    co_await Battle().Until([this] { return effectsLeft_ == 0; });
}

// Keeps the hit groups: a hit of this skill may have ended the battle, and the skill is then still looping over them.
void Skill::Destroy() {
    EndCast();
}

Skill& SkillProcessor::CreateSkill(const Report::SkillReleaseEvent& release) {
    return *skills_.emplace_back(std::make_shared<Skill>(release, caster_));
}

// The skills stay in the list, because playback may still be running one of them.
void SkillProcessor::Destroy() {
    for (auto& skill : std::vector(skills_)) skill->Destroy();
}

}  // namespace Client::Battle
