// Where a battle happens: who stands where, and in what light.
#pragma once

#include "config/tables/BattleSceneConfig.h"
#include "config/tables/BattleSceneTemplate.h"
#include "scene/scene_manager.h"
#include "scene/scene_render_manager.h"

namespace Client {

// The side of the screen on which somebody fights.
enum class PlayerUIPosType { E_Null = -1, E_Down, E_Up };

}  // namespace Client

namespace Client::Scene {

class BattleScene final : public BaseScene {
public:
    using UnitPosition = GameConfiguration::BattleUnitPosInfo;
    using SoldierPosition = GameConfiguration::SoldierPosInfo;

    int BattleSceneID() const { return battleSceneId_; }
    const GameConfiguration::BattleSceneTemplate* BattleSceneTemplate() const;
    base::Ref<engine::Transform> BattleUnitRootT;  // units stand below it

    void Init(int id) override;
    void LoadModelFinish() override;
    void Destroy() override;

    // Where a unit stands: the positions 0 to 5 are below, 6 to 11 above. None for a position of the other side.
    const UnitPosition* GetBattleUnitPos(PlayerUIPosType side, int position) const;
    // From where it walks in: 12 more than its position.
    const UnitPosition* GetBattleUnitBeginMovePos(int position) const;
    // The soldiers around a hero; weak devices show fewer.
    int GetArmySize() const;
    const SoldierPosition* GetSoldierPosInfoByIndexType(int index) const;

    void ApplyBattleSceneRenderParam();
    void SwitchNextDayLight();
    void ChangeRenderParamSpeed(float speed);

private:
    int battleSceneId_ = 0;
    std::shared_ptr<BattleSceneRenderParam> renderParam_;
};

}  // namespace Client::Scene
