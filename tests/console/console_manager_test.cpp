/*
 * Drives the console through its manager, through simulated input and by stepping frames, and
 * checks which custom mode is current and what it is told. Fake modes are registered at namespace
 * scope and append their enable, disable, show, hide and text callbacks to one shared list, which
 * the fixture empties before a test begins. The manager is a single shared instance, so a test
 * adds a frame object to the scene and then opens the manager on it. The last tests need neither:
 * they refresh a SerialView against a fake mode whose range of numbers they set themselves.
 */
#include "console/console_manager.h"

#include "console/console_frame.h"
#include "console/debug_manager.h"
#include "console/screen_overlays.h"
#include "console/serial_view.h"
#include "engine/files.h"
#include "engine/graphics/drawing.h"
#include "tests/console/console_test.h"

namespace DebugConsole {
namespace {

using base::LogLevel;
using testing::ElementsAre;

// One list for all modes, so that the order of callbacks across two modes can be checked, not just
// the order within one.
std::vector<std::string> calls;

// Records what the console calls.
struct TestMode : ConsoleCustomMode {
    explicit TestMode(std::string name = "") : name(std::move(name)) {}
    std::string GetName() const override { return name; }
    // Records the call before it throws, so a broken mode still leaves its "enabled" entry.
    void OnEnable() override {
        calls.push_back(name + " enabled");
        if (isBroken) throw std::runtime_error("broken mode");
    }
    void OnDisable() override { calls.push_back(name + " disabled"); }
    void OnShow() override { calls.push_back(name + " shown"); }
    void OnHide() override { calls.push_back(name + " hidden"); }
    void OnTextInput(const std::string& input) override { calls.push_back(input); }
    int GetStartTextSerial() const override { return start; }
    int GetEndTextSerial() const override { return end; }
    std::string GetText(int serial) const override {
        // Makes a single line fail in the middle of a range, after others have been read
        // successfully.
        if (serial == 666) throw std::runtime_error("unlucky line");
        return std::to_string(serial);
    }
    int GetStartButtonSerial() const override { return 0; }
    int GetEndButtonSerial() const override { return -1; }
    std::string GetButtonName(int) const override { return ""; }
    void OnButton(int) override {}

