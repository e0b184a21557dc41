// The skills of one unit: one for each release or failure that the report tells of, kept to the end of the battle.
#pragma once

#include "battle/skills/skill.h"

namespace Client::Battle {

class SkillProcessor {
public:
    explicit SkillProcessor(Unit::BattleUnit& caster) : caster_(caster) {}

    void CastSkill(ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER);
    void Tick(float deltaTime);

    Skill& CreateSkill(BattleSkillKey key);
    Skill* GetRunningSkill(BattleSkillKey key) const;  // the oldest that is not finished
    void AddNeedFinishSkillID(SkillIdentificationStruct id) { needFinishSkillList_.push_back(id); }  // at the next Tick

    // Whose effect actions those with a UID are.
    void SetSkillGFXActionInfo(int64_t gfxActionUID, Skill& skill) { skillGFXActionDic_[gfxActionUID] = &skill; }
    Skill* GetSkillByGFXActionUID(int64_t gfxActionUID) const;
    void SetSkillExtraGFXActionUIDInfo(int64_t gfxActionUID, Skill& skill) {
        skillExtraGFXActionUIDDic_[gfxActionUID] = &skill;
    }
    Skill* GetSkillExtraGFXActionUIDInfoSkill(int64_t gfxActionUID) const;
    void ClearSkillExtraGFXActionUIDDicInfo(int64_t gfxActionUID) { skillExtraGFXActionUIDDic_.erase(gfxActionUID); }

    void Destroy();

private:
    Unit::BattleUnit& caster_;
    std::map<BattleSkillKey, std::vector<std::shared_ptr<Skill>>> skillDic_;
    std::vector<SkillIdentificationStruct> needFinishSkillList_;
    std::unordered_map<int64_t, Skill*> skillGFXActionDic_;
    std::unordered_map<int64_t, Skill*> skillExtraGFXActionUIDDic_;
};

}  // namespace Client::Battle
