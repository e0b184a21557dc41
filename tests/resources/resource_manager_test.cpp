/*
 * Tests how requests are shared, called back, released, cleaned up and grouped, with loads that
 * the test controls itself. A test sets progress and result in ScriptedManager's loads and then
 * runs Frame, in which the manager reads them through its entries. Callbacks append to one string,
 * so a single comparison checks their number and their order. The last test uses the built-in
 * manager and a real file instead.
 */
#include "resources/resource_manager.h"

#include "base/value_list.h"
#include "engine/assets/text_asset.h"
#include "engine/graphics/texture.h"
#include "resources/back_ends.h"
#include "resources/resource_group.h"
#include "tests/engine/assets/asset_folder.h"

namespace Framework {
namespace {

using namespace base;

// A resource manager for whose loads the test sets the progress and the result.
struct ScriptedManager final : ResourceManager {
    // As created, a load is at progress 0 and never ends. Progress 1 ends it, and if there is no
    // asset by then, it counts as failed.
    struct Load {
        float progress = 0;
        Ref<Living> asset;
        int cleared = 0;
    };
    // Refers to the test's Load and doesn't copy it, so changes made after the request still take
    // effect. This relies on std::map, whose elements stay in place when others are added. An
    // element must not be erased while an entry uses it.
    struct Entry final : ResourceInternal {
        Entry(std::string_view path, Load& load) : ResourceInternal(path), load(load) {}
        float OnUpdate() override { return load.progress; }
        void OnClear() override { ++load.cleared; }
        Living* GetAsset() override { return load.asset.Get(); }
        Load& load;
    };
    std::shared_ptr<ResourceInternal> CreateResource(std::string_view path) override {
        // The index operator creates a Load for a new path, so a test can set the values before or
        // after the request.
        return std::make_shared<Entry>(path, loads[std::string(path)]);
    }
    // Moves the host's clock by hand, which lets a test reach a timeout without waiting for it.
    void OnUpdate() override { engine::Current().GetHost().Advance(secondsInUpdate); }
    void DoResourceCollect() override { collected += "assets "; }

    std::map<std::string, Load> loads;
    std::string collected;
    double secondsInUpdate = 0;
};

class ResourceManagerTest : public engine::AssetTest {
protected:
    ResourceCallback Note(const std::string& name) {
        // The name is captured by value because the callback runs long after Note has returned.
        return [this, name](ResourceRef resource) { calls += name + ":" + resource->Path() + " "; };
    }
    // Groups are updated after the manager, so they see the loads that ended in the same frame.
    void Frame() {
        engine.Step(0.1);
        manager.Update();
        ResourceGroupManager::Instance().Update();
    }

    ScriptedManager& manager = ResourceManager::Make<ScriptedManager>();
    std::string calls;
};

TEST_F(ResourceManagerTest, RequestsShareOneLoadAndAreCalledBackInOrder) {
    auto first = manager.LoadAsync("a", Note("1")), second = manager.LoadAsync("a", Note("2"));
    manager.LoadAsync("b", Note("3"));
    manager.loads["a"].progress = 0.5f;
    // The later request ends first, without an asset. Its callback runs all the same and doesn't
    // wait for the earlier load.
    manager.loads["b"].progress = 1;
    Frame();
    EXPECT_EQ(calls, "3:b ");
    EXPECT_EQ(first->Progress(), 0.5f);
    EXPECT_FALSE(second->IsValid());

    engine::Asset& asset = engine::Asset::Make<engine::TextAsset>("text");
    manager.loads["a"] = {1, &asset};
    // The load of b has ended already, but the callback still waits for the next frame and never
    // runs inside LoadAsync.
    auto late = manager.LoadAsync("b", Note("4"));
    EXPECT_EQ(calls, "3:b ");
    Frame();
    EXPECT_EQ(calls, "3:b 1:a 2:a 4:b ");
    EXPECT_EQ(first->Asset(), &asset);
    EXPECT_TRUE(late->IsValid() && !late->Asset());
    EXPECT_EQ(log.Count("There is no asset b"), 1) << "however often it is asked for";
    EXPECT_EQ(manager.AssetNames(), (std::vector<std::string>{"a", "b"}));
    EXPECT_FALSE(manager.LoadAsync(""));
}

TEST_F(ResourceManagerTest, ReleasesCountOnceTheLoadHasEnded) {
    auto first = manager.LoadAsync("a", Note("1")), second = manager.LoadAsync("a");
    // Releasing takes effect for the caller at once: the path is empty and the callback won't
    // come. The entry itself stays until its load has ended, and only then is it cleared, exactly
    // once.
    manager.Unload(first);
    manager.Unload(second);
    EXPECT_EQ(first->Path(), "");
    Frame();
    EXPECT_EQ(manager.AssetNames().size(), 1u);
    manager.loads["a"] = {1, &engine::Asset::Make<engine::TextAsset>("text")};
    Frame();
    EXPECT_EQ(calls, "");
    EXPECT_TRUE(manager.AssetNames().empty());
    EXPECT_EQ(manager.loads["a"].cleared, 1);

    // A second release of the same reference is logged and changes nothing else.
    manager.Unload(first);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "资源重复卸载: "));
}

