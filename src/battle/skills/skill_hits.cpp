// Applies what a skill does to its targets: damage, healing, buffs and so on. These effects come in groups, one for
// each hit. If a group hits the skill's targets, an effect action (GFXAction) shows the hit, and each effect is applied
// when the action reaches its target. The effects of other groups are applied at once. A skill with several stages
// plays a single action for all groups; each stage applies the effects of one group.
#include "base/format.h"
#include "battle/battle_manager.h"
#include "battle/debug_battle.h"
#include "battle/gfx/gfx.h"
#include "battle/gfx/gfx_action.h"
#include "battle/skills/skill_helper.h"
#include "battle/units/battle_unit_manager.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleSkillEffectTemplate.h"

namespace Client::Battle {

using GameConfiguration::Constant, GameConfiguration::SkillTargetData;
using Unit::BattleUnit, Unit::BattleUnitManager, Unit::GFXCastReceiver;

namespace {

BattleUnit* TargetOf(const Report::BaseEffect& effect) {
    return BattleUnitManager::Instance().GetBattleUnit(effect.targetId);
}

// Whether the effect is damage, healing or a new buff, and comes from the skill itself and not from a buff.
bool IsHit(const Report::BaseEffect& effect) {
    using Id = Report::BaseEffect::EffectIdType;
    if (effect.effectIdType != Id::E_BaseSkill && effect.effectIdType != Id::E_SkillEffect) return false;
    return dynamic_cast<const Report::DamageEffect*>(&effect) || dynamic_cast<const Report::HealEffect*>(&effect) ||
           dynamic_cast<const Report::AddBuffEffect*>(&effect) || dynamic_cast<const Report::HealFailEffect*>(&effect);
}

const SkillTargetData& TargetData(const GameConfiguration::BattleSkillTemplate& skill) {
    static const SkillTargetData NONE;
    return skill.SkillTarget ? *skill.SkillTarget : NONE;
}

}  // namespace

void Skill::InitSkillHitInfo() {
    auto& target = TargetData(*template_);
    if (target.TargetNum == 1 || template_->IsMultiStageAttack)
        showType_ = ClientShowSkillAttackType::E_One;
    else if (target.AoeGfxStyle == Constant::AoeGfxStyleType::E_SingleEffect)
        showType_ = ClientShowSkillAttackType::E_AoeOneEffect;
    else if (target.AoeGfxStyle == Constant::AoeGfxStyleType::E_MultiBallistic)
        showType_ = ClientShowSkillAttackType::E_AoeMultiBallistic;
    else
        showType_ = ClientShowSkillAttackType::E_AoeDefault;

    for (size_t i = 0; i < hitGroups_.size(); ++i) {
        auto& group = hitGroups_[i];
        for (auto& report : group.Reports) group.IsCreateSkillGFX |= IsHit(*report.Effect);
        template_->IsMultiStageAttack ? AddSegment(i) : CheckTargets(group);
    }
}

// If one target doesn't fit the skill, the whole group is applied without an effect action.
void Skill::CheckTargets(HitGroup& group) const {
    for (auto& report : group.Reports) {
        auto* target = TargetOf(*report.Effect);
        group.IsCreateSkillGFX &= target && SkillHelper::SkillTargetIsCorrect(TargetData(*template_), caster_, *target);
    }
    for (auto& report : group.Reports) report.HasReceiver = group.IsCreateSkillGFX;
}

// Adds the group's receivers to segments_ as the next stage of the skill, unless the group hits nothing.
void Skill::AddSegment(size_t group) {
    for (auto& report : hitGroups_[group].Reports)
        report.HasReceiver = IsHit(*report.Effect) && TargetOf(*report.Effect);
    if (hitGroups_[group].IsCreateSkillGFX) segments_.push_back(ReceiversOf(group));
}

Skill::Receivers Skill::ReceiversOf(size_t group) {
    Receivers receivers;
    auto& reports = hitGroups_[group].Reports;
    for (size_t i = 0; i < reports.size(); ++i)
        if (reports[i].HasReceiver)
            receivers.push_back({.UnitReceiver = TargetOf(*reports[i].Effect)->Reference(),
                                 .ClientEffectGroupKey = int(group),
                                 .CerIndex = int(i)});
    return receivers;
}

void Skill::SetCasterRotation() {
    if (!template_->FaceTarget) return;
    std::optional<base::Vector3> point;
    if (showType_ == ClientShowSkillAttackType::E_AoeOneEffect ||
        showType_ == ClientShowSkillAttackType::E_AoeMultiBallistic)
        point = SkillHelper::GetAoeSkillCenterPos(SkillHelper::GetAoeSkillTargetList(caster_, TargetData(*template_)));
    else if (runningHitGroup_ < hitGroups_.size())
        for (auto& report : hitGroups_[runningHitGroup_].Reports)
            if (auto* target = TargetOf(*report.Effect); target && !point) point = target->GetPosition();
    if (point) caster_.SetRotationH(*point - caster_.GetPosition());
}

// Returns null if no effect action shows the group.
Skill::GFXActionRef Skill::PlayHitGroup(HitGroup& group) {
    SetCasterRotation();
    caster_.BattleArmyGFXTarget.reset();
    if (!group.IsCreateSkillGFX) return nullptr;

    auto* skillEffect = ConfigDataManager::Instance().GetBattleSkillEffectTemplate(group.Reports[0].Effect->effectId);
    auto* target = skillEffect ? skillEffect->EffectTarget.get() : &TargetData(*template_);
    if (showType_ == ClientShowSkillAttackType::E_One && target &&
        target->TargetType == Constant::SkillTargetType::E_Enemy)
        caster_.BattleArmyGFXTarget = TargetOf(*group.Reports[0].Effect)->Reference();
    caster_.SoldierNeedAttack(caster_.GetSoldierAttackStartTime(template_->ActionType));

    const int action = skillEffect && skillEffect->GFXActionID >= 1 ? skillEffect->GFXActionID : template_->GFXActionId;
    Unit::GFXCasts casts = HitsOn(ReceiversOf(runningHitGroup_), &Skill::GFXHit);
    casts.ReachAll = !AddAnchor(casts.Receivers);
    DebugBattle::Instance().GfxActionID = action;
    return caster_.TryPlayGFXAction(action, std::move(casts));
}

// If the skill shows one effect for all targets, inserts a first receiver that only marks the place of this effect. A
// hit on it counts for the whole group. Returns whether the skill is of this kind.
bool Skill::AddAnchor(Receivers& receivers) const {
    if (showType_ != ClientShowSkillAttackType::E_AoeOneEffect) return false;
    if (auto place = SkillHelper::GetAoeSkillCenter(TargetData(*template_).TargetFilterType, receivers))
        receivers.insert(receivers.begin(), {.UnitReceiver = place, .IsFake = true});
    return true;
}

Skill::GFXActionRef Skill::StartMultistageHits() {
    DebugBattle::Instance().Run(DebugBattle::PlayMultistageAttack);
    Receivers receivers;  // each unit once
    for (auto& segment : segments_)
        for (auto& receiver : segment)
            if (std::none_of(receivers.begin(), receivers.end(),
                             [&](auto& known) { return known.UnitReceiver == receiver.UnitReceiver; }))
                receivers.push_back({.UnitReceiver = receiver.UnitReceiver});
    if (!receivers.empty() && TargetData(*template_).TargetType == Constant::SkillTargetType::E_Enemy)
        caster_.BattleArmyGFXTarget = std::static_pointer_cast<BattleUnit>(receivers[0].UnitReceiver);
    caster_.SoldierNeedAttack(caster_.GetSoldierAttackStartTime(template_->ActionType));
    Unit::GFXCasts casts = HitsOn(std::move(receivers), &Skill::MultistageAttackGFXHit);
    casts.ReachAll = true;
    DebugBattle::Instance().GfxActionID = template_->GFXActionId;
    auto action = caster_.PlayGFXAction(template_->GFXActionId, std::move(casts));
    SetCasterRotation();
    return action;
}

Unit::GFXCasts Skill::HitsOn(Receivers receivers, HitHandler onHit) {
    return {.Receivers = std::move(receivers), .OnHit = Told(onHit), .OnEffect = Told(&Skill::Highlight)};
}

void Skill::GFXHit(const GFXCastReceiver& receiver, int, int) {
    const int key = receiver.ClientEffectGroupKey;
    if (key >= 0)
        Show(hitGroups_[key].Reports[receiver.CerIndex]);
    else if (receiver.IsFake && runningHitGroup_ < hitGroups_.size())
        ShowRest(hitGroups_[runningHitGroup_]);
}

// If the report has more stages than the action, the remaining ones hit together with the action's last one.
void Skill::MultistageAttackGFXHit(const GFXCastReceiver& receiver, int count, int index) {
    const auto stages = int(segments_.size());
    if (index < stages)
        for (auto& due : Receivers(segments_[index]))
            if (due.UnitReceiver == receiver.UnitReceiver) GFXHit(due);
    if (count != index + 1 || stages <= count) return;
    BattleLog::DebugLogError(
        base::Format("多段攻击技能ID [ {0} ] 的攻击数据段数超过GFX段数，技能和GFX数据核对下！", template_->Id));
    BattleLog::DebugLogError(base::Format("服务器下发的段数为 ：{0}", stages));
    BattleLog::DebugLogError(base::Format("GFXAction段数为 ：{0}", count));
    for (int stage = count; stage < stages; ++stage)
        for (auto& due : Receivers(segments_[stage])) GFXHit(due);
}

void Skill::Show(HitReport& report) {
    if (std::exchange(report.IsFinish, true)) return;
    ++effectsLeft_;
    Battle().PlayBeside(PlayEffect(*report.Effect));
}

engine::Routine Skill::PlayEffect(const Report::BaseEffect& effect) {
    co_await Battle().PlayHit(effect, *this);
    --effectsLeft_;
}

void Skill::ShowRest(HitGroup& group) {
    for (auto& report : group.Reports) Show(report);
}

bool Skill::AreHitsOver(const HitGroup& group) {
    return std::all_of(group.Reports.begin(), group.Reports.end(),
                       [](auto& report) { return report.IsFinish || !report.HasReceiver; });
}

}  // namespace Client::Battle
