#include "battle/skills/skill_processor.h"

#include "battle/battle_manager.h"
#include "battle/units/battle_unit_manager.h"
#include "engine/keep.h"

namespace Client::Battle {

// A melee skill runs to its target first, unless it answers something in the middle of another one.
void SkillProcessor::CastSkill(ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER) {
    auto& release = *cber.SkillRelease();
    Skill& skill = CreateSkill({release.skillGroupId, release.skillGroupIndex});
    skill.CoolDownMax = release.coolDownMax;
    const bool isInPlace = !skill.IsMelee() || (caster_.IsInCastMeleeSkillState() && cber.IsTriggerSkill);
    auto* target = isInPlace ? nullptr : Unit::BattleUnitManager::Instance().GetBattleUnit(release.skillTargetId);
    if (target)
        caster_.StartCastMeleeSkillState(*target, skill, cber, triggerSkillCER);
    else
        skill.CastSkill(cber, triggerSkillCER);
}

Skill& SkillProcessor::CreateSkill(BattleSkillKey key) {
    auto& releases = skillDic_[key];
    releases.push_back(std::make_shared<Skill>(SkillIdentificationStruct{key, int(releases.size())}, caster_));
    return *releases.back();
}

Skill* SkillProcessor::GetRunningSkill(BattleSkillKey key) const {
    auto releases = skillDic_.find(key);
    if (releases == skillDic_.end()) return nullptr;
    for (auto& skill : releases->second)
        if (!skill->IsFinished()) return skill.get();
    return nullptr;
}

void SkillProcessor::Tick(float deltaTime) {
    for (size_t i = 0; i < needFinishSkillList_.size(); ++i) {
        auto [key, index] = needFinishSkillList_[i];
        std::shared_ptr(skillDic_[key][index])->Finish();
    }
    needFinishSkillList_.clear();

    std::vector<std::shared_ptr<Skill>> running;
    for (auto& [key, releases] : skillDic_)
        for (auto& skill : releases)
            if (!skill->IsFinished()) running.push_back(skill);
    for (auto& skill : running) {
        if (ClientBattleManager::Instance().BattleFinish) return;
        skill->Tick(deltaTime);
    }
}

Skill* SkillProcessor::GetSkillByGFXActionUID(int64_t gfxActionUID) const {
    auto skill = skillGFXActionDic_.find(gfxActionUID);
    return skill == skillGFXActionDic_.end() ? nullptr : skill->second;
}

Skill* SkillProcessor::GetSkillExtraGFXActionUIDInfoSkill(int64_t gfxActionUID) const {
    auto skill = skillExtraGFXActionUIDDic_.find(gfxActionUID);
    return skill == skillExtraGFXActionUIDDic_.end() ? nullptr : skill->second;
}

// Skills may be in the middle of what ended the battle.
void SkillProcessor::Destroy() {
    for (auto& [key, releases] : skillDic_)
        for (auto& skill : releases) {
            skill->Destroy();
            engine::KeepThisFrame(skill);
        }
    skillDic_.clear();
    needFinishSkillList_.clear();
    skillGFXActionDic_.clear();
    skillExtraGFXActionUIDDic_.clear();
}

}  // namespace Client::Battle
