// A viewer in which artists look at effect actions (GFXActionTemplate): one unit plays an action against another. The
// scene's data names the action and the units; both can be changed on the screen, and ReloadGFXAction plays it again.
#pragma once

#include "app/viewers/viewer.h"
#include "battle/battle_camera.h"
#include "battle/units/soldier.h"
#include "engine/routine.h"

namespace Client {

class GFXActionViewer final : public Viewer {
public:
    using ActionType = Battle::Unit::Unit::ActionType;

    int BattleSceneId = 0;
    bool isHeroBattleUnit = false;  // whether the attacker is a hero or a soldier
    bool isMeleeSoldier = false;
    int AttackerHeroId = 0;
    int AttackerSoldierId = 0;
    int DefenderHeroId = 0;
    ActionType AttackerAction = ActionType::Skill;
    int GFXActionId = 0;

    void ReloadGFXAction();

protected:
    std::vector<Framework::IModule*> Modules() const override;
    void Begin() override;
    void Run() override;
    void OnGui() override;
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

    std::shared_ptr<BattleCamera> camera_;
    Framework::ResourceGroupRef sceneGroup_, unitGroup_;
    base::Vector3 centre_{0, 0, 0};  // of the battle scene
    std::optional<Pair> shown_;
    std::shared_ptr<Battle::Unit::BattleUnit> hero_, defender_;
    std::shared_ptr<Battle::Unit::Soldier> soldier_;
};

}  // namespace Client
