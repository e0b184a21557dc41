#include "battle/skills/skill_key.h"

#include "base/format.h"
#include "base/log.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleSkillTemplate.h"
#include "config/tables/SkillGroupTemplate.h"

namespace Client::Battle {

GameConfiguration::BattleSkillTemplate* FindSkill(BattleSkillKey key) {
    auto missing = [](const char* what, int id) {
        base::log::Error(base::Format("{0}: {1} is invalid !!!", what, id));
        return nullptr;
    };
    auto& tables = ConfigDataManager::Instance();
    auto* group = tables.GetSkillGroupTemplate(key.SkillGroupID);
    if (!group) return missing("Skill Group ID", key.SkillGroupID);
    if (key.SkillGroupIndex < 0 || key.SkillGroupIndex >= int(group->SkillIds.size()))
        return missing("Skill Group Index", key.SkillGroupIndex);
    const int id = group->SkillIds[key.SkillGroupIndex];
    auto* skill = tables.GetBattleSkillTemplate(id);
    return skill ? skill : missing("Skill ID", id);
}

}  // namespace Client::Battle
