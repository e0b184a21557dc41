// Buffs with the same effect action share one instance of it, which lasts as long as one of these buffs.
#pragma once

#include "battle/units/unit.h"

namespace Client::Battle::Unit {
class BattleUnit;
}

namespace Client::Battle {

class BuffGFX {
public:
    explicit BuffGFX(Unit::BattleUnit& owner) : owner_(owner) {}

    // Returns false if the action is shown already or doesn't exist.
    bool PlayBuffGFXAction(int gfxActionID, bool disableGFXCastPlay);
    void StopBuffGFXAction(int gfxActionID);
    void Clear();

private:
    struct BuffGFXInfo {
        int Counter = 1;                    // buffs that share the action
        std::vector<Unit::GFXRef> Effects;  // effects to be destroyed with the last buff
    };
    static void End(const BuffGFXInfo& info);

    Unit::BattleUnit& owner_;
    std::unordered_map<int, std::shared_ptr<BuffGFXInfo>> infos_;  // by action id
};

}  // namespace Client::Battle
