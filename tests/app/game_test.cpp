#include "app/game.h"

#include "base/log.h"
#include "core/game_state.h"
#include "engine/test_host.h"
#include "engine/time.h"
#include "tests/lua/scripts.h"

using Client::Game;
using Client::GameState;
using Client::GameStateManager;

namespace {

// Records what happens to the modules.
struct Story {
    std::string text;
    std::string Take() { return std::exchange(text, ""); }
};

class Module final : public Framework::IModule {
public:
    Module(Story& story, std::string name) : story_(story), name_(std::move(name)) {}
    bool isReady = true;
    // The error is thrown after the call has been recorded, so failing calls show up in the story
    // too.
    bool failsOnTick = false, failsOnFini = false;

    void Init() override { Tell("init"); }
    bool IsInited() override { return isReady; }
    void Fini() override {
        Tell("fini");
        if (failsOnFini) throw std::runtime_error("fini");
    }
    void Tick() override {
        Tell("tick");
        if (failsOnTick) throw std::runtime_error("tick");
    }
    void Update() override { Tell("update"); }
    void LateUpdate() override { Tell("late"); }

private:
    // The space after each entry is why the expected texts end with one.
    void Tell(const char* what) { story_.text += name_ + "." + what + " "; }
    Story& story_;
    std::string name_;
};

class ModuleLoop : public testing::Test {
protected:
    // The order of the members matters: the story must exist before the modules that refer to it,
    // and the modules must outlive the game that points to them.
    engine::TestEngine engine;
    Story story;
    Module a{story, "a"}, b{story, "b"}, c{story, "c"};
    Game game{{&a, &b, &c}};