TEST_F(ResourceManagerTest, CallbacksMayFailRequestAndRelease) {
    // Both loads end in the same frame, so the callback for a runs while the one for b is still
    // due.
    manager.loads["a"].progress = manager.loads["b"].progress = 1;
    ResourceRef released;
    // The callback releases b before its turn, asks for its own path again, gives up its own
    // reference and throws. The new request must survive all this and be served in the next frame.
    // The variable released is captured by reference, as it is assigned only after this call.
    manager.LoadAsync("a", [&](ResourceRef resource) {
        manager.Unload(released);
        manager.LoadAsync("a", Note("next"));
        manager.Unload(resource);
        throw std::runtime_error("oops");
    });
    released = manager.LoadAsync("b", Note("never"));
    Frame();
    EXPECT_EQ(calls, "");
    EXPECT_TRUE(log.Has(LogLevel::Error, "Resource LoadedCallback Exception: oops, Path: "));
    Frame();
    EXPECT_EQ(calls, "next:a ");
}

TEST_F(ResourceManagerTest, OnlyTheLastCleaningOfAFrameCounts) {
    ResourceManager::CollectScripts = [&] { manager.collected += "scripts "; };
    // Each row has the flags passed in one frame and what is collected afterwards. ResourceGC
    // followed by LuaGC collects only scripts, because the later flag replaces the earlier one.
    for (auto& [flags, collected] : std::vector<std::pair<std::vector<ResourceManager::CleanFlag>, std::string>>{
             {{ResourceManager::ResourceGC, ResourceManager::LuaGC}, "scripts "},
             {{ResourceManager::All}, "scripts assets "},
             {{ResourceManager::NativeGC}, ""}}) {
        manager.collected = "";
        for (auto flag : flags) manager.Clean(flag);
        // Updates without an engine step, so it is still the same frame and nothing may be
        // collected yet.
        manager.Update();
        EXPECT_EQ(manager.collected, "");
        Frame();
        Frame();
        EXPECT_EQ(manager.collected, collected);
    }
    // The hook is static and refers to this fixture, so it must not outlast the test.
    ResourceManager::CollectScripts = nullptr;
}

TEST_F(ResourceManagerTest, ClearingWaitsForLoadsButNotForEver) {
    auto stuck = manager.LoadAsync("stuck");
    // Each update now takes 0.1 s of the host's time, so the timeout of about 4 s is reached after
    // some 40 updates.
    manager.secondsInUpdate = 0.1;
    const double start = engine.GetHost().SteadySeconds();
    // The load never ends, so Clear gives up after its timeout.
    manager.Clear();
    EXPECT_NEAR(engine.GetHost().SteadySeconds() - start, 4, 0.2);
    EXPECT_TRUE(manager.AssetNames().empty());
    EXPECT_EQ(stuck->Path(), "");
    base::ValueList values;
    base::Type::Of<Resource>().FindMember("Path")->get(stuck.get(), values);
    EXPECT_EQ(values.Kind(0), base::ValueKind::Null) << "scripts ask for nil";

    manager.loads["quick"].progress = 1;
    manager.LoadAsync("quick");
    manager.Clear();
    // The start is still that of the first Clear. The second one may therefore add only a few
    // updates, since its load ends at once.
    EXPECT_NEAR(engine.GetHost().SteadySeconds() - start, 4, 0.4);
}

