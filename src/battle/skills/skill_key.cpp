/*
 * Turns the group and index from a report into a skill ID, and that into the skill's table record.
 * FindSkill builds on SkillIdOf, and a lookup that fails is logged once, at the step that failed.
 */
#include "battle/skills/skill_key.h"

#include "base/format.h"
#include "base/log.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleSkillTemplate.h"
#include "config/tables/SkillGroupTemplate.h"

namespace Client::Battle {

// Returns nullopt so that SkillIdOf can log and give up in one statement.
static std::nullopt_t LogMissing(const char* what, int id) {
    base::log::Error(base::Format("{0}: {1} is invalid !!!", what, id));
    return std::nullopt;
}

std::optional<int> SkillIdOf(BattleSkillKey key) {
    auto* group = ConfigDataManager::Instance().GetSkillGroupTemplate(key.SkillGroupID);
    if (!group) return LogMissing("Skill Group ID", key.SkillGroupID);
    // In a group of three skills, indices 0 to 2 pass and 3 is refused.
    if (key.SkillGroupIndex < 0 || key.SkillGroupIndex >= int(group->SkillIds.size()))
        return LogMissing("Skill Group Index", key.SkillGroupIndex);
    return group->SkillIds[key.SkillGroupIndex];
}

GameConfiguration::BattleSkillTemplate* FindSkill(BattleSkillKey key) {
    const auto id = SkillIdOf(key);
    auto* skill = id ? ConfigDataManager::Instance().GetBattleSkillTemplate(*id) : nullptr;
    // If there is no id, SkillIdOf has already logged the reason.
    if (id && !skill) LogMissing("Skill ID", *id);
    return skill;
}

}  // namespace Client::Battle
