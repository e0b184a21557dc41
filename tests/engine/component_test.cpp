/*
 * Compares the order of component callbacks with an expected text, then checks delayed calls, the
 * end of the engine, fixed steps, frame limits and the opening of addresses. A Probe adds
 * "name.callback" to one static log and then runs its `react` hook, through which a test changes
 * the scene in the middle of a pass. Tests build objects, step the TestEngine and take the log,
 * which also empties it. A log that is not taken therefore runs into the next expectation.
 */
#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/graphics/settings.h"
#include "engine/scene.h"
#include "engine/test_host.h"
#include "engine/time.h"

namespace engine {
namespace {

// Logs its callbacks, and calls `react` in each.
class Probe : public Component {
public:
    // Shared by the probes of all objects, so that it shows the order between objects as well.
    // Being static, it outlives each engine.
    static inline std::string log;
    static std::string TakeLog() { return std::exchange(log, ""); }
    // Does nothing by default, so Note can call it unchecked. A test may throw from it or destroy
    // the probe's own object.
    std::function<void(const std::string&)> react = [](const std::string&) {};

protected:
    void OnCreate() override { Note("create"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void OnUpdate() override { Note("update"); }
    void OnLateUpdate() override { Note("late"); }
    void OnPause(bool paused) override { Note(paused ? "pause" : "resume"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }

private:
    // Writes before it reacts, so that whatever the reaction causes is logged after its cause: an
    // update that creates an object gives "a.update new.create".
    void Note(const std::string& callback) {
        log += (log.empty() ? "" : " ") + Name() + "." + callback;
        react(callback);
    }
};

class ComponentTest : public testing::Test {
protected:
    // The engine of the test before may have logged the destruction of its scene after the last
    // TakeLog.
    ComponentTest() { Probe::log.clear(); }
    TestEngine engine;
};

TEST_F(ComponentTest, CallbacksComeInOrder) {
    SceneObject& object = SceneObject::Create("a");
    Probe& probe = object.Add<Probe>();
    // Add runs create and enable before it returns if the object is active. Start waits for the
    // first step and comes right before the first update.
    EXPECT_EQ(Probe::TakeLog(), "a.create a.enable");
    engine.Step(0.1);
    engine.Step(0.1);
    EXPECT_EQ(Probe::TakeLog(), "a.start a.update a.late a.update a.late");
    probe.SetEnabled(false);
    // Setting the same state again is no change, so there is one "disable" in the log.
    probe.SetEnabled(false);
    engine.Step(0.1);
    EXPECT_EQ(Probe::TakeLog(), "a.disable");
    // The probe is still disabled here: pausing reaches it nevertheless, while updates don't.
    engine.SetPaused(true);
    engine.SetPaused(false);
    EXPECT_EQ(Probe::TakeLog(), "a.pause a.resume");
    // Neither create nor start is repeated when a component is enabled again.
    probe.SetEnabled(true);
    engine.Step(0.1);
    EXPECT_EQ(Probe::TakeLog(), "a.enable a.update a.late");
    object.Destroy();
    // The reference is used once more before the next step, so a destroyed object has to bear this
    // call. It must not log a second destroy.
    object.Destroy();
    engine.Step(0.1);
    EXPECT_EQ(Probe::TakeLog(), "a.disable a.destroy");
}

TEST_F(ComponentTest, CallbacksWaitForAnActiveTree) {
    SceneObject& root = SceneObject::Create("root", nullptr, false);
    // The child is active itself, but its tree is not until the root is. That is enough to hold
    // back even create.
    SceneObject& child = SceneObject::Create("child", &root.GetTransform());
    child.Add<Probe>();
    engine.Step(0.1);
    EXPECT_EQ(Probe::TakeLog(), "");
    root.SetActive(true);
    EXPECT_EQ(Probe::TakeLog(), "child.create child.enable");
    SceneObject& inactive = SceneObject::Create("inactive", nullptr, false);
    // A change of parent counts like a change of activity: it disables the child at once, without
    // a step, though the child's own flag stays true. Moving it out again enables it without
    // another create.
    child.GetTransform().SetParent(&inactive.GetTransform());
    EXPECT_EQ(Probe::TakeLog(), "child.disable");
    EXPECT_TRUE(child.IsActive());
    EXPECT_FALSE(child.IsActiveInTree());
    child.GetTransform().SetParent(nullptr);
    EXPECT_EQ(Probe::TakeLog(), "child.enable");
}

TEST_F(ComponentTest, WhatWasNeverCreatedIsNotDestroyed) {
    SceneObject& object = SceneObject::Create("a", nullptr, false);
    object.Add<Probe>();
    object.Destroy();
    EXPECT_EQ(Probe::TakeLog(), "");
}

TEST_F(ComponentTest, DestroyedObjectsReadAsMissingAtOnce) {
    SceneObject& root = SceneObject::Create("root");
    SceneObject& child = SceneObject::Create("child", &root.GetTransform());
    // Handles are needed here, as the test looks at the objects after their end.
    Ref<Probe> probe(&child.Add<Probe>());
    Ref<SceneObject> childRef(&child);
    Ref<Transform> transform(&child.GetTransform());
    root.Add<Probe>();
    Probe::TakeLog();
    bool wasThere = false;
    // The handle must still lead to the probe during its own OnDestroy, and read as empty once
    // Destroy has returned.
    probe->react = [&](const std::string& callback) { wasThere = wasThere || (callback == "destroy" && probe); };
    root.Destroy();
    EXPECT_TRUE(wasThere);
    EXPECT_FALSE(probe);
    EXPECT_FALSE(childRef);
    EXPECT_FALSE(transform);
    EXPECT_EQ(Scene::Find("child"), nullptr);
    // Disabling goes from the parent down, and only then does destruction go from the child up.
    EXPECT_EQ(Probe::TakeLog(), "root.disable child.disable child.destroy root.destroy");
}

TEST_F(ComponentTest, ADestroyedComponentLeavesTheOthers) {
    SceneObject& object = SceneObject::Create("a");
    Ref<Probe> first(&object.Add<Probe>());
    Probe& second = object.Add<Probe>();
    first->Destroy();
    EXPECT_FALSE(first);
    EXPECT_EQ(object.Get<Probe>(), &second);
    engine.Step(0.1);
    EXPECT_EQ(object.GetAll<Probe>(), std::vector<Probe*>{&second});
    // An object can't lose its transform alone; it has to be destroyed as a whole.
    EXPECT_THROW(object.GetTransform().Destroy(), std::logic_error);
}

TEST_F(ComponentTest, EscapedExceptionsAreLoggedAndTheRestGoesOn) {
    Probe& faulty = SceneObject::Create("faulty").Add<Probe>();
    SceneObject::Create("next").Add<Probe>();
    faulty.react = [](const std::string& callback) {
        if (callback == "update") throw std::runtime_error("out of luck");
    };
    Probe::TakeLog();
    base::LogCapture log;
    engine.Step(0.1);
    // The exception ends one callback, not the pass: "next" gets its update, and "faulty" itself
    // gets its late update in the same frame.
    EXPECT_EQ(Probe::TakeLog(), "faulty.start next.start faulty.update next.update faulty.late next.late");
    EXPECT_TRUE(log.Has(base::LogLevel::Exception, "out of luck"));
    EXPECT_TRUE(log.Has(base::LogLevel::Exception, "faulty"));
}

// Each change is made in the middle of a pass. This frame and the next one have to cope with it.
TEST_F(ComponentTest, AnythingMayHappenInAnyPass) {
    // `change` runs in the named callback of "a". `log` covers that frame and the one after it.
    struct Case {
        std::string callback;
        std::function<void(SceneObject& self, SceneObject& next)> change;
        std::string log;
    };
    // Destruction takes effect inside the running pass: if "a" destroys "b" in its update, "b"
    // gets disable and destroy right there and no update. What is created in a pass doesn't join
    // it: "new" is created and enabled at once, starts after the updates and gets a late update,
    // but its first update comes in the next frame.
    const Case cases[] = {
        {"update", [](SceneObject& self, SceneObject&) { self.Destroy(); },
         "a.update a.disable a.destroy b.update b.late b.update b.late"},
        {"update", [](SceneObject&, SceneObject& next) { next.Destroy(); },
         "a.update b.disable b.destroy a.late a.update a.late"},
        {"update", [](SceneObject&, SceneObject& next) { next.SetActive(false); },
         "a.update b.disable a.late a.update a.late"},
        {"late", [](SceneObject& self, SceneObject& next) { self.GetTransform().SetParent(&next.GetTransform()); },
         "a.update b.update a.late b.late a.update b.update a.late b.late"},
        {"update", [](SceneObject&, SceneObject&) { SceneObject::Create("new").Add<Probe>(); },
         "a.update new.create new.enable b.update new.start a.late b.late new.late "
         "a.update b.update new.update a.late b.late new.late"},
        {"update",
         [](SceneObject& self, SceneObject& next) {
             // "b" becomes a child first, so the destruction of "a" takes it along although it is
             // still due in this pass.
             next.GetTransform().SetParent(&self.GetTransform()), self.Destroy();
         },
         "a.update a.disable b.disable b.destroy a.destroy"},
    };
    for (auto& [callback, change, expected] : cases) {
        SceneObject& a = SceneObject::Create("a");
        SceneObject& b = SceneObject::Create("b");
        Ref<SceneObject> refs[] = {&a, &b};
        Probe& probe = a.Add<Probe>();
        b.Add<Probe>();
        // Gets the start callbacks over with, as the expected logs begin with an update.
        engine.Step(0.1);
        Probe::TakeLog();
        bool done = false;
        // `done` limits the change to the first of the two frames. Without it, the second frame
        // would create another "new", for example.
        probe.react = [&, &callback = callback, &change = change](const std::string& now) {
            if (now == callback && !std::exchange(done, true)) change(a, b);
        };
        engine.Step(0.1);
        engine.Step(0.1);
        EXPECT_EQ(Probe::TakeLog(), expected);
        // The case may have destroyed either object, and destroying the first may take the second
        // along, so each handle is checked just before its use.
        for (auto& object : refs)
            if (object) object->Destroy();
        if (SceneObject* made = Scene::Find("new")) made->Destroy();
        engine.Step(0.1);
    }
}

TEST_F(ComponentTest, CreationAndDestructionMayChangeTheTree) {
    // Starts inactive, so that one SetActive brings both children to life and the first can vanish
    // in the middle of it.
    SceneObject& root = SceneObject::Create("root", nullptr, false);
    SceneObject& gone = SceneObject::Create("gone", &root.GetTransform());
    SceneObject& stays = SceneObject::Create("stays", &root.GetTransform());
    gone.Add<Probe>().react = [&](const std::string& callback) {
        // An object that ends within its create was never enabled, so it logs neither enable nor
        // disable. Its sibling must still get its turn.
        if (callback == "create") gone.Destroy();
    };
    stays.Add<Probe>().react = [&](const std::string& callback) {
        // Destroys an ancestor from within OnDestroy, and leaves a new child behind.
        if (callback != "destroy") return;
        // The parent is already being destroyed, so this probe gets no callback at all, and the
        // step below must leave no root behind.
        SceneObject::Create("late child", &stays.GetTransform()).Add<Probe>();
        root.Destroy();
    };
    root.SetActive(true);
    EXPECT_EQ(Probe::TakeLog(), "gone.create gone.destroy stays.create stays.enable");
    Ref<SceneObject> rootRef(&root);
    stays.Destroy();
    EXPECT_EQ(Probe::TakeLog(), "stays.disable stays.destroy");
    EXPECT_FALSE(rootRef);
    engine.Step(0.1);
    EXPECT_TRUE(Scene::Roots().empty());
}

TEST_F(ComponentTest, DelayedCallsFollowScaledTime) {
    Probe& probe = SceneObject::Create("a").Add<Probe>();
    std::string calls;
    // Has a name because CancelLater needs the same callback again to find the call.
    base::Callback<void()> dropped([&] { calls += "dropped "; });
    probe.CallLater(0.3f, [&] { calls += "late "; });
    probe.CallLater(0.1f, dropped);
    // Runs before the call due at 0.1, though both fall into the first step, and so can still
    // cancel it. The call it adds with no delay waits for the next step instead of running in this
    // one.
    probe.CallLater(0, [&] {
        calls += "soon ";
        probe.CallLater(0, [&] { calls += "again "; });
        probe.CancelLater(dropped);
    });
    EXPECT_EQ(calls, "");
    engine.Step(0.1);
    EXPECT_EQ(calls, "soon ");
    engine.Step(0.1);
    EXPECT_EQ(calls, "soon again ");
    Time::SetScale(0);
    engine.Step(5);
    // Scaled time stood at 0.2 during the long step. At half speed the next steps bring it to 0.25
    // and 0.3, and only the second reaches the delayed call.
    Time::SetScale(0.5f);
    engine.Step(0.1);
    EXPECT_EQ(calls, "soon again ");
    engine.Step(0.1);
    EXPECT_EQ(calls, "soon again late ");
    probe.CallLater(0, [&] { calls += "orphan "; });
    // Pending calls end with the object of their component.
    probe.GetObject().Destroy();
    engine.Step(0.1);
    EXPECT_EQ(calls, "soon again late ");
}

TEST(Engine, EndsWithItsSceneAndServices) {
    struct Service {
        std::string& log;
        explicit Service(Engine&) : log(Probe::log) {}
        ~Service() { log += " service"; }
    };
    // There is no fixture to do this, because the test has to end the engine itself.
    Probe::log.clear();
    auto engine = std::make_unique<TestEngine>();
    engine->Service<Service>();
    SceneObject::Create("a").Add<Probe>().react = [](const std::string& callback) {
        // Created while the scene is being taken down, so none of its callbacks may show up in the
        // log.
        if (callback == "destroy") SceneObject::Create("too late").Add<Probe>();
    };
    // The scene goes first and the services after it, so a component can still use a service in
    // OnDestroy.
    engine.reset();
    EXPECT_EQ(Probe::log, "a.create a.enable a.disable a.destroy service");
    EXPECT_THROW(Current(), std::logic_error);
}

TEST(Engine, FixedStepsKeepTheirRate) {
    TestEngine engine;
    std::vector<double> times;
    engine.AddStep(Engine::Stage::Fixed, [&] { times.push_back(Time::Now()); });
    engine.Step(0.03);
    engine.Step(0.03);
    // Steps of 0.02 fit three times into 0.06 seconds, although the frames last 0.03. Within a
    // fixed step the clock shows the time of that step, so the second reads 0.04; afterwards it
    // shows the time of the frame.
    EXPECT_EQ(times.size(), 3u);
    EXPECT_NEAR(times[1], 0.04, 1e-6);
    EXPECT_NEAR(Time::Now(), 0.06, 1e-6);
    // At 0.02 each this would take 50000 steps. A limit has to cut them off, or one slow frame
    // would make the next ones slower still.
    engine.Step(1000);
    EXPECT_LT(times.size(), 100u);
}

TEST_F(ComponentTest, AFrameHasItsLimits) {
    engine.GetHost().steadySeconds += 3600;
    // The qualified call reaches the Step that measures time by the host's clock, not the one that
    // is told its length.
    engine.Engine::Step();
    EXPECT_FLOAT_EQ(Time::UnscaledDelta(), float(Engine::LONGEST_FRAME));
    const int frames = Time::FrameCount();
    engine.SetPaused(true);
    engine.Engine::Step();
    EXPECT_EQ(Time::FrameCount(), frames);
    engine.SetPaused(false);
    // The test doesn't move the clock here, so the delta of 1 / 50 = 0.02 comes from the engine
    // waiting for its target rate.
    QualitySettings::Get().targetFrameRate = 50;
    engine.Engine::Step();
    EXPECT_NEAR(Time::UnscaledDelta(), 0.02, 1e-4);
}

TEST_F(ComponentTest, OnlyAddressesOfTheWebAreOpened) {
    // Upper case in the scheme makes no difference. A path without a scheme and an empty text are
    // refused like the foreign schemes.
    for (const char* url : {"http://a", "HTTPS://b", "mailto:c@d", "file:///bin/true", "/bin/true", "javascript:1", ""})
        engine.GetHost().OpenUrl(url);
    EXPECT_EQ(engine.GetHost().openedUrls, (std::vector<std::string>{"http://a", "HTTPS://b", "mailto:c@d"}));
}

}  // namespace
}  // namespace engine
