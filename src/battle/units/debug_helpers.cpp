/*
 * Copies a soldier's state into component fields when ResetHelper is called, and draws a label for
 * each unit through the main camera.
 */
#include "battle/units/debug_helpers.h"

#include "base/describe.h"
#include "battle/units/battle_unit_manager.h"
#include "engine/graphics/camera.h"

namespace Client::Battle::Unit {

void SoldierDebugHelper::ResetHelper(const Soldier& soldier) {
    IndexType = soldier.IndexType;
    IsMoving = soldier.IsMoving;
}

void UnitLabels::OnGui() {
    auto* camera = engine::Camera::Main();
    if (!camera) return;
    for (auto& unit : BattleUnitManager::Instance().GetAllBattleUnits()) {
        const base::Vector3 place = camera->WorldToScreen(unit->GetPosition());
        // A place behind the camera has a z below 0 and could still project onto the screen, so it
        // gets no label.
        if (place.z > 0) unit->DebugDraw(place);
    }
}

DESCRIBE(SoldierDebugHelper, "Client.Battle.Unit.SoldierDebugHelper") {
    type.base<engine::Component>();
    MEMBERS(IndexType, IsMoving);
}

DESCRIBE(UnitLabels, "Client.Battle.Unit.UnitLabels") {
    type.base<engine::Component>();
}

}  // namespace Client::Battle::Unit
