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

    bool PlayBuffGFXAction(int gfxActionID, bool disableGFXCastPlay);  // false: it is shown
    void StopBuffGFXAction(int gfxActionID);
    void Clear();

private:
    struct BuffGFXInfo {
        int Counter = 1;                    // buffs that show it
        std::vector<Unit::GFXRef> Effects;  // which may be endless
    };
    static void End(const BuffGFXInfo& info);

    Unit::BattleUnit& owner_;
    std::unordered_map<int, std::shared_ptr<BuffGFXInfo>> infos_;  // by action
};

}  // namespace Client::Battle
