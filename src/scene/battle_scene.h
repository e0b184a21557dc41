// The scene of a battle: its model, the positions of units and soldiers, and the lighting.
#pragma once

#include "config/tables/BattleSceneConfig.h"
#include "config/tables/BattleSceneTemplate.h"
#include "scene/scene_manager.h"
#include "scene/scene_render_manager.h"

namespace Client {

// The side of the screen on which a unit fights.
enum class PlayerUIPosType { E_Null = -1, E_Down, E_Up };

}  // namespace Client

namespace Client::Scene {

class BattleScene final : public BaseScene {
public:
    using UnitPosition = GameConfiguration::BattleUnitPosInfo;
    using SoldierPosition = GameConfiguration::SoldierPosInfo;

    int BattleSceneID() const { return battleSceneId_; }
    const GameConfiguration::BattleSceneTemplate* BattleSceneTemplate() const;
    base::Ref<engine::Transform> BattleUnitRootT;  // all units stand below it

    void Init(int id) override;
    void LoadModelFinish() override;
    void Destroy() override;

    // Returns where a unit stands. Positions 0 to 5 belong to E_Down, 6 to 11 to E_Up; returns nullptr for a position
    // of the other side.
    const UnitPosition* GetBattleUnitPos(PlayerUIPosType side, int position) const;
    // Returns the point from which a unit walks to its position. `position` is the unit's position plus 12, because the
    // configuration lists these points after the 12 positions.
    const UnitPosition* GetBattleUnitBeginMovePos(int position) const;
    // The number and positions of the soldiers around a hero; fewer if SceneManager::highQuality is false.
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
