/*
 * Decides which units a skill may affect, by comparing their camp and identity with the caster's,
 * and finds the place for an area effect. GetAoeSkillTargetList applies the camp rule to the
 * living units, and GetAoeSkillCenterPos turns such a list into a mean position. Both forms of
 * GetAoeSkillCenter put a place into a newly created unit, so that an effect action can treat it
 * like any other receiver. No state is kept here between calls.
 */
#include "battle/skills/skill_helper.h"

#include "battle/units/battle_unit_manager.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleSkillEffectTemplate.h"

namespace Client::Battle {

using GameConfiguration::Constant, GameConfiguration::BattleSceneTemplate, GameConfiguration::BattleSceneAOEGFXInfo;
using Unit::BattleUnit, Unit::BattleUnitManager;

// Camps are compared relative to the caster, so one rule serves both sides. E_Friend leaves out
// the caster and E_Alliance includes it; a type not listed here fits nobody.
bool SkillHelper::SkillTargetIsCorrect(const SkillTargetData& skillTarget, const BattleUnit& caster,
                                       const BattleUnit& target) {
    const bool isOurs = target.Camp() == caster.Camp();
    switch (skillTarget.TargetType) {
        case Constant::SkillTargetType::E_Self:
            return &target == &caster;
        case Constant::SkillTargetType::E_Friend:
            return isOurs && &target != &caster;
        case Constant::SkillTargetType::E_Alliance:
            return isOurs;
        case Constant::SkillTargetType::E_Enemy:
            return !isOurs;
        default:
            return false;
    }
}

bool SkillHelper::IsSkillTarget(int skillID, int skillEffectID, const BattleUnit& caster, const BattleUnit& target) {
    auto& tables = ConfigDataManager::Instance();
    // A template without target data fits nobody, so the null pointer is never followed.
    auto fits = [&](auto& skillTarget) { return skillTarget && SkillTargetIsCorrect(*skillTarget, caster, target); };
    auto* skill = tables.GetBattleSkillTemplate(skillID);
    auto* effect = tables.GetBattleSkillEffectTemplate(skillEffectID);
    // Either rule is enough: if the skill aims at enemies but this effect aims at friends, a
    // friend still counts as a target.
    return (skill && fits(skill->SkillTarget)) || (effect && fits(effect->EffectTarget));
}

std::vector<BattleUnit*> SkillHelper::GetAoeSkillTargetList(BattleUnit& caster, const SkillTargetData& skillTarget) {
    // The caster is returned without the check for death that the other target types get.
    if (skillTarget.TargetType == Constant::SkillTargetType::E_Self) return {&caster};
    std::vector<BattleUnit*> targets;
    for (auto& unit : BattleUnitManager::Instance().GetAllBattleUnits())
        if (!unit->IsDead() && SkillTargetIsCorrect(skillTarget, caster, *unit)) targets.push_back(unit.get());
    return targets;
}

base::Vector3 SkillHelper::GetAoeSkillCenterPos(std::span<BattleUnit* const> units) {
    base::Vector3 sum(0);
    for (auto* unit : units) sum += unit->GetPosition();
    return units.empty() ? sum : sum / float(units.size());
}

// A filter other than E_All and E_OnlyFront gets the back place. The result is null if the scene's
// record lacks the chosen place.
static const BattleSceneAOEGFXInfo* PlaceOf(const BattleSceneTemplate& scene, Constant::SkillPosFilterType filter,
                                            PlayerUIPosType side) {
    const bool isUp = side == PlayerUIPosType::E_Up;
    switch (filter) {
        case Constant::SkillPosFilterType::E_All:
            return (isUp ? scene.AOEGFXUpMiddle : scene.AOEGFXDownMiddle).get();
        case Constant::SkillPosFilterType::E_OnlyFront:
            return (isUp ? scene.AOEGFXUpFront : scene.AOEGFXDownFront).get();
        default:
            return (isUp ? scene.AOEGFXUpBack : scene.AOEGFXDownBack).get();
    }
}

std::shared_ptr<Unit::Unit> SkillHelper::GetAoeSkillCenter(Constant::SkillPosFilterType filter,
                                                           std::span<const Unit::GFXCastReceiver> receivers) {
    if (receivers.empty()) return nullptr;
    auto place = BattleUnitManager::Instance().CreateBattleFakeUnit();
    auto scene = Scene::SceneManager::Instance().GetCurScene<Scene::BattleScene>();
    auto* record = scene ? scene->BattleSceneTemplate() : nullptr;
    auto unit = std::dynamic_pointer_cast<BattleUnit>(receivers[0].UnitReceiver);
    // The first receiver decides the side for the whole group; one that isn't a BattleUnit counts
    // as the lower side.
    const auto side = unit ? unit->PlayerUIPosType() : PlayerUIPosType::E_Down;
    // Without a battle scene, its record or the place, the unit is still returned, but stays where
    // it was created.
    if (auto* info = record ? PlaceOf(*record, filter, side) : nullptr) {
        place->SetBattlePosition(info->EPos());
        place->SetEulerAngles(info->EEulerAngles(), Framework::Space::World);
    }
    return place;
}

std::shared_ptr<Unit::Unit> SkillHelper::GetAoeSkillCenter(std::span<BattleUnit* const> units) {
    if (units.empty()) return nullptr;
    auto place = BattleUnitManager::Instance().CreateBattleFakeUnit();
    place->SetBattlePosition(GetAoeSkillCenterPos(units));
    // A mean position has no direction of its own, so the first unit lends its rotation.
    place->SetRotation(units[0]->GetRotation(), Framework::Space::World);
    return place;
}

}  // namespace Client::Battle
