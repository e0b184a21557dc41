/*
 * Tests models, pooled instances, moving transforms and preloaders against small files, loaded by
 * the built-in resource manager. The fixture writes the files and makes the manager. Loading then
 * advances only while a test drives it, either with Frames for a fixed number of steps or with
 * Until for a condition. The managers and pools are singletons, so several tests check that
 * AssetNames() is empty once they have released everything, which shows that no reference was left
 * behind.
 */
#include "engine/assets/archive.h"
#include "engine/graphics/texture.h"
#include "resources/back_ends.h"
#include "resources/model.h"
#include "resources/resource_modules.h"
#include "tests/engine/assets/asset_folder.h"

namespace Framework {
namespace {

using namespace base;
using engine::SceneObject;

class ModelsTest : public engine::AssetTest {
protected:
    ModelsTest() {
        // There are two bones called Hand, and only the nested one has a layer and an offset, so a
        // test can tell which of them was found. The picture stone.png loads well but is a
        // texture, which makes it the wrong kind of asset for a model.
        Write("soldier.template.json", R"({"children": [
            {"name": "Hips", "children": [{"name": "Hand", "layer": 3, "position": [1, 0, 0]}]},
            {"name": "Hand"}]})");
        Write("stone.png", Picture({1, 2, 3, 255}));
        ResourceManager::Make<BuildInResourceManager>();
    }
    // Runs the body exactly count times. The resource agent is updated after the engine's step, so
    // it sees what that step has finished.
    void Frames(int count) {
        while (count-- > 0) {
            engine.Step(0.1);
            Client::ResourceAgent::Instance().Update();
        }
    }
    // Updates the agent before each check, so the condition judges the state after the update.
    void Until(const std::function<bool()>& condition) {
        Await([&] {
            Client::ResourceAgent::Instance().Update();
            return condition();
        });
    }
};

TEST_F(ModelsTest, AModelKnowsItsBones) {
    int loaded = 0;
    auto model = ModelManager::Instance().CreateModel("soldier", nullptr, [&](std::shared_ptr<Model>) { ++loaded; });
    EXPECT_TRUE(model->IsLoading);
    // The model is still loading here, so the setting has to be remembered and applied to the
    // object once it exists.
    model->SetResourceGameObjectActive(false);
    Until([&] { return loaded == 1; });
    EXPECT_TRUE(model->IsLoaded && !model->ResourceObject()->IsActive());
    EXPECT_EQ(model->ResourceObject()->Name(), "soldier");
    // Of two bones with the same name, the first one in the tree is found.
    EXPECT_EQ(model->GetBoneTransform("Hand")->Path(), "/soldier/Hips/Hand");
    EXPECT_FALSE(model->HasBone("Foot") || model->HasBone(""));

    TransformObject sword;
    // This move is still running when the sword is attached. Attaching must put the sword at the
    // bone, which is at (1, 0, 0) because Hips adds no offset, and give it the bone's layer 3.
    sword.TranslateTo({5, 5, 5}, 1);
    model->AttachChildToBone(&sword, "Hand");
    EXPECT_EQ(sword.GetPosition(), Vector3(1, 0, 0));
    EXPECT_EQ(sword.QarnGameObject()->Layer(), 3);
    // Attaching an object whose scene object is gone has no result to compare. The test passes if
    // the call returns normally.
    sword.QarnGameObject()->Destroy();
    model->AttachChildToBone(&sword, "Hand");

    // Speed scales the time passed to Tick: 0.1 s at speed 2 counts as 0.2 s, a fifth of the
    // one-second move, so x becomes 0.2.
    ModelManager::Instance().Speed = 2;
    model->TranslateTo({1, 0, 0}, 1);
    ModelManager::Instance().Tick(0.1f);
    EXPECT_FLOAT_EQ(model->GetPosition().x, 0.2f);

    // The reference turns empty when the instance is destroyed, which must happen within Destroy.
    // The asset behind it may take one more frame to go.
    Ref<SceneObject> instance = model->ResourceObject();
    ModelManager::Instance().Destroy(model);
    EXPECT_FALSE(instance);
    EXPECT_FALSE(model->HasBone("Hand"));
    Frames(1);
    EXPECT_TRUE(ResourceManager::Instance().AssetNames().empty());
}

