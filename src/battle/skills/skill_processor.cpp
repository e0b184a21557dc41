#include "battle/skills/skill_processor.h"

namespace Client::Battle {

Skill& SkillProcessor::CreateSkill(const Report::SkillReleaseEvent& release) {
    return *skills_.emplace_back(std::make_shared<Skill>(release, caster_));
}

Skill* SkillProcessor::Find(const ByUID& skills, int64_t gfxActionUID) {
    auto skill = skills.find(gfxActionUID);
    return skill == skills.end() ? nullptr : skill->second;
}

// The skills themselves stay with their unit: the playback may be in the middle of them.
void SkillProcessor::Destroy() {
    for (auto& skill : std::vector(skills_)) skill->Destroy();
    skillGFXActionDic_.clear();
    skillExtraGFXActionUIDDic_.clear();
}

}  // namespace Client::Battle
