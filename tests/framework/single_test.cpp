/*
 * Checks that a single component is found or made on demand, and how long routines live on two
 * different hosts.
 */
#include "framework/single.h"

#include <gtest/gtest.h>

#include "engine/device.h"
#include "engine/test_host.h"

namespace Framework {
namespace {

using engine::SceneObject;

TEST(Single, IsFoundOrMade) {
    engine::TestEngine engine;
    auto& placed = SceneObject::Create("placed").Add<AsyncManager>();
    EXPECT_EQ(&AsyncManager::Instance(), &placed);
    placed.GetObject().Destroy();
    AsyncManager& made = AsyncManager::Instance();
    EXPECT_EQ(made.Name(), "AsyncManager");
    EXPECT_EQ(&AsyncManager::main(), &made);
}

engine::Routine Count(int& frames) {
    // Counts after each resumption, so starting it adds nothing. It holds a reference, so the
    // counter must outlive its last step.
    for (;; ++frames) co_await engine::NextFrame();
}

TEST(RoutineHosts, OneEndsWithTheSceneAndOneStays) {
    engine::TestEngine engine;
    int inScene = 0;
    int always = 0;
    AsyncManager::Run(Count(inScene));
    CoroutineMono::Instance().StartRoutine(Count(always));
    engine.StepFrames(2);
    engine::Scene::Load(base::Json::object({{"objects", base::Json::array()}}), "empty");
    engine.StepFrames(2);
    engine::Device::Get().isPlaying = false;
    // No frame follows, so the count can't tell whether this was started. The one root does: it is
    // the host that outlived the load, and no new one was made.
    AsyncManager::Run(Count(inScene));
    EXPECT_EQ(inScene, 2);
    EXPECT_EQ(always, 4);
    EXPECT_EQ(engine::Scene::Roots().size(), 1u);
}

}  // namespace
}  // namespace Framework
