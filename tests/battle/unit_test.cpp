/*
 * Takes a battle unit through loading, swapping and destroying its model, and through being placed
 * on the ground. The models are small templates written by the fixture, and loading them is
 * asynchronous, so a test that needs one has to keep the resource code updated until the callback
 * comes.
 */
#include "battle/units/unit.h"

#include "engine/physics.h"
#include "engine/scene.h"
#include "resources/back_ends.h"
#include "resources/resource_modules.h"
#include "tests/engine/assets/asset_folder.h"

namespace Client::Battle::Unit {

using namespace base;

class Units : public engine::AssetTest {
protected:
    Units() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        Write("hero.template.json", R"({"name": "Hero", "euler": [0, 90, 0], "scale": [2, 2, 2], "children": [
            {"name": "Body", "components": [{"type": "Animation"}],
             "children": [{"name": "hh_head", "position": [0, 1, 0]}]}]})");
        Write("other.template.json", R"({"name": "Other", "children": [{"name": "Body"}]})");
    }
    void LoadAndAwait(const std::string& path) {
        bool isLoaded = false;
        unit->LoadModel(path, nullptr, [&](Unit&) { isLoaded = true; });
        Await([&] {
            ResourceAgent::Instance().Update();
            return isLoaded;
        });
    }
    // Made before the constructor body runs, and so before that body makes the resource manager.
    std::shared_ptr<Unit> unit = std::make_shared<Unit>();
};

TEST_F(Units, TakeModelsAndGiveThemBack) {
    // Without a model, a bone name leads to the unit's own object; once the unit is destroyed, it
    // leads to null.
    EXPECT_EQ(unit->GetUnitNode("hh_head"), unit->QarnGameObject());
    LoadAndAwait("hero");
    Ref<engine::SceneObject> first = unit->Model()->QarnGameObject();
    EXPECT_EQ(first->GetTransform().LocalScale(), Vector3(2));
    EXPECT_TRUE(unit->HasBone("hh_head"));
    EXPECT_EQ(unit->GetUnitNode("hh_head")->Name(), "hh_head");

    int calls = 0;
    unit->LoadModel("hero", nullptr, [&](Unit&) { ++calls; });
    unit->LoadModel("", nullptr, [&](Unit&) { ++calls; });
    EXPECT_EQ(calls, 1);

    LoadAndAwait("other");
    EXPECT_FALSE(first);
    EXPECT_FALSE(unit->HasBone("hh_head"));

    std::string notes;
    unit->Destroying.Add([&](Unit& u) { notes += u.Model() ? "-" : "?"; });
    unit->Destroyed.Add([&](Unit& u) { notes += u.Model() ? "?" : "+"; });
    unit->Destroy();
    unit->Destroy();
    // Destroying comes while the model is still there, Destroyed when it is gone, and the second
    // Destroy raises neither.
    EXPECT_EQ(notes, "-+");
    EXPECT_EQ(unit->GetUnitNode("hh_head"), nullptr);
}

TEST_F(Units, DestroyedWhileTheyLoadTakeTheirModelWithThem) {
    // Counted before the second unit exists, so its own object must be gone at the end as well as
    // its models.
    const size_t before = engine::Scene::Roots().size();
    auto group = Framework::ResourceGroupManager::Instance().Create();
    auto second = std::make_shared<Unit>();
    second->LoadModel("hero", group);
    second->LoadModel("other", group);
    second->Destroy();
    Framework::ResourceGroupManager::Instance().Release(group);
    engine.Step(0);
    EXPECT_EQ(engine::Scene::Roots().size(), before);
}

TEST_F(Units, StandOnTheGround) {
    unit->SetBattlePosition({0, 5, 0});
    EXPECT_EQ(unit->GetPosition(), Vector3(0, 5, 0));

    engine::SceneObject::NameLayer(9, "BattleCollider");
    auto& ground = engine::SceneObject::Create("Ground");
    ground.SetLayer(9);
    ground.Add<engine::PlaneCollider>().SetSize({10, 10});
    ground.GetTransform().SetPosition({0, -3, 0});
    // The plane lies at -3 and the unit ends 0.1 above it, at -2.9. With x = 20 it is beyond the
    // 10 by 10 plane, so the given height of 5 stays.
    unit->SetBattlePosition({1, 5, 2});
    EXPECT_NEAR(glm::distance(unit->GetPosition(), Vector3(1, -2.9f, 2)), 0, 1e-4f);
    unit->SetBattlePosition({20, 5, 0});
    EXPECT_EQ(unit->GetPosition(), Vector3(20, 5, 0));
}

}  // namespace Client::Battle::Unit
