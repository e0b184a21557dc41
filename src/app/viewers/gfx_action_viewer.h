// A scene for those who make effect actions: one unit plays an action against another. What to show stands in the
// scene's data, and can be changed on the screen; ReloadGFXAction plays it again.
#pragma once

#include "app/viewers/viewer_game.h"
#include "battle/battle_camera.h"
#include "battle/units/soldier.h"
#include "engine/routine.h"

namespace Client {

class GFXActionViewer final : public engine::Component {
public:
    using ActionType = Battle::Unit::Unit::ActionType;

    int BattleSceneId = 0;
    bool isHeroBattleUnit = false;  // who attacks: a hero, or a soldier
    bool isMeleeSoldier = false;
    int AttackerHeroId = 0;
    int AttackerSoldierId = 0;
    int DefenderHeroId = 0;
    ActionType AttackerAction = ActionType::Skill;
    int GFXActionId = 0;

    void ReloadGFXAction();

protected:
    void OnStart() override;
    void OnUpdate() override;
    void OnGui() override;
    void OnLateUpdate() override { game_->LateUpdate(); }
    void OnDestroy() override;

private:
    struct Pair {
        int attacker, defender;
        bool isHero, isMelee;
        bool operator==(const Pair&) const = default;
    };
    void MakeScene();
    void MakeUnits();
    void PlaceUnits();
    void RemoveUnits();
    engine::Routine DelayPlay();

    std::unique_ptr<ViewerGame> game_;
    bool isRunning_ = false;
    std::shared_ptr<BattleCamera> camera_;
    Framework::ResourceGroupRef sceneGroup_, unitGroup_;
    base::Vector3 centre_{0, 0, 0};  // of the scene
    std::optional<Pair> shown_;
    std::shared_ptr<Battle::Unit::BattleUnit> hero_, defender_;
    std::shared_ptr<Battle::Unit::Soldier> soldier_;
};

}  // namespace Client
