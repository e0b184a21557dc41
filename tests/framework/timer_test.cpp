/*
 * Steps a test engine through frames of chosen length and checks in which of them TimerManager
 * fires its timers. The fixture's callback counts in fired, and Frames turns that count into one
 * digit per frame, so "000100" shows both when and how often timers fired. A test that replaces
 * Callback has to count for itself.
 */
#include "framework/timer.h"

#include <gtest/gtest.h>

#include "engine/test_host.h"
#include "engine/time.h"

namespace Framework {
namespace {

class TimerTest : public testing::Test {
protected:
    std::shared_ptr<Timer> MakeTimer(float interval, bool autoReset = false) {
        auto timer = Timer::Create(interval, [this](const std::any&) { ++fired; });
        timer->AutoReset = autoReset;
        timer->Start();
        return timer;
    }
    // Returns how often timers fired in each of `count` frames.
    std::string Frames(int count, double seconds) {
        std::string result;
        while (count-- > 0) {
            engine.Step(seconds);
            // Reset after the step, so that the digit holds just what the Update below fires.
            fired = 0;
            TimerManager::Instance().Update();
            result += std::to_string(fired);
        }
        return result;
    }

    engine::TestEngine engine;
    int fired = 0;
};

TEST_F(TimerTest, FiresOnceWhenItIsDue) {
    auto timer = MakeTimer(1);
    engine::Time::SetScale(0.1f);  // doesn't slow the timer down
    EXPECT_EQ(Frames(6, 0.25), "000100");
    EXPECT_FALSE(timer->Enabled());
    timer->Start();
    EXPECT_EQ(Frames(6, 0.25), "000000") << "it was released";
}

TEST_F(TimerTest, UnreleasedItCanStartAgain) {
    auto timer = MakeTimer(0.5);
    timer->AutoRelease = false;
    EXPECT_EQ(Frames(3, 0.25), "010");
    timer->Start();
    EXPECT_EQ(Frames(3, 0.25), "010");
    timer->Start();
    timer->Stop();
    EXPECT_EQ(Frames(3, 0.25), "000");
}

TEST_F(TimerTest, ARepeatingOneCatchesUpFrameByFrame) {
    MakeTimer(2, true);
    EXPECT_EQ(Frames(1, 9), "1");
    // The firings due at 4, 6, 8 and 10 s come one per frame from 9.25 to 10 s. The next is due at
    // 12 s, in the twelfth frame.
    EXPECT_EQ(Frames(12, 0.25), "111100000001");
}

TEST_F(TimerTest, DisposedInTheSameFrameItNeverFires) {
    MakeTimer(0)->Dispose();
    EXPECT_EQ(Frames(2, 1), "00");
}

TEST_F(TimerTest, StartInsideItsOwnCallbackHasNoEffect) {
    auto timer = MakeTimer(1);
    timer->AutoRelease = false;
    // Captures a raw pointer, since a shared one would make the timer own itself through its
    // callback.
    timer->Callback = [&, timer = timer.get()](const std::any&) { timer->Start(); };
    Frames(1, 1);
    EXPECT_FALSE(timer->Enabled());
}

TEST_F(TimerTest, AFailingCallbackNeitherRepeatsNorStopsTheOthers) {
    auto failing = MakeTimer(1);
    // Counts before it throws, so that both timers show in fired.
    failing->Callback = [&](const std::any&) { ++fired, throw std::runtime_error("broken"); };
    MakeTimer(1);
    engine.Step(1);
    TimerManager::Instance().Update();
    EXPECT_EQ(fired, 2);
    EXPECT_EQ(Frames(2, 1), "00");
}

}  // namespace
}  // namespace Framework
