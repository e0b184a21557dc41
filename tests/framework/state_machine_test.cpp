/*
 * Checks two kinds of state machine by the story their states write: + for entering, - for
 * leaving, t and u for ticks and updates, each followed by the state's name. In the first kind the
 * next state is passed to Change, by the caller or by a state itself. In the second a state
 * returns its successor from DoEvent or DoTick. Story() takes the text and empties it, so a check
 * covers what happened since the last one.
 */
#include "framework/state_machine.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/test_host.h"
#include "framework/finite_state_machine.h"
#include "framework/thread_safe_logger.h"

namespace Framework {
namespace {

std::string story;
std::string Story() {
    return std::exchange(story, "");
}

struct TestState : IState {
    TestState(
        std::string name, std::function<void(const std::string&)> react = [](const std::string&) {})
        : name(std::move(name)), react(std::move(react)) {}
    void OnEnter() override { Note("+"); }
    void OnLeave() override { Note("-"); }
    void OnTick() override { Note("t"); }
    void OnUpdate() override { Note("u"); }
    void Note(const std::string& what) {
        // Written before react runs, so a change that react makes appears after its cause.
        story += what + name;
        react(what);
    }
    std::string name;
    std::function<void(const std::string&)> react;
};

TEST(StateMachine, ForwardsToTheCurrentState) {
    StateMachine machine;
    machine.Tick();
    machine.Change(std::make_shared<TestState>("a"));
    machine.Tick();
    machine.Update();
    machine.Change(std::make_shared<TestState>("b"));
    machine.Change(nullptr);
    machine.Update();
    // The first Tick and the last Update meet no state and leave no trace.
    EXPECT_EQ(Story(), "+ataua-a+b-b");
}

TEST(StateMachine, AStateMayHandOverAtOnce) {
    StateMachine machine;
    machine.Change(std::make_shared<TestState>("a", [&](const std::string& what) {
        // Called from OnEnter of a, while the outer Change is still running; a is left at once and
        // b entered.
        if (what == "+") machine.Change(std::make_shared<TestState>("b"));
    }));
    EXPECT_EQ(Story(), "+a-a+b");
}

TEST(StateMachine, NothingIsEnteredWhileAStateIsLeft) {
    base::LogCapture log;
    StateMachine machine;
    bool stubborn = true;
    auto first = std::make_shared<TestState>("a", [&](const std::string& what) {
        if (what == "-" && stubborn) machine.Change(std::make_shared<TestState>("b"));
    });
    machine.Change(first);
    // The attempt to enter b fails inside OnLeave, and the exception comes out of the outer
    // Change, so a stays current.
    EXPECT_THROW(machine.Change(nullptr), std::logic_error);
    EXPECT_EQ(machine.CurrentState(), first);
    // The logger holds its lines until Update, so the capture would miss the error without this.
    ThreadSafeLogger::Instance().Update();
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "状态机Leave异常, 不允许在状态机的OnLeave()方法中尝试进入其它状态"));
    stubborn = false;
    machine.Change(nullptr);
    // The state a is told to leave twice, for the change that failed and for the one that worked,
    // and b never appears.
    EXPECT_EQ(Story(), "+a-a-a");
}

struct Machine;
struct Step : FSM::FiniteStateMachine<Machine>::State {
    Step(Machine* machine, std::string name) : State(machine), name(std::move(name)) {}
    std::string name;

protected:
    void OnEnter(const FSM::Event&, State*) override { story += "+" + name; }
    void OnExit(const FSM::Event& event, State*) override {
        // Null for events other than ticks, which then add no number to the story.
        auto tick = dynamic_cast<const FSM::TickEvent*>(&event);
        story += "-" + name + (tick ? std::to_string(int(tick->DeltaTime)) : "");
    }
    std::shared_ptr<State> DoEvent(const FSM::Event& event) override;
    std::shared_ptr<State> DoTick(float) override {
        // The apostrophe marks a successor made by time-out, so b is followed by b'.
        return IsTimeOut() ? std::make_shared<Step>(Content(), name + "'") : Stay();
    }
};
struct Machine : FSM::FiniteStateMachine<Machine> {
    Machine() : FiniteStateMachine(this) {
        // The lambda keeps this, so a Machine must not be copied or moved.
        SetEnterStateConstructor([this] { return std::make_shared<Step>(this, "a"); });
    }
};
// Defined down here because calling Stop() needs the complete Machine.
std::shared_ptr<Step::State> Step::DoEvent(const FSM::Event& event) {
    if (event.ID == 1) return std::make_shared<Step>(Content(), "b");
    if (event.ID == 2) Content()->Stop();
    return Stay();
}

TEST(FiniteStateMachine, StatesNameTheirSuccessors) {
    engine::TestEngine engine;
    base::LogCapture log;
    Machine machine;
    // There is no state yet, and event 1 is lost: had a received it, b would be in the story.
    EXPECT_FALSE(machine.Input(FSM::Event(1)));
    EXPECT_FALSE(machine.Tick(1));
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "FiniteStateMachine current state == null"));
    EXPECT_EQ(Story(), "+a");

    EXPECT_FALSE(machine.Input(FSM::Event(0)));
    EXPECT_TRUE(machine.Input(FSM::Event(1)));
    EXPECT_EQ(Story(), "-a+b");

    machine.CurrentState()->RedefineTimer(3);
    // A tick of 2 falls short of 3, and 2 + 2 = 4 passes it. The 2 in the story is the length of
    // the last tick, not the sum.
    EXPECT_FALSE(machine.Tick(2));
    EXPECT_TRUE(machine.Tick(2));
    EXPECT_EQ(Story(), "-b2+b'");
    EXPECT_EQ(machine.CurrentState()->Timer().Current(), 0);

    // Stop() is called within DoEvent, which then returns Stay(), so Input reports no change
    // although the machine has ended.
    EXPECT_FALSE(machine.Input(FSM::Event(2))) << "the state has changed the machine by itself";
    EXPECT_TRUE(machine.Finited());
}

}  // namespace
}  // namespace Framework
