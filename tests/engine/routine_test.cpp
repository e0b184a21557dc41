/*
 * Starts coroutines on a component and follows them through the frames by what they append to a
 * log. StartRoutine() runs a routine at once up to its first wait, and after that the engine
 * resumes it when the wait is over. The routines get what they use as parameters and not as
 * captures: parameters are kept in the coroutine, while captures belong to the lambda, which may
 * be gone by the time the routine is resumed.
 */
#include "engine/routine.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "engine/time.h"

namespace engine {
namespace {

class RoutineTest : public testing::Test {
protected:
    TestEngine engine;
    SceneObject& object = SceneObject::Create("host");
    Component& host = object.Add<Component>();
    std::string log;
};

Routine Twice(std::string& log) {
    log += "in ";
    co_await NextFrame();
    log += "out ";
}

TEST_F(RoutineTest, RunsFromWaitToWait) {
    auto routine = [](std::string& log, bool& ready) -> Routine {
        log += "begun ";
        co_await NextFrame();
        log += "next ";
        co_await Seconds(0.2f);
        log += "later ";
        co_await Twice(log);
        log += "after ";
        co_await Until([&] { return ready; });
        log += "ready ";
    };
    // One entry for each frame of 0.1 seconds. The wait of 0.2 leaves the second frame empty.
    // Twice() begins in the same frame as "later", and its caller goes on in the same frame in
    // which it ends. The fifth is empty because ready is set only before the sixth.
    const char* expected[] = {"next ", "", "later in ", "out after ", "", "ready "};
    bool ready = false;
    host.StartRoutine(routine(log, ready));
    EXPECT_EQ(std::exchange(log, ""), "begun ");
    for (int frame = 0; frame < 6; ++frame) {
        ready = frame == 5;
        engine.Step(0.1);
        EXPECT_EQ(std::exchange(log, ""), expected[frame]) << frame;
    }
}

TEST_F(RoutineTest, EndOfFrameComesAfterDrawing) {
    engine.AddStep(Engine::Stage::Draw, [&] { log += "draw "; });
    host.StartRoutine([](std::string& log) -> Routine {
        for (;;) {
            co_await EndOfFrame();
            log += "end ";
            co_await NextFrame();
            log += "begin ";
        }
    }(log));
    engine.StepFrames(3);
    // The routine starts outside a frame, so its first wait ends after the first drawing.
    // NextFrame() resumes it before the next one.
    EXPECT_EQ(log, "draw end begin draw end begin draw end ");
}

TEST_F(RoutineTest, SurvivesDisablingAndEndsWithItsObject) {
    auto count = [](int& frames) -> Routine {
        for (;;) {
            co_await NextFrame();
            ++frames;
        }
    };
    int frames = 0, others = 0;
    host.StartRoutine(count(frames));
    SceneObject& second = SceneObject::Create("second");
    second.Add<Component>().StartRoutine(count(others));
    // Disabling the component doesn't stop its routine, but deactivating the object ends it for
    // good: activating the object again doesn't bring it back.
    host.SetEnabled(false);
    engine.StepFrames(2);
    EXPECT_EQ(frames, 2);
    object.SetActive(false);
    object.SetActive(true);
    engine.StepFrames(2);
    EXPECT_EQ(frames, 2);
    EXPECT_EQ(others, 4);
    second.Destroy();
    engine.StepFrames(2);
    EXPECT_EQ(others, 4);

    object.SetActive(false);
    base::LogCapture capture;
    host.StartRoutine(count(frames));
    EXPECT_TRUE(capture.Has(base::LogLevel::Error, "host is inactive"));
}

TEST_F(RoutineTest, MayEndItsOwnObject) {
    host.StartRoutine([](SceneObject& object, std::string& log) -> Routine {
        co_await NextFrame();
        // The running routine isn't cut off here. It goes on to its next wait and isn't resumed
        // from there.
        object.Destroy();
        log += "still here ";
        co_await NextFrame();
        log += "never ";
    }(object, log));
    engine.StepFrames(3);
    EXPECT_EQ(log, "still here ");
}

TEST_F(RoutineTest, ErrorsReachWhoWaitsAndThenTheLog) {
    auto fail = [](bool atOnce) -> Routine {
        if (!atOnce) co_await NextFrame();
        throw std::runtime_error("no luck");
    };
    host.StartRoutine([](auto fail, std::string& log) -> Routine {
        // The error is thrown once before any wait and once after a frame, and both must arrive at
        // the co_await.
        for (bool atOnce : {true, false}) {
            try {
                co_await fail(atOnce);
            } catch (const std::exception& error) {
                log += error.what();
            }
        }
        // Nobody catches this one, so it ends the routine and is logged. The two that were caught
        // are not, hence the count of 1.
        co_await fail(false);
        log += "never";
    }(fail, log));
    base::LogCapture capture;
    engine.StepFrames(4);
    EXPECT_EQ(log, "no luckno luck");
    EXPECT_EQ(capture.Count("no luck"), 1);
}

}  // namespace
}  // namespace engine
