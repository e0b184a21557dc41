/*
 * Checks that a battle scene finds its tables, loads its model, sets its light and knows the
 * places of units and soldiers. The fixture fills the shared tables with battle 7, which refers to
 * scene 1 and its model "field", and empties them afterwards. Show sends a scene through the
 * SceneManager and polls until the model has been delivered. Tests of the picture write the asset
 * files they need before calling it, or leave them out to see how the scene copes. The lookup of
 * places needs only Init, without a model.
 */
#include "scene/battle_scene.h"

#include "config/config_data_manager.h"
#include "config/tables/SceneTemplate.h"
#include "resources/back_ends.h"
#include "resources/resource_modules.h"
#include "tests/engine/assets/asset_folder.h"

namespace Client::Scene {
namespace {

using namespace base;
using namespace GameConfiguration;

class BattleSceneTest : public engine::AssetTest {
protected:
    BattleSceneTest() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        SceneRenderManager::Instance().Init();
        AddScene(1, "field");
        auto battle = MakeShared<GameConfiguration::BattleSceneTemplate>();
        battle->Id = 7;
        battle->SceneTemplateID = 1;
        for (int i = 0; i < 24; ++i) {
            auto& position = battle->BattleUnitPosInfos.emplace_back(MakeShared<BattleUnitPosInfo>());
            // The first twelve indexes run backwards, so a lookup that took the index for the
            // place in the list would be caught. PosX tells the place: index 5 belongs to entry 6
            // and has X 6, while from 12 on both are equal.
            position->PosIndex = Constant::ScenePosIndexType(i < 12 ? 11 - i : i);
            position->PosX = float(i);
        }
        tables.BattleSceneTemplates.Add(battle);
        auto soldiers = MakeShared<BattleSceneConfig>();
        for (int i = 0; i < 5; ++i) {
            auto soldier = MakeShared<SoldierPosInfo>();
            soldier->Index = Constant::BattleSceneSoldierPosType(i);
            soldier->X = float(i);
            soldiers->SoldierPosInfo.push_back(soldier);
            // Only soldiers 1 and 3 go into the short list, so the two lists differ in length as
            // well as in content.
            if (i % 2) soldiers->SoldierPosInfoLow.push_back(soldier);
        }
        tables.BattleSceneConfigRef = soldiers;
    }
    // The tables outlive the test, so its records have to be removed before the next one adds its
    // own.
    ~BattleSceneTest() override { tables.Release(); }

    void AddScene(int id, const char* path) {
        auto record = MakeShared<SceneTemplate>();
        record->Id = id;
        record->ModelPath = path;
        tables.SceneTemplates.Add(record);
    }
    // Shows the scene and waits for its model.
    void Show(std::shared_ptr<BattleScene> scene) {
        bool isLoaded = false;
        // The 7 is the Id of the battle, which leads to scene 1 through SceneTemplateID. The
        // callback writes to a local variable, so Show must not return before it has run.
        scenes.CreateScene(scene, 7, nullptr, [&](std::shared_ptr<Framework::Model>) {
            isLoaded = true;
            EXPECT_FALSE(scene->BattleUnitRootT) << "the caller comes before the scene's own preparations";
        });
        Await([&] {
            // Called on each poll, so that the agent can hand over the model while the test waits.
            ResourceAgent::Instance().Update();
            return isLoaded;
        });
    }

