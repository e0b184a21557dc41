// By what skills are known during a battle.
#pragma once

#include "base/common.h"

namespace GameConfiguration {
struct BattleSkillTemplate;
}

namespace Client::Battle {

struct BattleSkillKey {
    int SkillGroupID = 0;
    int SkillGroupIndex = 0;  // in the group, from 0
};

// Whatever is missing on the way to a skill is logged, and there is none.
std::optional<int> SkillIdOf(BattleSkillKey key);
GameConfiguration::BattleSkillTemplate* FindSkill(BattleSkillKey key);  // its record

}  // namespace Client::Battle
