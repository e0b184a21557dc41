// Whom a skill concerns, and where the effect of one that hits many is shown.
#pragma once

#include "battle/units/battle_unit.h"
#include "config/tables/SkillTargetData.h"

namespace Client::Battle::SkillHelper {

using GameConfiguration::SkillTargetData;

bool SkillTargetIsCorrect(const SkillTargetData& skillTarget, const Unit::BattleUnit& caster,
                          const Unit::BattleUnit& target);
bool IsSkillTarget(int skillID, int skillEffectID, const Unit::BattleUnit& caster, const Unit::BattleUnit& target);
std::vector<Unit::BattleUnit*> GetAoeSkillTargetList(Unit::BattleUnit& caster, const SkillTargetData& skillTarget);
base::Vector3 GetAoeSkillCenterPos(std::span<Unit::BattleUnit* const> units);  // the mean; zero for none
// A place on the scene, as a unit; none without receivers.
std::shared_ptr<Unit::Unit> GetAoeSkillCenter(GameConfiguration::Constant::SkillPosFilterType filter,
                                              std::span<const Unit::GFXCastReceiver> receivers);
std::shared_ptr<Unit::Unit> GetAoeSkillCenter(std::span<Unit::BattleUnit* const> units);  // in their midst

}  // namespace Client::Battle::SkillHelper
