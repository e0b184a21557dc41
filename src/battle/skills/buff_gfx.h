// Buffs with the same effect action show it once, for as long as one of them lasts.
#pragma once

#include "battle/units/unit.h"

namespace Client::Battle::Unit {
class BattleUnit;
}

namespace Client::Battle {

class BuffGFX {
public:
    explicit BuffGFX(Unit::BattleUnit& owner) : owner_(owner) {}

    bool PlayBuffGFXAction(int gfxActionID, int64_t gfxActionUID, bool disableGFXCastPlay);  // false: it is shown
    void StopBuffGFXAction(int gfxActionID);
    void Collect(int64_t gfxActionUID, const Unit::GFXRef& hitGFX);  // what its hit leaves on the unit
    void Clear();

private:
    struct BuffGFXInfo {
        int64_t UID;
        int Counter = 1;  // buffs that show it
        Unit::GFXRef HitGFX;
    };
    Unit::BattleUnit& owner_;
    std::unordered_map<int, BuffGFXInfo> infos_;     // by action
    std::unordered_map<int64_t, int> actionsByUID_;  // until they hit
};

}  // namespace Client::Battle
