// Shows how a buff passes from one unit to another: something flies between them, and then the buff is the other's.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle {

class StealBuffProcessor {
public:
    static StealBuffProcessor& Instance() { return engine::Current().Service<StealBuffProcessor>(); }

    // Finishes the removal when the buff has arrived; at once when nobody gains it.
    void StartSealBuff(ClientEffectReport& removal, Unit::BattleUnit& startUnit);
    void Update(float deltaTime);
    void Clear();

private:
    struct StealBuff {
        ClientEffectReport* removal;
        std::shared_ptr<Unit::BattleUnit> endUnit;
        float speed;
        Framework::Counter flight;
        Unit::GFXRef gfx;
    };
    static void Land(ClientEffectReport& removal, Unit::BattleUnit& endUnit);

    std::vector<StealBuff> stealBuffs_;
};

}  // namespace Client::Battle
