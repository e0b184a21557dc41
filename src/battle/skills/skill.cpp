#include "battle/skills/skill.h"

#include "battle/battle_manager.h"
#include "battle/debug_battle.h"
#include "battle/gfx/gfx.h"
#include "battle/gfx/gfx_action.h"
#include "battle/playback/round_processor.h"
#include "battle/units/battle_unit_manager.h"
#include "config/config_data_manager.h"
#include "config/tables/SkillGroupTemplate.h"

namespace Client::Battle {

using GameConfiguration::Constant;
using GFXProcessor::GFXExtendID, GFXProcessor::GFXManager, GFXProcessor::GFXAction::GFXActionManager;

Skill::Skill(SkillIdentificationStruct id, Unit::BattleUnit& caster)
    : SIdS(id), caster_(caster), template_(FindSkill(id.Key)) {}

bool Skill::IsMelee() const {
    return template_ && template_->RangeType == Constant::SkillRangeType::Melee;
}

// One that isn't configured shows nothing; what it does is done all the same.
void Skill::CastSkill(ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER) {
    Clear();
    cber_ = &cber;
    triggerSkillCER_ = triggerSkillCER;
    isFinished_ = false;
    needFinish_ = true;
    auto& watchdog = DebugBattle::Instance();
    watchdog.SkillID = template_ ? template_->Id : -1;
    watchdog.CurRunningSkill = weak_from_this();
    watchdog.Run(DebugBattle::CastSkill);

    caster_.ClearCollectedGFX();
    if (!template_) return Finish();
    if (template_->Type == Constant::SkillType::E_ComboSkill) --cber.RootNodeCBER->ComboSkillCastCount;
    InitSkillHitInfo();
    if (hitGroups_.empty()) return Finish();
    StartCast();
}

void Skill::StartCast() {
    const auto clip = template_->ActionType;
    if (template_->UIFlyTextShow)
        caster_.ShowNumber(Constant::DamageNumType::SkillName, 0, SIdS.Key.SkillGroupID, SIdS.Key.SkillGroupIndex, "");
    actionInterval_.emplace(caster_.GetActionIntervalTime(clip, 0));
    if (template_->ExtraGFXActionId1 > 0) extraActions_[0].wait.emplace(caster_.GetActionIntervalTime(clip, 1));
    if (template_->ExtraGFXActionId2 > 0) extraActions_[1].wait.emplace(caster_.GetActionIntervalTime(clip, 2));
    waitAnimFinish_.emplace(caster_.GetAnimationLength(clip));
    caster_.PlayAnimation(clip);
    SetCasterRotation();
}

void Skill::Tick(float deltaTime) {
    if (isFinished_) return;
    ClientBattleManager::Instance().RunningSkillID = template_->Id;
    auto isDue = [&](std::optional<Framework::Counter>& wait) {
        if (!wait || !wait->Increase(deltaTime)) return false;
        wait.reset();
        return true;
    };
    if (isDue(actionInterval_)) StartHits();
    if (isDue(extraActions_[0].wait)) PlayExtraGFXAction(extraActions_[0], template_->ExtraGFXActionId1);
    if (isDue(extraActions_[1].wait)) PlayExtraGFXAction(extraActions_[1], template_->ExtraGFXActionId2);
    if (isDue(waitAnimFinish_) && waitActionForFinish_) NeedFinish();
}

// Extra actions only show something on the caster.
void Skill::PlayExtraGFXAction(ExtraAction& extra, int gfxActionID) {
    extra.uid = GFXExtendID::Instance().GetGFXExtendID();
    gfxActionUIDList_.push_back(extra.uid);
    caster_.AddGFXAtionUID(extra.uid);
    caster_.GetSkillPorcessor().SetSkillExtraGFXActionUIDInfo(extra.uid, *this);
    extra.action = caster_.PlayGFXAction(gfxActionID, extra.uid, false, true);
}

void Skill::EndExtraActions() {
    for (auto& gfx : std::exchange(extraCastGFXList_, {})) GFXManager::Instance().DestroyGFX(gfx);
    for (auto& extra : extraActions_) {
        extra.wait.reset();
        if (!extra.action) continue;
        caster_.GetSkillPorcessor().ClearSkillExtraGFXActionUIDDicInfo(extra.uid);
        GFXActionManager::Instance().DestroyGFXAction(std::exchange(extra.action, nullptr));
    }
}

void Skill::FinishWhenActionIsOver() {
    if (waitAnimFinish_)
        waitActionForFinish_ = true;
    else
        NeedFinish();
}

void Skill::NeedFinish() {
    if (!std::exchange(needFinish_, false)) return;
    EndExtraActions();
    caster_.GetSkillPorcessor().AddNeedFinishSkillID(SIdS);
}

// A melee skill is over when its caster has come to the target and, unless it stays there for the next one, is home.
void Skill::Finish() {
    if (isFinished_) return;
    if (template_ && template_->Type == Constant::SkillType::E_ActiveSkill) caster_.SyncBattleUnitCD(0, CoolDownMax);
    if (caster_.IsInCastMeleeSkillState() && caster_.MeleeSkill() == this) {
        if (!caster_.IsMoveToReallyFinished()) {
            needWaitMeleeMoveToReallyFinished_ = true;
            return;
        }
        auto& events = cber_->BaseClientUnitReport->GetClientBattleEventProcessor();
        if (events.CheckMeleeSkillFinishIsNeedMoveBack(triggerSkillCER_)) return caster_.StartMeleeSkillStateMove();
    }
    isFinished_ = true;
    needFinish_ = false;
    EndExtraActions();
    caster_.RemoveGFXActionUIDs(gfxActionUIDList_);
    DebugBattle::Instance().CurRunningSkill.reset();
    caster_.FinishCastSkill(*cber_);
    ResumeTriggeringSkill();
}

void Skill::MeleeMoveToReallyFinished() {
    if (std::exchange(needWaitMeleeMoveToReallyFinished_, false)) Finish();
}

void Skill::ResumeTriggeringSkill() {
    auto* trigger = std::exchange(triggerSkillCER_, nullptr);
    auto* release = trigger && trigger->DependentCBER ? trigger->DependentCBER->SkillRelease() : nullptr;
    auto* caster = release ? Unit::BattleUnitManager::Instance().GetBattleUnit(release->unitId) : nullptr;
    if (!caster) return;
    auto* skill = caster->GetSkillPorcessor().GetRunningSkill({release->skillGroupId, release->skillGroupIndex});
    if (!skill) return;
    skill->TriggerSkillPause = false;
    --skill->TriggerSkillCount;
    skill->RunNextSkillHitEffectGroupInfo();
}

// It may be in the middle of what ended the battle, so its lists stay.
void Skill::Destroy() {
    EndExtraActions();
    isFinished_ = true;
}

void Skill::Clear() {
    EndExtraActions();
    needWaitMeleeMoveToReallyFinished_ = waitActionForFinish_ = TriggerSkillPause = false;
    TriggerSkillCount = 0;
    waitAnimFinish_.reset();
    actionInterval_.reset();
    hitGroups_.clear();
    runningHitGroup_ = 0;
    gfxCastReceiversDic_.clear();
    segments_.clear();
}

}  // namespace Client::Battle
