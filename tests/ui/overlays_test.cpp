/*
 * Checks the small widgets that are drawn over the rest: tips next to a touched item, damage
 * numbers, and boards above battle units. The tips tests pass a target rectangle through the
 * widget's context and compare the resulting screen rectangle. The battle tests call the managers'
 * Tick and LateUpdate by hand and observe which numbers have been shown and how the boards are
 * ordered. The battle managers and their config are singletons, so what a test puts in must be
 * taken out again at its end.
 */
#include "bridges/java_bridge.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleConstConfig.h"
#include "engine/input.h"
#include "tests/ui/ui_test.h"
#include "ui/damage_numbers.h"
#include "ui/fight_boards.h"
#include "ui/tips.h"

namespace XUI {
namespace {

using namespace base;
using engine::SceneObject;

// Tips

class TipsTest : public UITest {
protected:
    // The view has a fixed size of 200 x 100, from which the expected corners below are worked
    // out.
    TipsTest() {
        Write("prefabs/ui/XUITipsItem.template.json",
              R"({"components": [{"type": "RectTransform", "sizeDelta": [200, 100]}]})");
        AddScript("XUITipsItem");
    }
    // The rectangle that the tips cover for a target of 50 x 50 pixels.
    Rect PlaceFor(const Vector2& position, int side = 0) {
        // Clearing the context keeps values of an earlier case from leaking into this one.
        // Position, size and pivot travel as strings, the side as an integer, and 0 leaves the
        // choice of side to the tips.
        auto tips = XUIManager::GetUI("XUITipsItem");
        tips->Context()->Clear();
        auto set = [&](const char* name, float value) { tips->Context()->SetStringParameter(name, ToText(value)); };
        set("posX", position.x), set("posY", position.y);
        set("width", 50), set("height", 50);
        set("pivotX", 0.5f), set("pivotY", 0.5f);
        tips->Context()->SetIntegerParameter("postype", side);
        Open("XUITipsItem");
        // The tips need some frames to be laid out and moved, so their corners are read only after
        // that. Corner 0 is the lower left and corner 2 the upper right.
        for (int i = 0; i < 4; ++i) Frame();
        const auto corners = tips->XUIRectTrans()->WorldCorners();
        tips->Close();
        return {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
    }
};

TEST_F(TipsTest, StandTowardsTheMiddleAndInsideTheScreen) {
    Start();
    struct Case {
        Vector2 target;
        int side;
        Vector2 corner;  // lower left corner of the tips
    };
    // The target reaches 25 pixels to each side of its centre. At (1000, 200) its left edge is
    // 975, so the tips start at 975 - 200 = 775 and, above it, at 225. The last two cases keep 20
    // pixels to the edges of a 1280 x 720 screen: x = 60 - 100 = -40 becomes 20, and the far
    // corner becomes 1280 - 200 - 20 = 1060 and 720 - 100 - 20 = 600.
    for (auto [target, side, corner] : {
             Case{{200, 200}, 0, {225, 225}},                          // towards the middle, here up and to the right
             Case{{1000, 200}, 0, {775, 225}},                         //
             Case{{1000, 600}, 0, {775, 475}},                         //
             Case{{200, 600}, 0, {225, 475}},                          //
             Case{{600, 400}, int(XUITips::PosType::MB), {500, 275}},  // on the requested side
             Case{{60, 400}, int(XUITips::PosType::MT), {20, 425}},    // moved away from the screen's edges
             Case{{1270, 710}, int(XUITips::PosType::RT), {1060, 600}},
         }) {
        const Rect place = PlaceFor(target, side);
        EXPECT_NEAR(place.x, corner.x, 0.01) << target.x << " " << target.y;
        EXPECT_NEAR(place.y, corner.y, 0.01) << target.x << " " << target.y;
        EXPECT_NEAR(place.width, 200, 0.01);
    }
    auto java = std::make_shared<ScriptedJava>();
    JavaBridge::SetInstance(java);
    // The safe area leaves out the upper 80 pixels, so its top is at 720 - 80 = 640. Less the
    // margin of 20, the tips may reach up to 620.
    java->answers = {{"IsNotchDevice", true}, {"CallGetSafeArea", {{0, 80, 1280, 640}}}};
    EXPECT_EQ(PlaceFor({600, 650}, int(XUITips::PosType::MT)).Top(), 620) << "below a notch at the upper edge";
}

// Tips stay at scale 0 until their place is known, so they are never seen jumping. A refresh
// during that time must not keep them hidden.
TEST_F(TipsTest, ShowOnceTheyAreLaidOutAndGoWithTheNextPress) {
    Start();
    auto tips = std::static_pointer_cast<XUITips>(Open("XUITipsItem"));
    auto& view = tips->XUIObject()->GetTransform();
    EXPECT_EQ(view.LocalScale(), Vector3(0));
    XUIManager::OpenUI("XUITipsItem");  // only refreshes it
    for (int i = 0; i < 4; ++i) Frame();
    EXPECT_EQ(view.LocalScale(), Vector3(1));

    auto press = [&] {
        engine::Input::MovePointer({640, 360});
        engine::Input::Press(engine::Input::POINTER);
        Frame();
        engine::Input::Release(engine::Input::POINTER);
        Frame();
    };
    // The mask is looked up through the transform because it is off at this point. Once on, it
    // lies under the pointer and receives the presses.
    auto* mask = engine::Scene::Find("XUIRoot")->GetTransform().Find("XUIRootSafe/LayerDialog/MaskDialog");
    mask->GetObject().SetActive(true);
    Frame();
    // A press on TouchObject is exempt and leaves the tips open. Without a TouchObject the same
    // press closes them.
    tips->TouchObject = &mask->GetObject();
    press();
    EXPECT_TRUE(tips->IsOpen());
    tips->TouchObject = nullptr;
    press();
    EXPECT_FALSE(tips->IsOpen());
}

// Damage numbers, and the boards over battle units

class BattleWidgetsTest : public UITest {
protected:
    // The number's script appends its value to a global when it opens, so the text records both
    // which numbers were shown and in what order.
    BattleWidgetsTest() {
        AddWidget("XUISceneDamageNum",
                  "function env.OnOpen() shown = (shown or '') .. "
                  "env.Widget.Context:GetIntegerParameter('numValue') .. ' ' end");
        AddWidget("XUISceneFight");
        auto config = MakeShared<GameConfiguration::BattleConstConfig>();
        config->DamageNumIntervalTime = 0.25f;
        ConfigDataManager::Instance().BattleConstConfigRef = config;
    }
    // Runs before the base fixture is torn down, so no number or config outlives the UI it belongs
    // to.
    ~BattleWidgetsTest() override {
        numbers.Fini();
        ConfigDataManager::Instance().Release();
    }
    // Each hit gets a new head object, so numbers can be matched to a unit by its id alone.
    void Hit(int64_t unit, int number) {
        numbers.Create(unit, GameConfiguration::Constant::DamageNumType::PhysicAttack, number,
                       &SceneObject::Create("Head"), -1, 0, "");
    }
    // Runs a tick, waits for the views to load, and returns all numbers that have been shown so far.
    std::string Tick() {
        // Game time advances by 0.1 seconds here. The loop then waits in real time with steps of
        // 0, so that views finish loading without shortening the interval between numbers.
        Frame(0.1);
        numbers.Tick();
        for (int i = 0; i < 50; ++i) {
            engine.Step(0);
            Framework::ResourceManager::Instance().Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return Global("shown or ''");
    }

    XUIDemageNumManager& numbers = XUIDemageNumManager::Instance();
};

TEST_F(BattleWidgetsTest, NumbersOfOneUnitWaitForEachOther) {
    Start();
    numbers.Init();
    for (int number : {1, 2, 3}) Hit(7, number);
    Hit(8, 10);
    std::vector<std::string> shown;
    for (int i = 0; i < 8; ++i) shown.push_back(Tick());
    // The interval is 0.25 seconds and a tick 0.1, so a waiting number comes three ticks after the
    // one before: 1 in the first tick, 2 in the fourth, 3 in the seventh. Unit 8 has its own
    // queue, so 10 does not wait for 1.
    EXPECT_THAT(shown, testing::ElementsAre("1 10 ", "1 10 ", "1 10 ", "1 10 2 ", "1 10 2 ", "1 10 2 ", "1 10 2 3 ",
                                            "1 10 2 3 "));

    // After a pause, the next number is shown at once. Numbers that still wait when the battle ends are dropped.
    for (int number : {4, 5}) Hit(7, number);
    EXPECT_EQ(Tick(), "1 10 2 3 4 ");
    // Number 5 is still waiting here. Six more ticks are well beyond the interval, so it would
    // have appeared if Clear had kept it.
    numbers.Clear();
    for (int i = 0; i < 5; ++i) Tick();
    EXPECT_EQ(Tick(), "1 10 2 3 4 ");
}

TEST_F(BattleWidgetsTest, LowerBoardsAreDrawnOverHigherOnes) {
    Start();
    auto& boards = XUIFightBoardManager::Instance();
    std::vector<XUIFightBoardManager::Board> all;
    for (float height : {5, 1, 3, 5}) {
        auto board = all.emplace_back(XUIFightBoardManager::Create());
        board->SetPosition({0, height, 0});
        XUIManager::OpenUI(board);
    }
    Await([&] { return std::all_of(all.begin(), all.end(), [](auto& board) { return board->IsOpen(); }); });
    boards.LateUpdate();
    std::vector<int> order;
    for (auto& board : all) order.push_back(board->XUIObject()->GetTransform().SiblingIndex());
    // Later siblings are drawn over earlier ones. The heights 5, 1, 3, 5 give the indices 0, 3, 2,
    // 1: the lowest board comes last, and the two of equal height keep their order of creation.
    EXPECT_THAT(order, testing::ElementsAre(0, 3, 2, 1));

    XUIFightBoardManager::CloseAll();
    EXPECT_FALSE(all[0]->IsOpen());
    XUIFightBoardManager::OpenAll();
    EXPECT_TRUE(all[0]->IsOpen());
    // A released board is kept and handed out again by the next Create.
    XUIFightBoardManager::Release(all[0]);
    EXPECT_EQ(XUIFightBoardManager::Create(), all[0]);
    boards.Fini();
}

}  // namespace
}  // namespace XUI
