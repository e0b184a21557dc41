/*
 * Draws controls through a component's OnGui() and plays a user's pointer, keys and wheel against
 * them. Show() installs the drawing function, the helpers queue input and step the engine, and
 * what the controls return is gathered in locals of the test. The functions hold those locals by
 * reference, so frames may be stepped only while they live.
 */
#include "engine/gui/gui.h"

#include "base/describe.h"
#include "engine/input.h"
#include "engine/scene_object.h"
#include "tests/engine/assets/asset_folder.h"

namespace engine {

struct GuiUser : Component {
    std::function<void()> draw;
    void OnGui() override { draw(); }
};
DESCRIBE(GuiUser, "Test.GuiUser") {
    type.base<Component>();
}

namespace {

using namespace base;

class GuiTest : public AssetTest {
protected:
    GuiTest() {
        Write("fonts/gui.data.json", R"({"type": "GuiSkin", "font": {"$asset": "sans"}, "fontSize": 20})");
        Write("sans.ttf", Files::Read("sample/fonts/sans.ttf"));
    }
    void Show(std::function<void()> draw) { SceneObject::Create("User").Add<GuiUser>().draw = std::move(draw); }

    // Positions are in pixels from the upper left corner, like those of the controls.
    void Move(float x, float y) {
        // Input counts y from the bottom of a screen 720 pixels high, so y = 120 becomes 600.
        Input::MovePointer({x, 720 - y});
        engine.Step(0.1);
    }
    void Press(float x, float y) {
        Input::MovePointer({x, 720 - y});
        Input::Press(Input::POINTER);
        engine.Step(0.1);
    }
    void LetGo() {
        Input::Release(Input::POINTER);
        engine.Step(0.1);
    }
    void Click(float x, float y) {
        Press(x, y);
        LetGo();
        engine.Step(0.1);
    }
    void Key(std::string_view key) {
        Input::Press(key);
        Input::Release(key);
        // A press and a release queued together show up in two successive frames, so the key needs
        // both to play out.
        engine.StepFrames(2);
    }
};

TEST_F(GuiTest, ButtonsArePressedWhereTheyAreSeen) {
    int first = 0, second = 0, disabled = 0;
    Show([&] {
        const Gui::Group group({100, 100, 200, 50});
        first += Gui::Button({0, 0, 100, 40}, "First");
        second += Gui::Button({100, 0, 300, 40}, "Second");  // cut off at 200
        // The disabled button lies over the other two, yet it must leave their presses to them.
        const Gui::Disabled off(true);
        disabled += Gui::Button({0, 0, 400, 40}, "Off");
    });
    Click(150, 120);
    EXPECT_EQ(std::pair(first, second), std::pair(1, 0));
    Click(290, 120);
    // This is 250 inside the group: within the second button's 100 to 400, but beyond the group's
    // edge at 200.
    Click(350, 120);
    EXPECT_EQ(std::pair(first, second), std::pair(1, 1));
    // A press that begins on one button and ends on another counts for neither.
    Press(150, 120);
    Move(250, 120);
    LetGo();
    EXPECT_EQ(std::pair(first, second), std::pair(1, 1));
    EXPECT_EQ(disabled, 0);
}

TEST_F(GuiTest, FieldsTakeWhatIsTyped) {
    std::string name = "ab", other;
    Show([&] {
        name = Gui::TextField("name", {0, 0, 200, 30}, name);
        other = Gui::TextField("other", {0, 40, 200, 30}, other);
    });
    Input::Type("x");
    engine.Step(0.1);
    EXPECT_EQ(name + other, "ab");
    Click(50, 10);
    Input::Type("哈é");
    engine.Step(0.1);
    EXPECT_EQ(name, "ab哈é");
    // From "ab哈é", left and backspace take out 哈 as one letter, then home and delete take out a.
    // That leaves "bé" with the cursor in front. The line break typed after c isn't inserted.
    for (const char* key : {"left", "backspace", "home", "delete"}) Key(key);
    Input::Type("c\n");
    engine.Step(0.1);
    EXPECT_EQ(name, "cbé");
    EXPECT_EQ(other, "");
}

TEST_F(GuiTest, ListsMoveWhenTheyAreDragged) {
    float offset = 0;
    int clicks = 0;
    Show([&] {
        const Gui::ScrollView view({0, 0, 200, 100}, offset, 400);
        clicks += Gui::Button({0, 0, 180, 400}, "");
    });
    Press(50, 90);
    Move(50, 40);
    LetGo();
    EXPECT_EQ(offset, 50);
    EXPECT_EQ(clicks, 0);
    Click(50, 50);
    EXPECT_EQ(clicks, 1);
    // The offset stops at 300, the 400 of the content less the 100 in view.
    Input::TurnWheel(-100);
    engine.Step(0.1);
    EXPECT_EQ(offset, 300);
    Press(190, 0);  // the scroll bar
    LetGo();
    EXPECT_EQ(offset, 0);
}

TEST_F(GuiTest, IsDrawnOverEverythingAndCutAtTheEdges) {
    Show([&] {
        const Gui::Group group({10, 10, 50, 50});
        // Unclipped, the box would span -10 to 490 across and 30 to 530 down. The group spans 10
        // to 60 both ways.
        Gui::Box({-20, 20, 500, 500});
        Gui::Label({0, 0, 500, 20}, "Many more letters than there is room for");
    });
    engine.Step(0.1);
    const DrawList& list = Graphics::LastFrame();
    ASSERT_GE(list.size(), 3u);
    std::vector<Bounds> bounds;
    // The interface is drawn last, so the box and the label are the last two commands.
    for (size_t i = list.size() - 2; i < list.size(); ++i)
        bounds.push_back(std::get<DrawCommand>(list[i]).mesh->Bounds());
    EXPECT_EQ(bounds[0].Min(), Vector3(10, 30, 0));
    EXPECT_EQ(bounds[0].Max(), Vector3(60, 60, 0));
    EXPECT_GE(bounds[1].Min().x, 10);
    EXPECT_LE(bounds[1].Max().x, 60);
    EXPECT_LT(bounds[1].Max().y, 40);
}

}  // namespace
}  // namespace engine