    ConfigDataManager& tables = ConfigDataManager::Instance();
    SceneManager& scenes = SceneManager::Instance();
};

TEST_F(BattleSceneTest, ShowsItsModelInItsLight) {
    // The root of the units lies one level deeper than the other parts, so it can't be found by
    // looking at direct children only.
    Write("field.template.json", R"({"position": [1, 2, 3], "children": [
        {"name": "location"}, {"name": "far", "children": [{"name": "battleunitroot"}]},
        {"name": "LightParam", "components": [{"type": "LightParamBehaviour", "param": [{"$asset": "day"}]}]}]})");
    Write("day.data.json", R"({"type": "LightParam", "shadow": {"ShadowDistance": 33}})");
    auto scene = std::make_shared<BattleScene>();
    Show(scene);
    EXPECT_EQ(scenes.GetCurScene<BattleScene>(), scene);
    EXPECT_EQ(scene->SceneModel()->QarnGameObject()->Name(), "Client.Scene.BattleScene");
    EXPECT_EQ(scene->BattleUnitRootT->Path(), "Client.Scene.BattleScene/field/far/battleunitroot");
    EXPECT_EQ(scene->BattleUnitRootT->Position(), Vector3(1, 2, 3));
    // The 33 comes from the asset "day", so it shows that the model's LightParam was not just
    // found but applied.
    EXPECT_EQ(engine::QualitySettings::Get().shadowDistance, 33);
    EXPECT_FALSE(log.Has(LogLevel::Error, ""));

    // The next scene replaces this one, even if it can't be shown itself.
    Ref<engine::SceneObject> object = scene->SceneModel()->QarnGameObject();
    // There is no battle 8 in the tables. The old scene is cleared away all the same: its object
    // is destroyed, which the Ref shows by turning false, and its lighting is no longer current.
    scenes.CreateScene(std::make_shared<BattleScene>(), 8);
    EXPECT_TRUE(!object && !SceneRenderManager::Instance().Param());
    EXPECT_TRUE(log.Has(LogLevel::Error, "BattleSceneTemplate ID : 8 is invalid!!!"));
    scenes.DestroyScene();
    EXPECT_FALSE(scenes.GetCurScene<BattleScene>());
}

TEST_F(BattleSceneTest, MakesDoWithoutItsParts) {
    // No asset is written here, so the model can't be loaded. The callback still comes, or Show
    // would not end, and the scene supplies a BattleUnitRootT of its own accord.
    auto scene = std::make_shared<BattleScene>();
    Show(scene);
    EXPECT_TRUE(log.Has(LogLevel::Error, "_sceneTemplate.ModelPath : field is invalid !!!"));
    EXPECT_TRUE(log.Has(LogLevel::Warning, "Failed to Find GameObject name \"battleunitroot\" from BattleScene."));
    EXPECT_TRUE(log.Has(LogLevel::Error, "Failed to Find GameObject name \"location\" from BattleScene."));
    EXPECT_TRUE(scene->BattleUnitRootT);
}

TEST_F(BattleSceneTest, KnowsWhoStandsWhere) {
    using enum PlayerUIPosType;
    BattleScene scene;
    scene.Init(7);
    struct Case {
        PlayerUIPosType side;
        int position;
        float x;  // of the place where the unit stands; -1 if the side has no such position
    };
    // E_Down has the indexes 0 to 5 and E_Up 6 to 11. An index of the other side gives null, not
    // that side's place. X is 11 minus the index, so index 6 stands at 5.
    for (auto [side, position, x] : {Case{E_Down, 0, 11}, Case{E_Down, 5, 6}, Case{E_Up, 6, 5}, Case{E_Up, 11, 0},
                                     Case{E_Up, 3, -1}, Case{E_Down, 6, -1}, Case{E_Up, 12, -1}}) {
        const auto* found = scene.GetBattleUnitPos(side, position);
        EXPECT_EQ(found ? found->PosX : -1, x) << position;
    }
    EXPECT_EQ(scene.GetBattleUnitBeginMovePos(12)->PosX, 12);
    // The indexes end at 23, so these two lie just outside on either end.
    for (int position : {-1, 24}) EXPECT_FALSE(scene.GetBattleUnitBeginMovePos(position));
    EXPECT_TRUE(log.Has(LogLevel::Error, "Begin Move Pos Type Error!!! Check BattleSceneTemplate!!!"));

    EXPECT_TRUE(scene.GetArmySize() == 5 && scene.GetSoldierPosInfoByIndexType(4)->X == 4);
    // Lower quality switches to the short list. Its two soldiers have the indexes 1 and 3, so 4 is
    // no longer found although the full list has it.
    scenes.highQuality = false;
    EXPECT_TRUE(scene.GetArmySize() == 2 && !scene.GetSoldierPosInfoByIndexType(4));
}

}  // namespace
}  // namespace Client::Scene
