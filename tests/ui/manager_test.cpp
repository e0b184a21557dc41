/*
 * Drives the UI manager through its static calls, and in places through Lua, then reads back which
 * widgets are open, which scene objects are on, and what was logged. Widgets are made up per test:
 * a test registers views and scripts by name, starts the UI, opens things and lets frames pass
 * until loading is done. A widget's name matters, because its prefix decides its type, and with it
 * the layer, the mask and what it closes. Opening is asynchronous, so a widget can be open in
 * logic before its view exists; checks that need the view wait for it first. The manager is a
 * singleton, so state carries over from one step of a test to the next.
 */
#include "audio/audio_source_manager.h"
#include "bridges/java_bridge.h"
#include "config/config_data_manager.h"
#include "config/tables/AudioConstConfig.h"
#include "core/net_data_manager.h"
#include "engine/audio/sound_list.h"
#include "engine/input.h"
#include "engine/time.h"
#include "tests/ui/ui_test.h"

namespace XUI {
namespace {

using namespace base;

// Adds what the manager tests ask most often: which widgets are open, whether a layer or mask is
// on, and a press of the back key.
class ManagerTest : public UITest {
protected:
    // Returns which of these widgets are open.
    std::string Shown(std::initializer_list<const char*> names) {
        // Names come back in the order of the list, not in the order of opening, with single
        // spaces between them. An empty result means that none is open.
        std::string shown;
        for (const char* name : names)
            if (XUIManager::GetUI(name)->IsOpen()) shown += std::string(shown.empty() ? "" : " ") + name;
        return shown;
    }
    // The path is relative to the safe root. Masks and layers that are switched off are expected
    // not to be found, so the result tells on from off, not merely whether the object was ever
    // created.
    bool IsOn(const char* path) { return engine::Scene::Find(std::string("XUIRoot/XUIRootSafe/") + path); }
    // The key is held for one frame and released for another, so that a second call counts as a
    // new press and not as the same key still held.
    void Back() {
        engine::Input::Press("escape");
        Frame();
        engine::Input::Release("escape");
        Frame();
    }
};

// Needs no fixture, because type and guide flag are worked out from the name alone.
TEST(UITypes, FollowFromTheName) {
    struct Case {
        const char* name;
        UIType type;
        bool isForGuides;
    };
    // The last two cases fix the precedence: a name that contains XUIWidget is a widget even if it
    // starts with XUIWindow, and a name with no known part falls back to widget too.
    for (auto [name, type, isForGuides] :
         {Case{"XUIWindowSubtitle", UIType::Window, true}, Case{"XUILoadingWait", UIType::Loading, false},
          Case{"XUIAlertConnectFailed", UIType::Alert, false}, Case{"XUIWidgetGuide", UIType::Widget, false},
          Case{"XUIWindowWithXUIWidget", UIType::Widget, true}, Case{"Other", UIType::Widget, true}}) {
        EXPECT_EQ(XUIType::GetUIType(name), type) << name;
        // IsGuidWidget answers the opposite of isForGuides: for XUILoadingWait, where isForGuides
        // is false, it must return true.
        EXPECT_EQ(XUIType::IsGuidWidget(name), !isForGuides) << name;
    }
}

// Dialogs exclude each other and share one mask, while pops may be open side by side.
TEST_F(ManagerTest, ADialogTakesThePlaceOfAnother) {
    for (auto name : {"XUIDialogA", "XUIDialogB", "XUIPopA", "XUIPopB"}) AddWidget(name);
    Start();
    EXPECT_FALSE(IsOn("LayerDialog/MaskDialog"));
    Open("XUIDialogA");
    Open("XUIDialogB");
    EXPECT_EQ(Shown({"XUIDialogA", "XUIDialogB"}), "XUIDialogB");
    EXPECT_TRUE(IsOn("LayerDialog/MaskDialog") && IsOn("LayerDialog/XUIDialogB"));

    // A touch beside the dialog closes it, unless the screen is blocked.
    auto* mask = engine::Scene::Find("XUIRoot/XUIRootSafe/LayerDialog/MaskDialog")->Get<engine::Button>();
    // While the root mask is enabled, a click on the dialog mask must do nothing. The handler is
    // called directly, so it has to check this itself and can't rely on the pointer being blocked.
    XUIManager::MaskRootEnable(true);
    mask->onClick();
    EXPECT_EQ(Shown({"XUIDialogB"}), "XUIDialogB");
    XUIManager::MaskRootEnable(false);
    mask->onClick();
    EXPECT_EQ(Shown({"XUIDialogB"}), "");
    EXPECT_FALSE(IsOn("LayerDialog/MaskDialog"));

    Open("XUIPopA");
    Open("XUIPopB");
    EXPECT_EQ(Shown({"XUIPopA", "XUIPopB"}), "XUIPopA XUIPopB");
    XUIManager::CloseAllPop();
    EXPECT_EQ(Shown({"XUIPopA", "XUIPopB"}), "");
    // Closing a name that was never opened must pass without a warning, so callers need not check
    // first.
    XUIManager::CloseUI("XUIPopNever");
    EXPECT_FALSE(log.Has(LogLevel::Warning, "XUIPopNever"));
}

// XUILogic knows no widgets itself; it calls the screens that SetScreens hands it. This follows
// such calls until the manager's widgets open, and checks what remains after Fini.
TEST_F(ManagerTest, LowerRoomsOpenScreensThroughIt) {
    for (auto name : {"XUILoading", "XUILoadingWait", "XUIAlertConnectFailed", "XUIAlertReconnectFailed"})
        AddWidget(name);
    XUILogic::SetScreens(XUIManager::MakeScreens());
    Start();
    XUILogic::OpenLoading();
    XUILogic::OpenWaitMask();
    AwaitOpen("XUILoading");
    AwaitOpen("XUILoadingWait");
    // Both loading widgets share one mask. Closing the wait mask must leave it on while XUILoading
    // is open; it goes off with the last of them.
    XUILogic::CloseWaitMask();
    EXPECT_TRUE(IsOn("LayerLoading/MaskLoading"));
    XUILogic::CloseLoading();
    EXPECT_FALSE(IsOn("LayerLoading/MaskLoading"));

    XUILogic::OpenAlertConnectFailed();
    AwaitOpen("XUIAlertConnectFailed");
    EXPECT_TRUE(log.Has(LogLevel::Info, "Message box: XUIAlertConnectFailed"));
    XUILogic::OpenAlertReconnectFailed();
    AwaitOpen("XUIAlertReconnectFailed");
    EXPECT_FALSE(XUIManager::GetUI("XUIAlertConnectFailed")->IsOpen());
    // Switching the root off hides the main layer but must leave the alert layer on, so that a
    // connection alert can still be seen.
    XUIManager::RootEnable(false);
    EXPECT_TRUE(IsOn("LayerAlert/XUIAlertReconnectFailed") && !IsOn("LayerMain"));

    XUILogic::VisibleMaskCinema(true);
    XUILogic::SetMaskCinemaColor({0, 0, 0, 0.5f});
    auto* mask = XUIManager::Instance().MaskCinema();
    EXPECT_TRUE(mask->GetObject().IsActive() && mask->GetColor().a == 0.5f);
    // Fini comes while the main layer is off and the cinema mask is on. It has to undo both, since
    // nothing else here switches them back.
    XUIManager::Instance().Fini();
    EXPECT_FALSE(mask->GetObject().IsActive());
    EXPECT_TRUE(IsOn("LayerMain")) << "the next start shows its pages";
    // After Fini the widgets are out of reach, yet the call must still work; it is then expected
    // to leave a log line instead.
    XUILogic::OpenLoading();
    EXPECT_TRUE(log.Has(LogLevel::Info, "Screen: Loading"));
}

// Supplies two main pages, three windows, a dialog and a pop, which are enough to tell states,
// window stacks and overlays apart.
class StateTest : public ManagerTest {
protected:
    StateTest() {
        for (const char* name : ALL) AddWidget(name);
    }
    // Enters the first state and waits for its page. Tests that need something opened before any
    // state exists call Start themselves.
    void Begin() {
        Start();
        XUIManager::ChangeState("XUIMainCity");
        AwaitOpen("XUIMainCity");
    }
    // The open widgets, once everything has loaded.
    std::string Seen() {
        // Waits until each widget in ALL is either open or no longer meant to be. Without this, a
        // widget that is still loading would be missing from the result. The result lists names in
        // the order of ALL, without their XUI prefix and each with a space after it, such as
        // "MainFight PopA ". Widgets outside ALL never appear in it.
        Frame();
        Await([&] {
            return std::all_of(ALL.begin(), ALL.end(), [](const char* name) {
                auto widget = XUIManager::GetUI(name);
                return widget->IsOpen() || !widget->IsOpenInLogic();
            });
        });
        std::string seen;
        for (const char* name : ALL)
            if (XUIManager::GetUI(name)->IsOpen()) seen += std::string(name).substr(3) + " ";
        return seen;
    }
    static constexpr std::array ALL{"XUIMainCity", "XUIMainFight", "XUIWindowA", "XUIWindowB",
                                    "XUIWindowC",  "XUIDialogA",   "XUIPopA"};
};

// The windows of a state form a stack over its main page, with just the top one open. Opening a
// window that is already in the stack goes back to it instead of adding it twice.
TEST_F(StateTest, WindowsStackOverTheMainPage) {
    Begin();
    Open("XUIDialogA");
    // The window closes both the dialog and the main page. The row parameter marks this context,
    // so that it can be recognized when the window comes back.
    Open("XUIWindowA")->Context()->SetIntegerParameter("row", 3);
    EXPECT_EQ(Seen(), "WindowA ");
    Open("XUIWindowB")->Context()->SetIntegerParameter("row", 4);
    XUIManager::OpenUI("XUIWindowC");
    EXPECT_EQ(Seen(), "WindowC ");
    // Reading the story also empties it, so the next check sees only what happens after this call.
    Story();

    // A window further down the stack comes back as it was; the windows over it lose their context.
    XUIManager::OpenUI("XUIWindowA");
    // The stack was A, B, C and is cut back to A. B was already closed when C covered it, so the
    // story holds no second close for it.
    EXPECT_EQ(Seen(), "WindowA ");
    EXPECT_EQ(Story(), "WindowC.Close WindowA.Open ");
    EXPECT_EQ(XUIManager::GetUI("XUIWindowA")->Context()->GetIntegerParameter("row"), 3);
    EXPECT_TRUE(XUIManager::GetUI("XUIWindowB")->Context()->IsEmpty());
    // Opening the window that is on top already only refreshes it, with no close and no second
    // open.
    XUIManager::OpenUI("XUIWindowA");
    EXPECT_EQ(Story(), "WindowA.Refresh ");

    XUIManager::OpenUI("XUIWindowB");
    XUIManager::CloseUI("XUIWindowB");
    EXPECT_EQ(Seen(), "WindowA ");
    XUIManager::CloseUI("XUIWindowA");
    EXPECT_EQ(Seen(), "MainCity ");

    for (auto name : {"XUIWindowA", "XUIWindowB", "XUIWindowC"}) XUIManager::OpenUI(name);
    // Going to B in the stack A, B, C leaves A, B. C is then no longer in the stack, so the next
    // call finds no such window and ends at the main page.
    XUIManager::ChangeToWindow("XUIWindowB");
    EXPECT_EQ(Seen(), "WindowB ");
    XUIManager::ChangeToWindow("XUIWindowC");
    EXPECT_EQ(Seen(), "MainCity ");
}

// Guards against scripts that call back into the manager while it is changing the stack. Going
// back to B closes XUIWindowLast, whose OnClose closes B in the middle of that change.
TEST_F(StateTest, AWindowComesBackEvenIfTheOneOverItClosesIt) {
    AddWidget("XUIWindowLast", "function env.OnClose() XUI.XUIManager.CloseUI('XUIWindowB') end");
    Begin();
    for (auto name : {"XUIWindowA", "XUIWindowB", "XUIWindowLast"}) Open(name);
    XUIManager::OpenUI("XUIWindowB");
    // B must win over the close from inside OnClose. Closing it afterwards has to reveal A, which
    // shows that the stack holds no leftover entry for B or XUIWindowLast.
    EXPECT_EQ(Seen(), "WindowB ");
    XUIManager::CloseUI("XUIWindowB");
    EXPECT_EQ(Seen(), "WindowA ");
}

// The window opens while there is no state to belong to. Its mask must still go off when it is
// closed after the first page has come.
TEST_F(StateTest, AWindowFromBeforeTheFirstPageLeavesNoMask) {
    Start();
    Open("XUIWindowA");
    XUIManager::ChangeState("XUIMainCity");
    AwaitOpen("XUIMainCity");
    XUIManager::CloseUI("XUIWindowA");
    EXPECT_EQ(Seen(), "MainCity ");
    EXPECT_FALSE(IsOn("LayerWindow/MaskWindow"));
}

// Each state has its own window stack, which survives a change to another state unless one of the
// ToMain calls drops it.
TEST_F(StateTest, EveryStateKeepsItsWindows) {
    Begin();
    Open("XUIWindowA");
    Open("XUIPopA");
    // The pop stays open across this change, as pops belong to no stack, but it is gone once
    // WindowA returns with its state.
    XUIManager::ChangeStateToMain("XUIMainFight");
    EXPECT_EQ(Seen(), "MainFight PopA ");
    EXPECT_EQ(XUIManager::CurrentStateName(), "XUIMainFight");
    XUIManager::ChangeState("XUIMainCity");
    EXPECT_EQ(Seen(), "WindowA ");
    Story();
    // Changing to the current state must do nothing at all, not even refresh; hence the empty
    // story. ChangeStateToMain for the same state does act: it drops the windows and shows the
    // page.
    XUIManager::ChangeState("XUIMainCity");
    EXPECT_EQ(Story(), "");
    XUIManager::ChangeStateToMain("XUIMainCity");
    EXPECT_EQ(Seen(), "MainCity ");

    Open("XUIWindowA");
    XUIManager::ChangeState("XUIMainFight");
    // Clears the stack of a state that is not the current one. What is on screen must not change;
    // the effect shows only on the return to XUIMainCity.
    XUIManager::ClearStateToMain("XUIMainCity");
    EXPECT_EQ(Seen(), "MainFight ");
    XUIManager::ChangeState("XUIMainCity");
    EXPECT_EQ(Seen(), "MainCity ");

    // Main pages change through ChangeState alone. Opening or closing one directly is refused with
    // one log entry each, which makes the count 2, and the page stays.
    XUIManager::OpenUI("XUIMainFight");
    XUIManager::CloseUI("XUIMainCity");
    EXPECT_EQ(log.Count("Use ChangeState Instand"), 2);
    EXPECT_EQ(Seen(), "MainCity ");
    XUIManager::ChangeState("XUIWindowB");
    EXPECT_TRUE(log.Has(LogLevel::Error, "XUI Error: Init XUIState error, xuiMain is Null. stateName = XUIWindowB"));
}

// A subtitle window that is hidden while something covers it is no longer open, so hiding it must
// also take it out of the stack. Otherwise it would return as soon as the cover closes.
TEST_F(StateTest, SubtitlesThatAnotherWindowCoversDontComeBack) {
    AddWidget("XUIWindowSubtitle");
    XUILogic::SetScreens(XUIManager::MakeScreens());
    Begin();
    XUILogic::VisibleSubtitle(true);
    AwaitOpen("XUIWindowSubtitle");
    Open("XUIWindowA");
    XUILogic::VisibleSubtitle(false);
    EXPECT_EQ(Seen(), "WindowA ");
    XUIManager::CloseUI("XUIWindowA");
    EXPECT_EQ(Seen(), "MainCity ");

    // The same rule when the cover is another state: the subtitle is hidden while its own state is
    // not the current one.
    XUILogic::VisibleSubtitle(true);
    XUIManager::ChangeState("XUIMainFight");
    XUILogic::VisibleSubtitle(false);
    XUIManager::ChangeState("XUIMainCity");
    EXPECT_EQ(Seen(), "MainCity ") << "nor when the screen was left meanwhile";
}

// After any sequence of steps, exactly one page or window is open, and at most one dialog, with its mask.
TEST_F(StateTest, StaysInOrderWhateverIsOpenedAndClosed) {
    // This dialog is not in ALL, so Seen neither lists it nor waits for it; it is counted
    // separately below.
    AddWidget("XUIDialogB");
    Begin();
    // Makes closed widgets unload, so that the random steps also reopen widgets that have to load
    // again.
    Client::NetDataManager::Instance().RuntimeEnvironmentData.UIUnloadOnClose = true;
    // The fixed seed gives the same steps on every run, so a failure can be repeated.
    Random random(5);
    auto any = [&](std::initializer_list<const char*> names) {
        return names.begin()[random.Int(0, int(names.size()))];
    };
    auto window = [&] { return any({"XUIWindowA", "XUIWindowB", "XUIWindowC"}); };
    // Ten equally likely steps. Opening a window is listed twice so that stacks grow more often
    // than they shrink, and the short frame lets loads finish partway through a sequence.
    const std::vector<std::function<void()>> steps{
        [&] { XUIManager::OpenUI(window()); },
        [&] { XUIManager::OpenUI(window()); },
        [&] { XUIManager::CloseUI(window()); },
        [&] {
            XUIManager::OpenUI(any({"XUIDialogA", "XUIDialogB"}));
        },
        [&] {
            XUIManager::CloseUI(any({"XUIDialogA", "XUIDialogB"}));
        },
        [&] {
            XUIManager::ChangeState(any({"XUIMainCity", "XUIMainFight"}));
        },
        [&] {
            XUIManager::ChangeStateToMain(any({"XUIMainCity", "XUIMainFight"}));
        },
        [&] { XUIManager::ChangeToWindow(window()); },
        [&] { XUIManager::ResetStateToMain(); },
        [&] { Frame(0.01); },
    };
    // The state is not reset between rounds, so later rounds start from whatever the earlier ones
    // left. Step numbers are collected for the failure message and cover the current round only.
    for (int round = 0; round < 60; ++round) {
        std::string done;
        for (int i = 0; i < 8; ++i) {
            const int step = random.Int(0, int(steps.size()));
            done += std::to_string(step) + " ";
            steps[step]();
        }
        const std::string seen = Seen();
        const auto count = [&](const char* kind) {
            int found = 0;
            for (size_t at = 0; (at = seen.find(kind, at)) != seen.npos; ++at) ++found;
            return found;
        };
        // IsOpenInLogic is used for XUIDialogB because it may still be loading, while its mask is
        // on already. The bool adds 0 or 1.
        const int dialogs = count("Dialog") + XUIManager::GetUI("XUIDialogB")->IsOpenInLogic();
        // For example, "WindowB DialogA " gives 0 pages, 1 window and 1 dialog, which is allowed
        // when the dialog mask is on.
        ASSERT_EQ(count("Main") + count("Window"), 1) << seen << "after " << done;
        ASSERT_LE(dialogs, 1) << seen << "after " << done;
        ASSERT_EQ(IsOn("LayerDialog/MaskDialog"), dialogs == 1) << seen << "after " << done;
    }
}

// The world picture is hidden by windows that cover it and by others, such as cutscenes. It is
// seen only when nobody hides it.
TEST_F(StateTest, TheWorldIsDrawnOnlyWhereItIsSeen) {
    WorldPicture& world = WorldPicture::Instance();
    AddWidget("XUIWindowMap");
    Start();
    // The list loads in the background, so asking once could be too early. The call is repeated
    // until XUIWindowA, which does not show the world, hides it.
    Await([&] {  // until the list of windows that show the world is loaded
        XUIManager::Instance().WorldRenderControl("XUIWindowA");
        return !world.IsSeen();
    });
    XUIManager::ChangeState("XUIMainCity");
    AwaitOpen("XUIMainCity");
    EXPECT_TRUE(world.IsSeen());
    // A second reason to hide the world, independent of the windows. XUIWindowMap lifts the
    // window's reason but not this one; TakeBack ends it, although the returned value is still in
    // scope.
    const auto cutscene = world.Hide();
    XUIManager::OpenUI("XUIWindowA");
    EXPECT_FALSE(world.IsSeen());
    XUIManager::OpenUI("XUIWindowMap");
    EXPECT_FALSE(world.IsSeen()) << "the cutscene is still in front of it";
    world.TakeBack();
    EXPECT_TRUE(world.IsSeen());
}

// Walks the back key from the innermost widget outwards: tips, message box, window with a back
// button, and finally the main page, where it asks the platform to end the game.
TEST_F(StateTest, TheBackKeyLeavesTheInnermost) {
    for (auto name : {"XUITipsA", "XUIMessageBoxA", "XUIAlertA", "XUILoadingA"}) AddWidget(name);
    WriteView("XUIWindowBack", "[]", R"([{"name": "ButtonBack", "components": [{"type": "Button"}]}])");
    AddScript("XUIWindowBack", "function env.OnOpen() env.Widget:AddDefalutBackListener() end");
    // Stands in for the guide script. isGuided is nil at first, which counts as no guide running.
    AddFile("Game/Tools/CSHandlerTools.lua", "return {IsTriggerGuide = function() return isGuided end}");
    Begin();
    Open("XUIWindowBack");
    Open("XUIMessageBoxA");
    Open("XUITipsA");
    Open("XUIAlertA");
    auto isOpen = [](const char* name) { return XUIManager::GetUI(name)->IsOpen(); };
    // Tips go first even though the alert was opened after them. With the tips gone, the alert
    // swallows the key and stays open itself, so the message box behind it is kept as well.
    Back();
    EXPECT_FALSE(isOpen("XUITipsA"));
    Back();
    EXPECT_TRUE(isOpen("XUIAlertA") && isOpen("XUIMessageBoxA"));
    XUIManager::CloseUI("XUIAlertA");
    // A running guide blocks the key too, so the message box must survive this press.
    Run("isGuided = true");
    Back();
    EXPECT_TRUE(isOpen("XUIMessageBoxA"));
    Run("isGuided = false");
    Back();
    EXPECT_TRUE(!isOpen("XUIMessageBoxA") && isOpen("XUIWindowBack"));
    Back();
    EXPECT_FALSE(isOpen("XUIWindowBack"));
    AwaitOpen("XUIMainCity");

    Open("XUIWindowA");  // has no back button
    // Records calls to the platform. A window without a back button must neither close nor let the
    // key through, so the count has to be 0 until the main page is in front.
    auto phone = std::make_shared<ScriptedJava>();
    JavaBridge::SetInstance(phone);
    Back();
    EXPECT_TRUE(isOpen("XUIWindowA"));
    XUIManager::CloseUI("XUIWindowA");
    EXPECT_EQ(phone->Count("CallKillGame"), 0);
    Back();
    EXPECT_EQ(phone->Count("CallKillGame"), 1);
}

// A group keeps released widgets for the next request under the same name. Widgets that are in use
// are not touched when the group is cleared.
TEST_F(ManagerTest, GroupsUseWidgetsAgain) {
    AddWidget("XUIWidgetRow");
    AddWidget("XUISceneMark");
    Start();
    auto first = XUIManager::CreateWidgetFromGroup("XUIWidgetRow");
    auto second = XUIManager::CreateWidgetFromGroup("XUIWidgetRow");
    EXPECT_NE(first, second);
    first->ShowWidget();
    Await([&] { return first->IsOpen(); });
    first->Context()->SetIntegerParameter("row", 1);
    XUIManager::ReleaseWidgetToGroup(first);
    // Released twice on purpose. If the group stored it twice, both requests below would return
    // the same widget to two owners.
    XUIManager::ReleaseWidgetToGroup(first);
    Frame();
    EXPECT_TRUE(first->Context()->IsEmpty());
    EXPECT_FALSE(first->XUIObject()->IsActive());
    EXPECT_EQ(first->XUIObject()->GetTransform().Path(), "XUIWidgetPool/XUIWidgetRow/XUIWidgetRow");
    EXPECT_EQ(XUIManager::CreateWidgetFromGroup("XUIWidgetRow"), first);
    EXPECT_NE(XUIManager::CreateWidgetFromGroup("XUIWidgetRow"), first);

    // Clearing ends the widget that lies in the group, so its CheckState fails, while second,
    // which was never released, can still be shown.
    XUIManager::ReleaseWidgetToGroup(first);
    XUIManager::Instance().ClearWidgetFromGroup();
    EXPECT_FALSE(first->CheckState());
    second->ShowWidget();
    Await([&] { return second->IsOpen(); });

    // This widget came from GetUI and not from a group, so releasing it is refused with a warning.
    auto stranger = XUIManager::GetUI("XUISceneMark");
    XUIManager::ReleaseWidgetToGroup(stranger);
    EXPECT_TRUE(log.Has(LogLevel::Warning, "XUIWarning: widget is not create from group! res name = XUISceneMark"));
}

// Covers widgets whose view or script is missing. A failed load must not leave a mask on or keep
// the widget below it closed.
TEST_F(ManagerTest, WhatCantLoadIsNotWaitedFor) {
    for (auto name : {"XUIMainCity", "XUIWindowA"}) AddWidget(name);
    AddScript("XUIWindowNoView");
    AddScript("XUIDialogNoView");
    WriteView("XUILoadingNoScript");
    Start();
    XUIManager::ChangeState("XUIMainCity");
    Open("XUIWindowA");
    // The window without a view covers XUIWindowA at first. Once its load fails, XUIWindowA has to
    // come back without any call to close.
    XUIManager::OpenUI("XUIWindowNoView");
    XUIManager::OpenUI("XUILoadingNoScript");
    EXPECT_FALSE(IsOn("LayerLoading/MaskLoading"));
    AwaitOpen("XUIWindowA");
    XUIManager::OpenUI("XUIDialogNoView");
    // A missing view shows only after loading was tried, so the mask is on at first and must go
    // off by itself. The missing script above is noticed at once, so there the mask is never seen
    // on.
    EXPECT_TRUE(IsOn("LayerDialog/MaskDialog"));
    Await([&] { return !IsOn("LayerDialog/MaskDialog"); });
    EXPECT_EQ(Shown({"XUIMainCity", "XUIWindowA"}), "XUIWindowA");
}

// A reset unloads all scripts before it destroys any view, because OnUnload may use the controls of other widgets.
TEST_F(ManagerTest, AResetEndsAllWithTheirControls) {
    for (auto name : {"XUIPageHolder", "XUIWidgetSingle", "XUIWidgetRow"}) {
        WriteView(name, "[]", R"([{"name": "Line", "components": [{"type": "Text"}]}])");
        // Each script adds itself to a shared list and, on unload, notes for every widget in it
        // whether its view still exists. The error at the end checks that one failing script does
        // not stop the others from unloading.
        AddScript(name, R"(
            widgets = widgets or {}
            widgets[#widgets + 1] = env
            function env.OnUnload()
                for _, each in ipairs(widgets) do
                    story = story .. tostring(each.Widget.XUIObject:GetComponent("RectTransform") ~= nil) .. " "
                end
                error("oh")
            end)");
    }
    Start();
    auto& place = Open("XUIPageHolder")->XUIObject()->GetTransform();
    // Both widgets hang below the page's view, so destroying the page first would take their views
    // along and turn some of the answers to false.
    const auto single = XUIManager::CreateSingleWidget("XUIWidgetSingle", &place);
    const auto row = XUIManager::CreateWidgetFromGroup("XUIWidgetRow");
    row->SetParent(&place);
    for (auto& widget : {single, row}) {
        widget->ShowWidget();
        Await([&] { return widget->IsOpen(); });
    }
    Story();
    XUIManager::Instance().Fini();
    // Three widgets each report on three views, which makes nine times true. One false would mean
    // that a view was destroyed before the last script had unloaded.
    EXPECT_EQ(Story(),
              "PageHolder.Close true true true WidgetSingle.Close true true true WidgetRow.Close true true true ");
    EXPECT_FALSE(engine::Scene::Find("XUIPageHolder"));
}

TEST_F(ManagerTest, SceneWidgetsStandAtTheirPlaceAndFaceTheCamera) {
    AddWidget("XUISceneMark");
    Start();
    auto mark = std::static_pointer_cast<XUIScene>(XUIManager::GetUI("XUISceneMark"));
    // The position is set before the view is open and has to be applied to the view later on.
    mark->SetPosition({1, 2, 3});
    Open("XUISceneMark");
    Frame();
    auto& view = mark->XUIObject()->GetTransform();
    EXPECT_EQ(view.Path(), "XUIRootScene/LayerScene/XUISceneMark");
    EXPECT_EQ(view.Position(), Vector3(1, 2, 3));
    // Nothing in this test sets a rotation, so the angle comes from turning the view towards the
    // camera.
    EXPECT_NEAR(view.Euler().y, 30, 1e-3);
}

// Covers three sources of sound: the clips on a widget's view, the default sounds by type, and the
// choice among several entries of one type.
TEST_F(ManagerTest, TheInterfaceHasItsSounds) {
    WriteView("XUIPageNews", R"([{"type": "XUI.XUIAudio", "enableSoundClip": {"$asset": "sounds/sword"},
                                  "disableSoundClip": {"$asset": "sounds/sword"}}])");
    AddScript("XUIPageNews");
    Start();
    ConfigDataManager::Instance().AudioConstConfigRef = MakeShared<GameConfiguration::AudioConstConfig>();
    ConfigDataManager::Instance().AudioConstConfigRef->UISoundPlayLimit = 10;
    // Counts the sounds that are audible after a tiny step. The step is short so that earlier
    // clips are still playing, which is why closing the page gives 2: its opening sound and its
    // closing sound.
    auto heard = [&] {
        engine.Step(0.01);
        return engine::Sound::LastFrame().size();
    };
    auto page = Open("XUIPageNews");
    EXPECT_EQ(heard(), 1u);
    page->Close();
    Frame(0.01);
    EXPECT_EQ(heard(), 2u);
    // Silences what still plays, so that the counts below start from 0.
    AudioSourceManager::Instance().UISoundController.Fini();

