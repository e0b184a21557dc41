// Finds the targets of skills, and the place at which an area skill's effect is shown.
#pragma once

#include "battle/units/battle_unit.h"
#include "config/tables/SkillTargetData.h"

namespace Client::Battle::SkillHelper {

using GameConfiguration::SkillTargetData;

bool SkillTargetIsCorrect(const SkillTargetData& skillTarget, const Unit::BattleUnit& caster,
                          const Unit::BattleUnit& target);
bool IsSkillTarget(int skillID, int skillEffectID, const Unit::BattleUnit& caster, const Unit::BattleUnit& target);
std::vector<Unit::BattleUnit*> GetAoeSkillTargetList(Unit::BattleUnit& caster, const SkillTargetData& skillTarget);
base::Vector3 GetAoeSkillCenterPos(std::span<Unit::BattleUnit* const> units);  // the mean position; zero without units
// Creates a unit without a model, at which one effect is shown for all receivers. It stands where the scene places area
// effects on their side for this `filter`. Returns null without receivers.
std::shared_ptr<Unit::Unit> GetAoeSkillCenter(GameConfiguration::Constant::SkillPosFilterType filter,
                                              std::span<const Unit::GFXCastReceiver> receivers);
// The same, but the unit stands at the mean position of `units`.
std::shared_ptr<Unit::Unit> GetAoeSkillCenter(std::span<Unit::BattleUnit* const> units);

}  // namespace Client::Battle::SkillHelper
