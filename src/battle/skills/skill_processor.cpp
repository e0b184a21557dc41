#include "battle/skills/skill_processor.h"

#include "engine/keep.h"

namespace Client::Battle {

Skill& SkillProcessor::CreateSkill(const Report::SkillReleaseEvent& release) {
    return *skills_.emplace_back(std::make_shared<Skill>(release, caster_));
}

Skill* SkillProcessor::Find(const ByUID& skills, int64_t gfxActionUID) {
    auto skill = skills.find(gfxActionUID);
    return skill == skills.end() ? nullptr : skill->second;
}

// Skills may be in the middle of what ended the battle.
void SkillProcessor::Destroy() {
    for (auto& skill : std::exchange(skills_, {})) {
        skill->Destroy();
        engine::KeepThisFrame(skill);
    }
    skillGFXActionDic_.clear();
    skillExtraGFXActionUIDDic_.clear();
}

}  // namespace Client::Battle
