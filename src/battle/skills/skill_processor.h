// The skills of one unit: one for each release that the report tells of, kept to the end of the battle.
#pragma once

#include "battle/skills/skill.h"

namespace Client::Battle {

class SkillProcessor {
public:
    explicit SkillProcessor(Unit::BattleUnit& caster) : caster_(caster) {}

    Skill& CreateSkill(const Report::SkillReleaseEvent& release);

    // Whose effect actions those with a UID are; none for others.
    void SetSkillGFXActionInfo(int64_t gfxActionUID, Skill& skill) { skillGFXActionDic_[gfxActionUID] = &skill; }
    Skill* GetSkillByGFXActionUID(int64_t gfxActionUID) const { return Find(skillGFXActionDic_, gfxActionUID); }
    void SetSkillExtraGFXActionUIDInfo(int64_t gfxActionUID, Skill& skill) {
        skillExtraGFXActionUIDDic_[gfxActionUID] = &skill;
    }
    Skill* GetSkillExtraGFXActionUIDInfoSkill(int64_t gfxActionUID) const {
        return Find(skillExtraGFXActionUIDDic_, gfxActionUID);
    }
    void ClearSkillExtraGFXActionUIDDicInfo(int64_t gfxActionUID) { skillExtraGFXActionUIDDic_.erase(gfxActionUID); }

    void Destroy();
    void Forget() { skills_.clear(); }  // once nobody plays them any more: they hold their units

private:
    using ByUID = std::unordered_map<int64_t, Skill*>;
    static Skill* Find(const ByUID& skills, int64_t gfxActionUID);

    Unit::BattleUnit& caster_;
    std::vector<std::shared_ptr<Skill>> skills_;
    ByUID skillGFXActionDic_, skillExtraGFXActionUIDDic_;
};

}  // namespace Client::Battle