TEST_F(ModelsTest, DestroyedWhileItLoadsItIsNeverCalledBack) {
    auto model = ModelManager::Instance().CreateModel("soldier", nullptr, [](std::shared_ptr<Model>) { FAIL(); });
    auto wrong = ModelManager::Instance().CreateModel("stone");
    // No update has run since the request, so the load can't have ended before the model is
    // destroyed.
    model->Destroy();
    Until([&] { return log.Has(LogLevel::Error, "stone is no scene object"); });
    EXPECT_FALSE(wrong->IsLoaded);
    // The destroyed model's asset goes, while the model of the wrong kind keeps its asset until it
    // is destroyed too.
    Until([&] { return ResourceManager::Instance().AssetNames() == std::vector<std::string>{"stone"}; });
    wrong->Destroy();
    Frames(1);
    EXPECT_TRUE(ResourceManager::Instance().AssetNames().empty());
}

TEST_F(ModelsTest, PooledInstancesServeAgain) {
    int calls = 0;
    auto count = [&](GameObjectPool&) { ++calls; };
    auto& groups = ResourceGroupManager::Instance();
    auto group = groups.Create();
    // Both requests are made before the template is loaded. Each gets its callback, but there is
    // no pool to be had until then.
    GameObjectPool::CreatePool("soldier", group, count);
    GameObjectPool::CreatePool("soldier", count);
    EXPECT_FALSE(GameObjectPool::GetPool("soldier"));
    Until([&] { return calls == 2; });
    // The pool exists by now, so the callback runs within the call and no update is needed before
    // the count is checked.
    GameObjectPool::CreatePool("soldier", count);
    EXPECT_EQ(calls, 3);

    // The pool keeps its template when the group is released.
    groups.Release(group);
    Frames(2);
    GameObjectPool* pool = GameObjectPool::GetPool("soldier");
    ASSERT_TRUE(pool);
    auto soldier = std::make_shared<ResourceGameObject>();
    // Has to be set before Load, which then takes an instance from the pool and is finished when
    // it returns.
    soldier->IsUsePool = true;
    soldier->Load("soldier");
    EXPECT_TRUE(soldier->IsLoaded);
    Ref<SceneObject> instance = soldier->ResourceObject();
    EXPECT_TRUE(instance->IsActive());
    const int layer = instance->Layer();
    // Changes the layer while the instance is in use, to show further down that a spawned instance
    // has its old layer back.
    instance->SetLayer(layer + 1, true);
    soldier->Destroy();
    // Destroying the user only returns the instance to the pool, where it lives on, inactive and
    // without a parent.
    EXPECT_TRUE(instance && !instance->IsActive() && !instance->GetTransform().Parent());
    EXPECT_EQ(pool->Spawn(true), instance);
    EXPECT_EQ(instance->Layer(), layer);

    int built = 0;
    pool->Preload(2);
    // The number is a goal and not an addition: with 2 instances prepared before, a goal of 5
    // builds 3 more.
    pool->Preload(5, [&](SceneObject&) { ++built; });
    EXPECT_EQ(built, 3);

    // Clearing the pools spares instances that are in use. Returned later, such an instance finds
    // no pool and is destroyed.
    GameObjectPool::ClearPools();
    EXPECT_TRUE(instance);
    GameObjectPool::RecycleGameObject("soldier", instance.Get());
    EXPECT_FALSE(instance);
    Frames(2);
    EXPECT_TRUE(ResourceManager::Instance().AssetNames().empty());
    EXPECT_FALSE(log.Has(LogLevel::Warning, "资源重复卸载"));

    // Fini clears all pools. New ones can be created afterwards.
    GameObjectPool::CreatePool("soldier", count);
    Client::ResourceAgent::Instance().Fini();
    // Reset after Fini, so the wait below counts only the callback of the pool created next.
    calls = 0;
    GameObjectPool::CreatePool("soldier", count);
    Until([&] { return calls == 1; });
}

TEST_F(ModelsTest, APoolWithoutTemplateGivesEmptyObjects) {
    GameObjectPool::CreatePool("none", nullptr);
    // There is no asset of this name, yet a pool appears and spawns placeholders instead of
    // failing.
    Until([&] { return GameObjectPool::GetPool("none") != nullptr; });
    EXPECT_EQ(GameObjectPool::GetPool("none")->Spawn(true)->Name(), "empty_resourceAsset");
}

