/*
 * Keeps the heroes of a battle by id, advances them and shares one set of hit animations among the
 * soldiers. A unit leaves the map before it is destroyed and is held until the end of the frame,
 * so code still running in it can return. Soldiers have to be registered with AddAnim before the
 * clips arrive, because ShareClips goes through the list once per load.
 */
#include "battle/units/battle_unit_manager.h"

#include "battle/units/soldier.h"
#include "engine/keep.h"

namespace Client::Battle::Unit {

using Framework::ResourceManager;

BattleUnit& BattleUnitManager::CreateBattleUnit(int64_t id) {
    auto& unit = battleUnits_[id];
    if (!unit) {
        unit = std::make_shared<BattleUnit>();
        unit->ID = id;
    }
    return *unit;
}

void BattleUnitManager::AddBattleUnit(const UnitRef& unit) {
    DestoryBattleUnit(unit->ID);
    battleUnits_[unit->ID] = unit;
}

BattleUnit* BattleUnitManager::GetBattleUnit(int64_t id) const {
    auto* unit = battleUnits_.Find(id);
    return unit ? unit->get() : nullptr;
}

std::vector<BattleUnitManager::UnitRef> BattleUnitManager::GetAllBattleUnits() const {
    std::vector<UnitRef> units;
    for (auto& [id, unit] : battleUnits_) units.push_back(unit);
    return units;
}

void BattleUnitManager::DestoryBattleUnit(int64_t id) {
    auto* found = battleUnits_.Find(id);
    if (!found) return;
    // The copy is needed because removing the entry ends what found points to. With the entry gone
    // first, a lookup made during Destroy no longer finds the unit.
    UnitRef unit = *found;
    battleUnits_.Remove(id);
    engine::KeepThisFrame(unit);
    unit->Destroy();
}

void BattleUnitManager::InitBattlePos() {
    for (auto& [id, unit] : battleUnits_) unit->InitBattlePos();
}

void BattleUnitManager::Update(float deltaTime) {
    // The loop runs over a copy, so a Tick may add or destroy units. One that an earlier Tick
    // destroyed is still in the copy and is skipped.
    for (auto& unit : GetAllBattleUnits()) {
        if (unit->IsDestroyed()) continue;
        unit->Tick(deltaTime * Speed);
        unit->SetAnimationSpeed(Speed);
    }
}

void BattleUnitManager::AddAnim(const std::shared_ptr<Soldier>& soldier) {
    soldierList_.push_back(soldier);
}

void BattleUnitManager::InitSoldierAnim() {
    waitLoad_ = true;
    resource_ =
        ResourceManager::Instance().LoadAsync("prefabs/character/troop/soldierAnim",
                                              [this](const Framework::ResourceRef& resource) { ShareClips(resource); });
}

// For each place in the formation, the asset has an Animation component with the clips of the soldier there.
void BattleUnitManager::ShareClips(const Framework::ResourceRef& resource) {
    auto* asset = dynamic_cast<engine::SceneObject*>(resource->Asset());
    if (!asset) return;
    const auto players = asset->GetAllBelow<engine::Animation>(true);
    for (auto& weak : soldierList_) {
        auto soldier = weak.lock();
        if (!soldier || !soldier->Model()) continue;
        auto& animation = soldier->Model()->QarnGameObject()->GetOrAdd<engine::Animation>();
        // IndexType 2 takes the clips of the third component. An index past the end adds none, and
        // a component that already has clips keeps just those.
        if (animation.Clips().empty() && soldier->IndexType < int(players.size()))
            for (auto& clip : players[soldier->IndexType]->Clips()) animation.AddClip(clip.clip, clip.name);
        soldier->SetHitAnim(animation);
    }
}

void BattleUnitManager::UnloadResource() {
    waitLoad_ = false;
    if (resource_) ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
}

std::shared_ptr<Unit> BattleUnitManager::CreateBattleFakeUnit() {
    return battleFakeUnitList_.emplace_back(std::make_shared<Unit>());
}

// A callback of one of these units may have ended the battle, so they are kept until the end of the frame.
void BattleUnitManager::Clear() {
    // Emptying the list first means that code run by Destroy finds no places left.
    for (auto& place : std::exchange(battleFakeUnitList_, {})) {
        if (auto* child = place->GetChildByIndex(0)) place->DetachChild(child);
        place->Destroy();
        engine::KeepThisFrame(place);
    }
    for (auto& [id, unit] : std::exchange(battleUnits_, {})) {
        engine::KeepThisFrame(unit);
        unit->Destroy();
    }
    soldierList_.clear();
}

}  // namespace Client::Battle::Unit
