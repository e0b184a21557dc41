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
    friend auto operator<=>(const BattleSkillKey&, const BattleSkillKey&) = default;
};

// The skill's record. Whatever is missing on the way to it is logged, and there is none.
GameConfiguration::BattleSkillTemplate* FindSkill(BattleSkillKey key);

// One release of it.
struct SkillIdentificationStruct {
    BattleSkillKey Key;
    int SkillIndex = 0;
};

}  // namespace Client::Battle