    std::string name;
    bool isBroken = false;
    // Both ends belong to the range: 0 to -1 is empty, and 0 to 3 has four lines.
    int start = 0, end = -1;
};

// The priorities put these modes before and after the client's own.
const CustomModeAttribute FIRST(-2, [] { return std::make_unique<TestMode>("A"); });
// Follows "A" directly, which gives it index 1; the tests rely on that when they call
// OnModeChanged(1).
const CustomModeAttribute SECOND(-1, [] { return std::make_unique<TestMode>("B"); });
// The flag is set after construction, so making this mode succeeds and only enabling it throws.
const CustomModeAttribute THIRD(1000, [] {
    auto mode = std::make_unique<TestMode>("C");
    mode->isBroken = true;
    return mode;
});
// Fails one stage earlier than "C": there is no object that could be asked for a name, and the
// list of modes is expected to have an empty name in its place.
const CustomModeAttribute FOURTH(1001,
                                 []() -> std::unique_ptr<ConsoleCustomMode> { throw std::runtime_error("no mode"); });

class ConsoleManagerTest : public ConsoleTest {
protected:
    // The list is global and outlives a test, so entries left by the test before would otherwise
    // be compared as well.
    ConsoleManagerTest() { calls.clear(); }
    ConsoleUIMain& AddFrame() { return engine::SceneObject::Create("Console").Add<ConsoleUIMain>(); }
    ConsoleManager& manager = ConsoleManager::Instance();
};

// Open and Close are both called while the scene has no frame, and each has to log the message,
// which makes two. Later, with two frames in the scene, showing the second one must open neither
// it nor the manager.
TEST_F(ConsoleManagerTest, NeedsAFrame) {
    manager.Open();
    manager.Close();
    EXPECT_FALSE(manager.IsOpening());
    EXPECT_EQ(log.Count("There's no ConsoleMono, please drag 'Console' to your scene."), 2);
    AddFrame();
    ConsoleUIMain& second = AddFrame();
    second.Show(ShowEnum::UILayout);
    EXPECT_FALSE(second.IsShow() || manager.IsOpening());
}

// The chosen mode must outlive the frame that showed it. Mode 1 is chosen on the first frame
// object, which is then destroyed, and the second one opens with "B" although nothing was chosen
// there.
TEST_F(ConsoleManagerTest, AnotherFrameGoesOnWhereTheFirstEnded) {
    ConsoleUIMain& first = AddFrame();
    manager.Open();
    manager.OnModeChanged(1);
    first.GetObject().Destroy();
    engine.StepFrames(2);
    EXPECT_FALSE(manager.IsOpening());
    AddFrame();
    manager.Open();
    engine.StepFrames(2);
    EXPECT_TRUE(manager.IsOpening());
    EXPECT_EQ(manager.GetMode()->GetName(), "B");
}

TEST_F(ConsoleManagerTest, ShowsItsModesInTheirOrder) {
    AddFrame();
    manager.Open();
    EXPECT_TRUE(manager.IsOpening());
    // Only the two names at either end have fixed places. The client's own modes lie between them
    // and are compared by their relative order, so more of them could be added without changing
    // the test.
    auto names = manager.GetModeNames();
    EXPECT_THAT(std::vector(names.begin(), names.begin() + 2), ElementsAre("A", "B"));
    EXPECT_THAT(std::vector(names.end() - 2, names.end()), ElementsAre("C", ""));
    const auto place = [&](const char* name) { return std::ranges::find(names, name) - names.begin(); };
    EXPECT_TRUE(place("展现神迹") < place("控制台") && place("控制台") < place("Lua监视器"));
    EXPECT_LT(place("Lua监视器"), place("隐藏服务器列表"));

    // Opening has already enabled and shown "A"; without clearing, those entries would stand
    // before the ones of the switch.
    calls.clear();
    manager.OnModeChanged(1);
    EXPECT_THAT(calls, ElementsAre("A hidden", "A disabled", "B enabled", "B shown"));
    manager.Close();
    manager.Open();
    EXPECT_EQ(manager.GetMode()->GetName(), "B");

    // The second to last mode is "C", whose OnEnable throws. The manager has to log that, keep no
    // current mode and close, instead of going on with a half-enabled one.
    manager.OnModeChanged(int(names.size()) - 2);
    EXPECT_TRUE(log.Has(LogLevel::Error, "broken mode"));
    EXPECT_EQ(manager.GetMode(), nullptr);
    EXPECT_FALSE(manager.IsOpening());
    // The last mode can't even be made. The result has to be the same: an error in the log and no
    // current mode.
    manager.OnModeChanged(int(names.size()) - 1);
    EXPECT_TRUE(log.Has(LogLevel::Error, "no mode"));
    EXPECT_EQ(manager.GetMode(), nullptr);
}

// The console reacts to the release of the key, not to the press. While f9 is held the state is
// still the old one, hence EXPECT_NE, and only the frame after the release brings the new one.
TEST_F(ConsoleManagerTest, AKeyOpensAndClosesIt) {
    AddFrame();
    auto& debug = Client::DebugManager::Instance();
    debug.Init();
    for (bool isOpen : {true, false}) {
        engine::Input::Press("f9");
        engine.Step(0.1);
        debug.Update();
        EXPECT_NE(manager.IsOpening(), isOpen);
        engine::Input::Release("f9");
        engine.Step(0.1);
        debug.Update();
        EXPECT_EQ(manager.IsOpening(), isOpen);
    }
}

TEST_F(ConsoleManagerTest, DrawnSignsSwitchTheTools) {
    AddFrame();
    auto& code = engine::SceneObject::Create("Code");
    auto& debug = Client::DebugManager::Instance();
    debug.Init();
    auto step = [&] {
        // The gesture manager is updated by hand after each frame, so it gets to see every point
        // of the path and not just the corners.
        engine.Step(0.01);
        SignGestureManager::Instance().Update();
    };
    // Draws connected lines of six moves of 40 units each, so 240 units long, and turns by the
    // given angle after each line. Eight lines with 90 degrees go round a square twice, and with
    // -90 degrees the other way round. Fifteen lines with 144 degrees go round a five-pointed star
    // three times, since 5 * 144 = 720 closes it.
    auto draw = [&](int lines, float turn) {
        base::Vector2 place(500, 200);
        engine::Input::MovePointer(place);
        engine::Input::Press(engine::Input::POINTER);
        step();
        for (int i = 0; i < lines * 6; ++i) {
            // Integer division gives moves 0 to 5 to the first line, 6 to 11 to the second and so
            // on, so the direction changes only at corners.
            const int corner = i / 6;
            const float angle = glm::radians(float(corner) * turn);
            place += base::Vector2(std::cos(angle), std::sin(angle)) * 40.0f;
            engine::Input::MovePointer(place);
            step();
        }
        engine::Input::Release(engine::Input::POINTER);
        step();
    };
    draw(8, 90);
    EXPECT_TRUE(code.Get<ScreenFrameRate>());
    draw(8, -90);
    EXPECT_FALSE(code.Get<ScreenFrameRate>());
    draw(15, 144);
    EXPECT_TRUE(manager.IsOpening());
    // After Fini signs must have no effect, so the same star is drawn again and the console has to
    // stay as it is.
    debug.Fini();
    draw(15, 144);
    EXPECT_TRUE(manager.IsOpening());
}

TEST_F(ConsoleManagerTest, IsUsedWithThePointer) {
    AddFrame();
    manager.Open();
    // Takes y from the top, while the pointer's y counts from the bottom: click(100, 20) presses
    // at a height of 700. Press and release get frames of their own, so that the console sees
    // both.
    auto click = [&](float x, float y) {
        engine::Input::MovePointer({x, 720 - y});
        engine::Input::Press(engine::Input::POINTER);
        engine.Step(0.1);
        engine::Input::Release(engine::Input::POINTER);
        engine.StepFrames(2);
    };
    click(100, 20);   // the selector
    click(100, 106);  // its second mode
    EXPECT_EQ(manager.GetMode()->GetName(), "B");
    // Text set by the mode must reach the input line, which needs frames, before more is typed
    // behind it. What is sent in the end is "help" and " me" together.
    manager.GetMode()->SetInput("help");
    engine.StepFrames(2);
    click(100, 694);  // the input line
    engine::Input::Type(" me");
    engine.Step(0.1);
    calls.clear();
    click(1200, 694);
    EXPECT_THAT(calls, ElementsAre("help me"));
    click(1200, 20);  // collapses the console
    EXPECT_THAT(calls, ElementsAre("help me", "B hidden"));
}

// Each step of a slow drag is only a tiny part of a long list, but must not be lost.
TEST_F(ConsoleManagerTest, LongTextsCanBeDraggedSlowly) {
    auto& host = engine.GetHost();
    // The test fills a data folder of its own with one font and a skin that refers to it by its
    // path without the extension.
    host.dataFolder = host.WritableFolder() + "/data";
    const std::string fonts = host.dataFolder + "/Resources/fonts/";
    engine::Files::Write(fonts + "sans.ttf", engine::Files::Read("sample/fonts/sans.ttf"));
    engine::Files::Write(fonts + "gui.data.json", R"({"type": "GuiSkin", "font": {"$asset": "fonts/sans"}})");
    AddFrame();
    manager.Open();
    // The cast holds because the current mode is one of those registered above. The range 0 to 200
    // gives 201 lines, far more than fit on the screen.
    static_cast<TestMode&>(*manager.GetMode()).end = 200;
    engine.StepFrames(2);
    // Collects the corners of everything drawn in the last frame. If the text has scrolled, some
    // corners differ, so the test needn't know how the position is stored.
    auto picture = [] {
        std::vector<base::Vector3> corners;
        for (auto& command : engine::Graphics::LastFrame())
            if (auto* draw = std::get_if<engine::DrawCommand>(&command))
                corners.insert(corners.end(), draw->mesh->Data().vertices.begin(), draw->mesh->Data().vertices.end());
        return corners;
    };
    const auto atTheEnd = picture();
    engine::Input::MovePointer({400, 200});
    engine::Input::Press(engine::Input::POINTER);
    // Moves the pointer from 200 down to 101, one unit a frame. If such small moves were rounded
    // away one by one, the picture would stay the same.
    for (float y = 200; y > 100; --y) {
        engine::Input::MovePointer({400, y});
        engine.Step(0.1);
    }
    engine::Input::Release(engine::Input::POINTER);
    engine.StepFrames(2);
    EXPECT_FALSE(picture() == atTheEnd);
}

// The collapsed console can be dragged, and a tap opens it.
TEST_F(ConsoleManagerTest, FoldsToAButtonThatMoves) {
    AddFrame().defaultShowEnum = ShowEnum::None;
    manager.Open();
    manager.Show(ShowEnum::LevitatedSphere);
    // Cleared after folding, so that "A shown" at the end can come only from the tap.
    calls.clear();
    // Drags if the two points differ and taps if they are the same.
    auto touch = [&](base::Vector2 from, base::Vector2 to) {
        engine::Input::MovePointer(from);
        engine::Input::Press(engine::Input::POINTER);
        engine.Step(0.1);
        engine::Input::MovePointer(to);
        engine.Step(0.1);
        engine::Input::Release(engine::Input::POINTER);
        engine.Step(0.1);
    };
    const base::Vector2 place(72, 720 - 144), other(400, 300);
    touch(place, other);
    EXPECT_TRUE(calls.empty());
    // The button has moved away, so a tap at its former place must do nothing. The tap at the new
    // place then opens the console.
    touch(place, place);
    EXPECT_TRUE(calls.empty());
    touch(other, other);
    EXPECT_THAT(calls, ElementsAre("A shown"));
}

// Pointers to members tell the view which numbers and texts of a mode it follows, so it needs no
// code of its own for this kind of entry.
const SerialView::Source TEXTS = {&ConsoleCustomMode::ShowTextPanel, &ConsoleCustomMode::GetStartTextSerial,
                                  &ConsoleCustomMode::GetEndTextSerial, &ConsoleCustomMode::GetText};

// One view goes through all the cases, so each case starts with the entries of the one before.
// From 0-3 to 2-5 it must drop two entries and add two, while 20-21 shares nothing with 6-7 and
// replaces all of it.
TEST(SerialViewTest, FollowsTheNumbersOfTheMode) {
    struct Case {
        int start, end;
        std::string shown;
    };
    TestMode mode;
    SerialView view(TEXTS);
    for (auto& [start, end, shown] : std::vector<Case>{{0, -1, ""},
                                                       {0, 3, "0 1 2 3 "},
                                                       {2, 5, "2 3 4 5 "},
                                                       {6, 7, "6 7 "},
                                                       {20, 21, "20 21 "},
                                                       {22, 21, ""},
                                                       {22, 22, "22 "}}) {
        mode.start = start;
        mode.end = end;
        view.Refresh(&mode);
        std::string texts;
        for (auto& entry : view.Entries()) texts += entry.text + " ";
        EXPECT_EQ(texts, shown);
    }
}

TEST(SerialViewTest, StopsAtAnError) {
    TestMode mode;
    SerialView view(TEXTS);
    mode.start = 665;
    mode.end = 667;
    EXPECT_THROW(view.Refresh(&mode), std::runtime_error);
    EXPECT_TRUE(view.IsError());
    view.Refresh(&mode);
    EXPECT_EQ(view.Entries().size(), 1u);
    view.Clear();
    mode.start = mode.end = 3;
    view.Refresh(&mode);
    EXPECT_EQ(view.Entries().size(), 1u);
    EXPECT_FALSE(view.IsError());
}

}  // namespace
}  // namespace DebugConsole