TEST_F(ResourceManagerTest, AGroupIsCompleteWithItsLastMember) {
    auto& groups = ResourceGroupManager::Instance();
    auto done = [&](ResourceGroupRef) { calls += "group "; };
    // The second group never gets a member, and so it neither becomes valid nor calls back.
    auto group = groups.Create(done), empty = groups.Create(done);
    group->LoadAsync("a", Note("1"));
    // A request that can't be made counts as a finished member, hence the progress of (0.5 + 1) /
    // 2 = 0.75 below.
    group->LoadAsync("");
    manager.loads["a"].progress = 0.5f;
    Frame();
    EXPECT_EQ(group->Progress(), 0.75f);
    manager.loads["a"].progress = 1;
    Frame();
    // One frame more than needed, to show that the group calls back only once.
    Frame();
    EXPECT_EQ(calls, "1:a group ");
    EXPECT_TRUE(group->IsValid() && !empty->IsValid());

    ResourceRef resource = group->ResourceList()[0];
    // Releasing the group also releases the references it holds for its members.
    groups.Release(group);
    Frame();
    EXPECT_EQ(resource->Path(), "");
    EXPECT_TRUE(manager.AssetNames().empty());
}

TEST_F(ResourceManagerTest, AGroupWaitsForTheCallbackOfWhatIsLoadedAlready) {
    manager.loads["a"] = manager.loads["b"] = {1, &engine::Asset::Make<engine::TextAsset>("text")};
    manager.LoadAsync("a", Note("1"));
    // The group is created inside a callback, when a has ended already. Its own callback for a is
    // still due in a later frame, and the group must not report completion before that.
    manager.LoadAsync("b", [&](ResourceRef) {
        ResourceGroupManager::Instance()
            .Create([&](ResourceGroupRef) { calls += "group "; })
            ->LoadAsync("a", Note("2"));
    });
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_EQ(calls, "1:a 2:a group ");
}

TEST_F(ResourceManagerTest, BuiltInAssetsLoadByPathAndGoWhenNobodyNeedsThem) {
    Write("textures/stone.png", Picture({1, 2, 3, 255}));
    auto& builtIn = ResourceManager::Make<BuildInResourceManager>();
    // The file is found although the case differs and the extension is missing. A missing file
    // also ends as valid, but without an asset.
    auto stone = builtIn.LoadAsync("Textures/Stone"), none = builtIn.LoadAsync("none");
    Await([&] {
        builtIn.Update();
        return stone->IsValid() && none->IsValid();
    });
    Ref<engine::Texture2D> texture = dynamic_cast<engine::Texture2D*>(stone->Asset());
    ASSERT_TRUE(texture);
    EXPECT_FALSE(none->Asset());

    engine::Texture2D* address = texture.Get();
    // Drops the test's own reference, so that stone decides whether the texture stays. The
    // onlooker only tells whether it is still alive.
    texture = nullptr;
    Onlooker watched(address);
    // The first round cleans while stone is held and the texture must survive. The release at its
    // end lets the second round's cleaning remove it.
    for (bool isHeld : {true, false}) {
        builtIn.Clean(ResourceManager::ResourceGC);
        for (int i = 0; i < 5; ++i) {
            engine.Step(0.1);
            builtIn.Update();
        }
        EXPECT_EQ(bool(watched), isHeld);
        builtIn.Unload(stone);
        builtIn.Update();
    }
}

}  // namespace
}  // namespace Framework