    XUIManager::PlayDefaultAudio(XUIAudioType::ToggleClick);
    XUIManager::PlayDefaultAudio(XUIAudioType::DropChanged);
    EXPECT_TRUE(log.Has(LogLevel::Error, "XUIAudio GameObject Have Empty AudioClip That AudioData's Index is2"));
    EXPECT_EQ(heard(), 0u);
    Run("XUI.XUIManager.PlayDefaultAudio(XUI.XUIAudioType.ButtonClick)");
    EXPECT_EQ(heard(), 1u);

    // Two entries match the type and one does not. With 100 draws, missing one of the two matches
    // by chance is practically impossible, so the set shows that both are chosen and the third
    // never is.
    auto& sounds = engine::SceneObject::Create("sounds").Add<XUIAudio>();
    sounds.audioList = {{"a", XUIAudioType::ButtonClick, {}}, {"b", XUIAudioType::ButtonClick, {}}, {"none", {}, {}}};
    std::set<std::string> chosen;
    for (int i = 0; i < 100; ++i) chosen.insert(sounds.GetAudio(XUIAudioType::ButtonClick)->Name);
    EXPECT_EQ(chosen, (std::set<std::string>{"a", "b"})) << "any of several";
}

TEST_F(ManagerTest, TheInterfaceHasItsColors) {
    Start();
    Run("colors = XUI.XUIManager.ColorDefault");
    // Channels run from red in the highest byte to alpha in the lowest. Blue at 1 is 255 * 256 =
    // 65280, and an alpha of 0.5 is rounded to 128, or 80 in hex. With black, ColorToInt returns
    // the alpha byte alone, which is where 101 comes from.
    for (auto [call, answer] : {std::pair("ColorToHexString('red')", "FF0000FF"),
                                {"ColorToHexString('unknown')", "00000000"},
                                {"ColorToHexString(Color(1, 0, 0, 0.5))", "FF000080"},
                                {"ColorToInt(Color(0, 0, 1, 0))", "65280"},
                                {"ColorToInt(colors:DeepenColor(Color(0, 0, 0, 0.2)))", "101"},
                                {"DeepenColor(Color(0, 0, 0, 0.9)).a", "1"}})
        EXPECT_EQ(Global(std::string("colors:") + call), answer) << call;
}

// A script sends the message by its enum value, but the Lua handler has to receive the name of
// that value as text.
TEST_F(ManagerTest, MessagesReachTheScriptsByTheirNames) {
    AddFile("Game/Tools/CSHandlerTools.lua", "return {SendMessageNoParameter = function(name) heard = name end}");
    Start();
    Run(R"(local messages = XUI.XUIMessageManager.Instance
        messages:Send(messages:Create(XUI.XUIMessageManager.MessageType.BattleEnd)))");
    EXPECT_EQ(Global("heard"), "BattleEnd");
}

// Opening a page asks the guide script about it, except for guide widgets themselves. GuideCheck
// asks the open pages in turn.
TEST_F(ManagerTest, GuidesAreAskedUntilOneBegins) {
    for (auto name : {"XUIPageA", "XUIPageB", "XUIPageC", "XUIGuideA"}) AddWidget(name);
    AddFile("Game/Tools/CSHandlerTools.lua", R"(asked = ""
        return {GuideCheck = function(widget) asked = asked .. widget.ResName .. " " return widget.ResName == guided end})");
    Start();
    for (auto name : {"XUIGuideA", "XUIPageA", "XUIPageB", "XUIPageC"}) Open(name);
    EXPECT_EQ(Global("asked"), "XUIPageA XUIPageB XUIPageC ");
    // guided was nil until now, so each answer was no and all three pages were asked. Now XUIPageB
    // answers yes, and XUIPageC must not be asked any more.
    Run("asked = '' guided = 'XUIPageB'");
    XUIManager::GuideCheck();
    EXPECT_EQ(Global("asked"), "XUIPageA XUIPageB ");
}

}  // namespace
}  // namespace XUI
