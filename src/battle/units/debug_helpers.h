// Debug displays of a battle's units.
#pragma once

#include "battle/units/soldier.h"

namespace Client::Battle::Unit {

// Shows a soldier's state as fields of a component.
class SoldierDebugHelper final : public engine::Component {
public:
    int IndexType = 0;
    bool IsMoving = false;

    void ResetHelper(const Soldier& soldier);
};

// While this component exists, each hero is labelled with its id and position.
class UnitLabels final : public engine::Component {
protected:
    void OnGui() override;
};

}  // namespace Client::Battle::Unit