    // IsInited is what drives the start, so it is called until it returns true. This would never
    // end with a module that isn't ready.
    void BringUp() {
        game.Init();
        while (!game.IsInited()) continue;
        story.Take();
    }
    // Moves time on first, so that Update sees the new time. LateUpdate isn't included.
    std::string Frame(double seconds) {
        engine.Step(seconds);
        game.Update();
        return story.Take();
    }
};

TEST_F(ModuleLoop, BringsModulesUpOneByOne) {
    EXPECT_EQ(game.GetModuleCount(), 3);
    game.Init();
    b.isReady = false;
    EXPECT_FALSE(game.IsInited());
    EXPECT_EQ(story.Take(), "a.init ");
    EXPECT_FALSE(game.IsInited());
    EXPECT_EQ(story.Take(), "b.init ");
    // b has begun but isn't ready, so this call starts nothing and c has to wait. Only a counts as
    // up, and only a runs in the frame below.
    EXPECT_FALSE(game.IsInited());
    EXPECT_EQ(game.GetInitedModuleCount(), 1);
    EXPECT_EQ(Frame(0.1), "a.tick a.update ");
    b.isReady = true;
    // This call finds b ready and starts c, and the next one finds c ready. That is why the first
    // still returns false.
    EXPECT_FALSE(game.IsInited());
    EXPECT_TRUE(game.IsInited());
    EXPECT_EQ(story.Take(), "c.init ");
    EXPECT_TRUE(game.IsInited());
}

TEST_F(ModuleLoop, TicksTenTimesASecondOfGameTimeAndNeverCatchesUp) {
    BringUp();
    // Counted from BringUp, the frames end at 0.01, 0.06, 0.11, 0.61 and 0.66 seconds. The first
    // one ticks at once, and 0.06 is too early for the next tick. The half second up to 0.61
    // brings one tick instead of five, and 0.66 is too early again.
    EXPECT_EQ(Frame(0.01), "a.tick b.tick c.tick a.update b.update c.update ");
    EXPECT_EQ(Frame(0.05), "a.update b.update c.update ");
    EXPECT_EQ(Frame(0.05), "a.tick b.tick c.tick a.update b.update c.update ");
    EXPECT_EQ(Frame(0.5), "a.tick b.tick c.tick a.update b.update c.update ");
    EXPECT_EQ(Frame(0.05), "a.update b.update c.update ");
    // With game time standing still, a second of real time brings no tick, but updates go on.
    engine::Time::SetScale(0);
    EXPECT_EQ(Frame(1), "a.update b.update c.update ");
    game.LateUpdate();
    EXPECT_EQ(story.Take(), "a.late b.late c.late ");
}

TEST_F(ModuleLoop, LeavesOutModulesThatAreBusy) {
    BringUp();
    b.isReady = false;
    EXPECT_EQ(Frame(0.1), "a.tick c.tick a.update c.update ");
    // b is still busy but has been started, so it gets its Fini too, in the reverse order of
    // starting.
    game.Fini();
    EXPECT_EQ(story.Take(), "c.fini b.fini a.fini ");
}

TEST_F(ModuleLoop, AResetWhileAModuleComesUpLeavesNothingHanging) {
    b.isReady = false;
    game.Init();
    game.IsInited();
    game.IsInited();
    // b was started but never became ready, and is still taken down. c was never started, so it
    // hears nothing.
    game.Fini();
    EXPECT_EQ(story.Take(), "a.init b.init b.fini a.fini ");
    game.Fini();
    EXPECT_EQ(story.Take(), "");
    // After the reset the modules start from the first one again.
    game.Init();
    game.IsInited();
    game.IsInited();
    EXPECT_EQ(story.Take(), "a.init b.init ");
}

TEST_F(ModuleLoop, AnErrorCostsTheOthersNothingAndThePlayerHearsOfOneThatStays) {
    base::LogCapture log;
    BringUp();
    a.failsOnTick = true;
    EXPECT_EQ(Frame(0.1), "a.tick b.tick c.tick a.update b.update c.update ");
    EXPECT_EQ(log.Count("Tick of "), 1);
    // About ten more seconds of the same error add no further log line, just a single alert.
    for (int i = 0; i < 100; ++i) Frame(0.1);
    EXPECT_EQ(log.Count("Tick of "), 1);
    EXPECT_EQ(log.Count("Alert: "), 1);
    // One tick that succeeds ends the series, so the next error is logged anew.
    a.failsOnTick = false;
    Frame(0.1);
    a.failsOnTick = true;
    Frame(0.1);
    EXPECT_EQ(log.Count("Tick of "), 2);
    a.failsOnFini = true;
    game.Fini();
    EXPECT_TRUE(story.Take().ends_with("c.fini b.fini a.fini "));
}

TEST_F(ModuleLoop, ASecondInitChangesNothing) {
    game.Init();
    game.IsInited();
    // A second Init halfway keeps the progress: the next call goes on with b instead of starting a
    // again.
    game.Init();
    game.IsInited();
    EXPECT_EQ(story.Take(), "a.init b.init ");
    while (!game.IsInited()) continue;
    game.Init();
    EXPECT_TRUE(game.IsInited());
    EXPECT_EQ(story.Take(), "c.init ");
}

class States : public testing::Test {
protected:
    engine::TestEngine engine;
    base::LogCapture log;
    GameStateManager& manager = GameStateManager::Instance();
};

struct Told : GameState {
    Told(Story& story, std::string name) : GameState(std::move(name)), story(story) {}
    void NativeOnEnter() override { story.text += Name() + "+ "; }
    void NativeOnLeave() override { story.text += Name() + "- "; }
    void NativeOnTick() override { story.text += Name() + ".tick "; }
    void NativeOnUpdate() override { story.text += Name() + ".update "; }
    Story& story;
};

TEST_F(States, FollowEachOther) {
    Story story;
    auto first = std::make_shared<Told>(story, "First");
    manager.Change(first);
    manager.Tick();
    manager.Update();
    // The state made from a bare name writes nothing to the story, so the story ends with the
    // first state's leaving.
    manager.Change("ByNameAlone");
    manager.Tick();
    EXPECT_EQ(manager.CurrentState()->Name(), "ByNameAlone");
    EXPECT_EQ(story.Take(), "First+ First.tick First.update First- ");
    EXPECT_TRUE(log.Has(base::LogLevel::Info, "GameState: null -> First"));
    EXPECT_TRUE(log.Has(base::LogLevel::Info, "GameState: First -> ByNameAlone"));
}

// A script's functions, such as OnTick, replace those of a state. They can call the replaced function under two names,
// such as NativeOnTick and CSharpOnTick.
class ScriptedStates : public ScriptTest {
protected:
    GameStateManager& manager = GameStateManager::Instance();
};

TEST_F(ScriptedStates, KeepTheirScriptUntilTheyAreLeftForGood) {
    // The script calls the replaced function under both names, so one Tick writes First.tick
    // twice. A single one means that the script is no longer in use.
    Start({{"Game/State/First.lua",
            "return {OnTick = function(state) ticked = state.Name state:NativeOnTick() state:CSharpOnTick() end}"}});
    Story story;
    auto first = std::make_shared<Told>(story, "First");
    manager.Change(first);
    manager.Tick();
    manager.Update();
    EXPECT_EQ(Global("ticked"), "First");
    EXPECT_EQ(story.Take(), "First+ First.tick First.tick First.update ");

    // The state is left and entered again before the next Update, and its script survives.
    manager.Change("Second");
    manager.Change(first);
    manager.Update();
    story.Take();
    manager.Tick();
    EXPECT_EQ(story.Take(), "First.tick First.tick ");

    // Here an Update passes while another state is current. After that the script is gone, and the
    // state's own function runs once.
    manager.Change("Second");
    manager.Update();
    manager.Change(first);
    story.Take();
    manager.Tick();
    EXPECT_EQ(story.Take(), "First.tick ");
}

TEST_F(ScriptedStates, AreLeftEvenWhenTheirScriptFails) {
    // OnLeave replaces the state's own function and fails without calling it. The First- in the
    // story shows that this function runs nevertheless.
    Start({{"Game/State/First.lua", "return {OnLeave = function() error('no such page') end}"}});
    base::LogCapture log;
    Story story;
    manager.Change(std::make_shared<Told>(story, "First"));
    manager.Change(std::make_shared<Told>(story, "Second"));
    EXPECT_EQ(story.Take(), "First+ First- Second+ ") << "what it held is given back";
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "no such page"));
}

// Scripts must not get copies of the services, because calls to a copy would have no effect.
TEST_F(ScriptedStates, GetTheClientsServicesAndNoCopies) {
    Start({});
    int services = 0;
    for (const base::Type* type : base::Type::All()) {
        const bool isService = std::ranges::any_of(
            type->Members(), [](auto& member) { return member.IsStatic() && member.name == "Instance"; });
        if (!isService) continue;
        ++services;
        // Reads Instance twice in Lua. If it handed out copies, the two would be different objects
        // and the comparison would be false.
        const std::string instance = type->Name() + ".Instance";
        EXPECT_EQ(Global(instance + " == " + instance), "true") << instance;
    }
    // Makes sure that the loop has really found services, since it would pass without checking
    // anything if there were none.
    EXPECT_GT(services, 30);
}

}  // namespace