TEST_F(ModelsTest, ObjectsMoveOverTimeAndExactlyToTheirGoal) {
    TransformObject object;
    // The three changes run side by side, each with its own duration. At 0.4 s a tick, x goes 4, 8
    // and then stops at 10 though 1.2 s have passed. The height in the direction is ignored, which
    // leaves a turn of 90 degrees towards x. The scale is at 1 + 2 * 1.2 / 2 = 2.2.
    object.TranslateTo({10, 0, 0}, 1);
    object.RotateToH({1, 5, 0}, 1);
    object.ScaleTo(3, 2);
    for (float x : {4.0f, 8.0f, 10.0f}) {
        object.Tick(0.4f);
        EXPECT_FLOAT_EQ(object.GetPosition().x, x);
    }
    EXPECT_EQ(object.GetPosition().x, 10);
    EXPECT_NEAR(object.GetEulerAngles().y, 90, 0.001);
    EXPECT_FLOAT_EQ(object.GetScale().x, 2.2f);

    object.SetScale({1, 0, 1}, Space::Self);  // ignored because of the 0, so ScaleTo goes on
    object.Tick(0.4f);
    EXPECT_FLOAT_EQ(object.GetScale().x, 2.6f);
    object.TranslateTo({0, 0, 0}, 1);
    // A duration of 0 replaces the running move, so the next tick leaves x at 7 and doesn't pull
    // it towards 0.
    object.TranslateTo({7, 0, 0}, 0);
    object.Tick(1);
    EXPECT_EQ(object.GetPosition().x, 7);
    EXPECT_EQ(object.GetScale(Space::Self).x, 3);

    TransformObject flat;
    // With a parent that is flat in y, no local scale can give the wanted world scale. The local
    // scale becomes 1 instead, and the running ScaleTo ends, as the tick of its full duration
    // shows.
    flat.QarnGameObject()->GetTransform().SetLocalScale({1, 0, 1});
    flat.AttachChild(&object);
    object.ScaleTo(5, 1);
    object.SetScale(2, Space::World);
    object.Tick(1);
    EXPECT_EQ(object.GetScale(Space::Self), Vector3(1));
}

TEST_F(ModelsTest, DestroyedObjectsAreHarmless) {
    TransformObject object;
    object.TranslateTo({10, 0, 0}, 1);
    object.Destroy();
    object.Destroy();
    object.Tick(1);
    object.SetPosition({1, 2, 3});
    object.SetParent(nullptr);
    object.AttachChild(&SceneObject::Create("child").GetTransform());
    // Without a scene object the getters answer with neutral values: the origin, scale 1, the
    // default direction and zeros.
    EXPECT_EQ(object.GetPosition(), Vector3());
    EXPECT_EQ(object.GetScale(), Vector3(1));
    EXPECT_EQ(object.GetForward(), FORWARD);
    EXPECT_EQ(object.GetChildCount() + object.GetInstanceID() + object.Active(), 0);
    EXPECT_FALSE(object.GetChildByIndex(0));
}

TEST_F(ModelsTest, PreLoadersWalkTheirListsOnceBegun) {
    for (const char* list : {"preload/diskcache.json", "preload/memoryhold.json"})
        Write(list, R"({"Assets": ["stone", "soldier", "none"]})");
    auto& disk = Client::ResourceDiskCachePreLoader::Instance();
    auto& memory = Client::ResourceMemoryHoldPreLoader::Instance();
    auto names = [] { return ResourceManager::Instance().AssetNames(); };
    disk.Init();
    memory.Init();
    // The memory preloader is ready at once, whereas the disk preloader has to wait for its list.
    EXPECT_TRUE(!disk.IsInited() && memory.IsInited());
    Until([&] { return disk.IsInited() && names().empty(); });

    disk.Update();
    EXPECT_TRUE(names().empty());
    disk.Begin();
    disk.Update();
    EXPECT_EQ(names(), std::vector<std::string>{"stone"});
    // The comma operator runs disk.Update() in every poll, and only names().empty() decides
    // whether the wait ends.
    for (int i = 0; i < 2; ++i) Until([&] { return disk.Update(), names().empty(); });
    Until([&] { return disk.Update(), names().empty(); });

    memory.Begin();
    // Unlike the disk preloader, this one holds its entries together until Fini, including the one
    // that has no file.
    Until([&] { return memory.Update(), names().size() == 3; });
    memory.Fini();
    Until([&] { return names().empty(); });

    disk.Fini();
    disk.Init();  // PRELOAD_KEY is stored by now, so the list isn't loaded again
    EXPECT_TRUE(disk.IsInited() && names().empty());
}

}  // namespace
}  // namespace Framework
