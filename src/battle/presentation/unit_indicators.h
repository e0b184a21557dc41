// Marks the hero whose turn it is.
#pragma once

#include "battle/units/battle_unit.h"

namespace Client::Battle {

class BattleUnitIndicatorManager {
public:
    static BattleUnitIndicatorManager& Instance() { return engine::Current().Service<BattleUnitIndicatorManager>(); }
    BattleUnitIndicatorManager();

    void LoadGFX(const Framework::ResourceGroupRef& group);
    void ShowRootGFX(int64_t unitId);
    void HideRootGFX();
    // Called at the end of slow motion. Hides only unitGFX_, the marker on a bone of the acting hero.
    void Finish();
    void Clear();

private:
    std::map<CampType, std::shared_ptr<Framework::ResourceGameObject>> unitRootIndicatorDic_;
    std::shared_ptr<Framework::ResourceGameObject> unitGFX_;
};

}  // namespace Client::Battle
