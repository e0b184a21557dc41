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

// Both return nothing if the group, the index or the skill doesn't exist, and log which.
std::optional<int> SkillIdOf(BattleSkillKey key);
GameConfiguration::BattleSkillTemplate* FindSkill(BattleSkillKey key);

}  // namespace Client::Battle
