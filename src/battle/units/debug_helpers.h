// What developers see of the units of a battle.
#pragma once

#include "battle/units/soldier.h"

namespace Client::Battle::Unit {

// How a soldier is, as fields of its object.
class SoldierDebugHelper final : public engine::Component {
public:
    int IndexType = 0;
    bool IsMoving = false;

    void ResetHelper(const Soldier& soldier);
};

// As long as it is there, every hero carries its id and place.
class UnitLabels final : public engine::Component {
protected:
    void OnGui() override;
};

}  // namespace Client::Battle::Unit
