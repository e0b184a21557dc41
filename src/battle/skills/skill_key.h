// Reports identify a skill by its group and its index in that group.
#pragma once

#include "base/common.h"

namespace GameConfiguration {
struct BattleSkillTemplate;
}

namespace Client::Battle {

struct BattleSkillKey {
    int SkillGroupID = 0;
    int SkillGroupIndex = 0;  // from 0
};

// Both return nothing if the group or the index doesn't exist, FindSkill also if the skill doesn't. They log which.
std::optional<int> SkillIdOf(BattleSkillKey key);
GameConfiguration::BattleSkillTemplate* FindSkill(BattleSkillKey key);

}  // namespace Client::Battle
