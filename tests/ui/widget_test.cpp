/*
 * Checks the life of a widget, from the request to open it, through loading its view and script,
 * to closing and unloading. Scripts record their callbacks in one string, and most tests compare
 * that string, so both the calls and their order matter. Opening is asynchronous: a widget counts
 * as open in logic from the request on, but is open only when its view and script are there.
 * Closing calls the script at once and hides the view at the end of the frame. Many tests act
 * between these moments, or rotate the screen there, since wide screens may have views of their
 * own.
 */
#include "core/net_data_manager.h"
#include "engine/canvas/text.h"
#include "engine/canvas/toggle.h"
#include "engine/input.h"
#include "tests/ui/ui_test.h"

namespace XUI {
namespace {

using namespace base;
using engine::SceneObject;

class WidgetTest : public UITest {
protected:
    // A reference into the client's settings, so assigning to it changes what the widgets read.
    bool& unloadOnClose = Client::NetDataManager::Instance().RuntimeEnvironmentData.UIUnloadOnClose;
    // Lets the manager notice the new size without running a whole frame. Finished loads aren't
    // delivered and closed views aren't hidden yet, so a test can act in between.
    void Turn(int width, int height) {
        engine::Screen::Get().SetResolution(width, height);
        XUIManager::Instance().Update();
    }
};

TEST_F(WidgetTest, OpensOnceViewAndScriptAreThere) {
    AddWidget("XUIPageNews");
    Start();
    XUIManager::OpenUI("XUIPageNews");
    // A second request while the widget is loading must not open it twice, as the story with a
    // single Open shows.
    XUIManager::OpenUI("XUIPageNews");
    auto widget = XUIManager::GetUI("XUIPageNews");
    EXPECT_TRUE(widget->IsOpenInLogic() && !widget->IsOpen() && !widget->XUIObject());
    AwaitOpen("XUIPageNews");
    EXPECT_EQ(Story(), "PageNews.Loaded PageNews.Open ");
    EXPECT_TRUE(widget->XUIObject()->IsActive());

    // Showing a widget that is open already refreshes it instead of opening it again.
    widget->ShowWidget();
    EXPECT_EQ(Story(), "PageNews.Refresh ");
    widget->Close();
    EXPECT_EQ(Story(), "PageNews.Close ");
    EXPECT_TRUE(widget->XUIObject()->IsActive());  // until the end of the frame
    Frame();
    EXPECT_FALSE(widget->XUIObject()->IsActive());

    // Nothing was unloaded, so the widget opens at once.
    XUIManager::OpenUI("XUIPageNews");
    EXPECT_EQ(Story(), "PageNews.Open ");
    // Unloading an open widget closes it first, so the script gets both callbacks in this order.
    widget->Unload();
    EXPECT_EQ(Story(), "PageNews.Close PageNews.Unload ");
    EXPECT_FALSE(widget->IsOpen() || widget->XUIObject());
}

TEST_F(WidgetTest, ClosedBeforeItsViewIsThereItStaysClosed) {
    AddWidget("XUIPageNews");
    Start();
    auto widget = XUIManager::GetUI("XUIPageNews");
    widget->ShowWidget();
    widget->Close();
    // Loading goes on although the widget was closed. The script is told that it was loaded, but
    // must not see an Open.
    Await([&] { return widget->CheckState(); });
    Frame();
    EXPECT_EQ(Story(), "PageNews.Loaded ");
    EXPECT_FALSE(widget->IsOpenInLogic() || widget->XUIObject()->IsActive());
}

TEST_F(WidgetTest, TheToolIsToldAroundEveryStep) {
    AddWidget("XUIPageNews");
    AddWidget("XUIPageTurns");
    WriteView("XUIPageTurns_ex");
    // A shared script whose functions are called around those of each widget. It writes its calls
    // in brackets, and at LateClose it also tells whether the view was hidden already.
    AddFile("UI/Common/XUIWidgetTool.lua", R"(
        local tool = {}
        for _, call in ipairs{"OnLoaded", "OnUnload", "OnPrevOpen", "OnLateOpen", "OnPrevClose", "OnLateClose"} do
            tool[call] = function(env) story = story .. "(" .. call:sub(3) .. ") " end
        end
        function tool.OnLateClose(env)
            story = story .. (env.Widget.XUIObject.active and "(LateClose) " or "(LateClose, hidden) ")
        end
        return tool)");
    Start();
    auto widget = Open("XUIPageNews");
    EXPECT_EQ(Story(), "(Loaded) PageNews.Loaded (PrevOpen) PageNews.Open (LateOpen) ");
    // Closed and opened again in one frame, the widget finishes closing before it opens.
    widget->HideWidget();
    // Opening again completes the pending close right away, with the view still active, instead of
    // waiting for the end of the frame.
    widget->ShowWidget();
    EXPECT_EQ(Story(), "(PrevClose) PageNews.Close (LateClose) (PrevOpen) PageNews.Open (LateOpen) ");
    Frame();
    EXPECT_TRUE(widget->IsOpen() && widget->XUIObject()->IsActive());
    widget->HideWidget();
    Frame();
    widget->Unload();
    // On unloading, the widget's own callback comes before the tool's, the reverse of the order on
    // loading.
    EXPECT_EQ(Story(), "(PrevClose) PageNews.Close (LateClose) PageNews.Unload (Unload) ");

    // Closing is finished first, too, if the screen is rotated in between and the other variant has to load.
    widget = Open("XUIPageTurns");
    Story();
    widget->HideWidget();
    Turn(720, 1280);
    widget->ShowWidget();
    // Nothing follows the unloading yet, because the other variant is still being loaded.
    EXPECT_EQ(Story(), "(PrevClose) PageTurns.Close (LateClose) PageTurns.Unload (Unload) ");
}

TEST_F(WidgetTest, GivesBackWhatItLoadedWhereMemoryIsShort) {
    AddWidget("XUIPageNews");
    AddWidget("XUIPageRow");
    Start();
    unloadOnClose = true;
    Open("XUIPageNews")->Close();
    Frame();
    // With this setting, closing is followed by unloading within the frame, and the next opening
    // has to load everything again.
    EXPECT_EQ(Story(), "PageNews.Loaded PageNews.Open PageNews.Close PageNews.Unload ");
    EXPECT_FALSE(engine::Scene::Find("XUIPageNews"));
    Open("XUIPageNews");
    EXPECT_EQ(Story(), "PageNews.Loaded PageNews.Open ");

    // Widgets from a group are meant to be used again, so this one stays loaded after closing in
    // spite of the setting.
    auto pooled = XUIManager::CreateWidgetFromGroup("XUIPageRow");
    pooled->ShowWidget();
    Await([&] { return pooled->IsOpen(); });
    pooled->Close();
    Frame();
    EXPECT_TRUE(pooled->CheckState());
}

TEST_F(WidgetTest, WhatIsMissingIsToldAndTriedAgain) {
    WriteView("XUIPageNoScript");
    AddScript("XUIPageNoView");
    Start();
    XUIManager::OpenUI("XUIPageNoScript");
    XUIManager::OpenUI("XUIPageNoView");
    // A missing script is reported during the call to OpenUI, while a missing view shows up only
    // when its load has failed.
    EXPECT_TRUE(log.Has(LogLevel::Warning, "XUI script load error: XUIPageNoScript"));
    const char* failed = "XUI Error:Load UI resource Normal faild! resName = XUIPageNoView";
    Await([&] { return log.Has(LogLevel::Warning, failed); });
    EXPECT_FALSE(XUIManager::GetUI("XUIPageNoView")->IsOpenInLogic());
    EXPECT_FALSE(XUIManager::GetUI("XUIPageNoScript")->IsOpenInLogic());
    // After a failure the widget is no longer open in logic, so another request tries again and
    // reports a second time.
    XUIManager::OpenUI("XUIPageNoScript");
    EXPECT_EQ(log.Count("XUI script load error: XUIPageNoScript"), 2);
}

TEST_F(WidgetTest, AScriptMayRefuseNamesThatItLacks) {
    // Removes two callbacks and makes any access to an unknown name raise an error. Looking for an
    // optional callback then fails by itself, which must be logged without keeping the widget from
    // opening.
    AddWidget("XUIPageStrict", R"(
        env.OnLoaded, env.OnClose = nil
        setmetatable(env, {__index = function(_, name) error("no " .. name) end}))");
    Start();
    Open("XUIPageStrict")->ShowWidget();
    EXPECT_EQ(Story(), "PageStrict.Open PageStrict.Refresh ");
    EXPECT_TRUE(log.Has(LogLevel::Error, "no OnLoaded"));
}

TEST_F(WidgetTest, FailingScriptsKeepNobodyFromLeaving) {
    for (auto name : {"XUIMainCity", "XUIWindowNext"}) AddWidget(name);
    // Each callback is recorded and then raises an error. The loop may replace them because Lua
    // allows assigning to existing fields during a traversal.
    for (auto name : {"XUIWindowBad", "XUIDialogBad"})
        AddWidget(name,
                  R"(for call in pairs(env) do env[call] = function() Tell(env, call) error("oh, " .. call) end end)");
    Start();
    XUIManager::ChangeState("XUIMainCity");
    Open("XUIWindowBad");
    Open("XUIDialogBad");
    // Opening the next window closes the bad one and the dialog, even though their OnClose fails.
    Open("XUIWindowNext");
    Frame();
    EXPECT_FALSE(XUIManager::GetUI("XUIWindowBad")->IsOpenInLogic());
    // The mask behind dialogs has to go with the failing dialog, or it would keep covering the
    // screen.
    EXPECT_FALSE(engine::Scene::Find("XUIRoot/XUIRootSafe/LayerDialog/MaskDialog"));
    Story();
    // Turned on only now, the setting also applies to widgets that were closed before. A few
    // frames later all three are unloaded, while the open window stays.
    unloadOnClose = true;
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_EQ(Story(), "MainCity.Unload WindowBad.Unload DialogBad.Unload ");
    EXPECT_EQ(log.Count("oh, OnUnload"), 2);
    EXPECT_FALSE(engine::Scene::Find("XUIRoot/XUIRootSafe/LayerWindow/XUIWindowBad"));
}

// When a parent of its view is destroyed, the widget closes while its controls still exist, and can be opened again.
TEST_F(WidgetTest, OutlivesTheObjectsAboveIt) {
    WriteView("XUIPageNews", "[]", R"([{"name": "Line", "components": [{"type": "Text"}]}])");
    // Replaces the recording callback with one that looks for a control. "Line" in the story
    // proves that the control still existed when the widget closed.
    AddScript("XUIPageNews", R"(
        function env.OnClose() story = story .. env.Widget:GetComponent("Line", "Text").name .. " " end)");
    Start();
    // The second round shows that the same widget can load and open again after its view was lost.
    for (int i = 0; i < 2; ++i) {
        SceneObject& place = SceneObject::Create("Place");
        auto widget = XUIManager::CreateSingleWidget("XUIPageNews", &place.GetTransform());
        widget->ShowWidget();
        Await([&] { return widget->IsOpen(); });
        EXPECT_EQ(widget->XUIObject()->GetTransform().Path(), "Place/XUIPageNews");
        place.Destroy();
        EXPECT_FALSE(widget->IsOpen() || widget->XUIObject());
        EXPECT_EQ(Story(), "PageNews.Loaded PageNews.Open Line PageNews.Unload ");
    }
}

TEST_F(WidgetTest, FindsWhatItsViewHas) {
    // The list gives controls names of their own: Headline stands for the Text on Line. The entry
    // Lost has no object on purpose.
    WriteView("XUIPageNews", R"([{"type": "XUI.XUISerializer", "componentList": [
                  {"Name": "Headline", "TypeStr": "Text", "Object": {"$path": "Paper/Line", "component": "Text"}},
                  {"Name": "Paper", "TypeStr": "SceneObject", "Object": {"$path": "Paper"}},
                  {"Name": "Lost", "TypeStr": "Text"}],
              "groupTweenerList": [{"$path": "Paper", "component": "TweenAlpha"}]}])",
              R"([{"name": "Paper", "components": [{"type": "TweenAlpha", "tweenGroup": 3}],
                   "children": [{"name": "Line", "components": [{"type": "Text"}]}, {"name": "Lost"}]}])");
    AddScript("XUIPageNews", R"(
        function env.Find(name, type) return env.Widget:GetComponent(name, type) end
        page = env)");
    Start();
    // The script sets this global when it runs, so nil shows that starting the interface doesn't
    // run the scripts of widgets.
    EXPECT_EQ(Global("page"), "nil");
    auto widget = Open("XUIPageNews");
    EXPECT_EQ(Global("page.Find('Headline', 'Text').name"), "Line");
    EXPECT_EQ(Global("page.Find('Paper', 'SceneObject').name"), "Paper");
    // A table with Name and Type works like the two separate arguments.
    EXPECT_EQ(Global("page.Widget:GetComponent({Name = 'Headline', Type = 'Text'}).name"), "Line");
    EXPECT_FALSE(log.Has(LogLevel::Warning, "XUIWarning: Can not found Component"));

    // Components that aren't in the view's componentList are found by the name of their object.
    EXPECT_EQ(Global("page.Find('XUIPageNews', 'RectTransform').name"), "XUIPageNews");
    EXPECT_TRUE(log.Has(LogLevel::Warning,
                        "XUIWarning: Can not found Component: ComponentName = XUIPageNews XUI name "
                        "= XUIPageNews  isEx = False"));
    EXPECT_EQ(Global("page.Find('Line', 'XUI.XUIToggle').name"), "Line");
    // Lost is listed without an object and its namesake in the view has no Text, so the result is
    // nil with an error. Nowhere is neither listed nor the name of an object, which gives a
    // different error.
    EXPECT_EQ(Global("page.Find('Lost', 'Text')"), "nil");
    EXPECT_TRUE(log.Has(LogLevel::Error, "XUIError: componentData error ! ComponentName = Lost XUI name"));
    EXPECT_EQ(Global("page.Find('Nowhere', 'Text')"), "nil");
    EXPECT_TRUE(log.Has(LogLevel::Error, "Can not found transform ! ComponentName = Nowhere XUI name"));

    // The tween on Paper belongs to group 3, and no listed tween belongs to group 4.
    EXPECT_TRUE(widget->CreateTweenGroup(3));
    EXPECT_FALSE(widget->CreateTweenGroup(4));
}

TEST_F(WidgetTest, ClosesItsControlsToThePlayer) {
    WriteView("XUIPageNews", R"([{"type": "XUI.XUISerializer", "componentList": [
                  {"Name": "Send", "TypeStr": "Button", "Object": {"$path": "Send", "component": "Button"}},
                  {"Name": "Sound", "TypeStr": "Toggle", "Object": {"$path": "Sound", "component": "Toggle"}},
                  {"Name": "Words", "TypeStr": "Text", "Object": {"$path": "Words", "component": "Text"}}]}])",
              R"([{"name": "Send", "components": [{"type": "Button"}]},
                  {"name": "Sound", "components": [{"type": "Toggle"}]},
                  {"name": "Words", "components": [{"type": "Text"}]}])");
    AddScript("XUIPageNews");
    Start();
    auto widget = Open("XUIPageNews");
    auto& view = widget->XUIObject()->GetTransform();
    auto* send = view.Find("Send")->GetObject().Get<engine::Button>();
    auto* sound = view.Find("Sound")->GetObject().Get<engine::Toggle>();
    // A button is switched off as a component, but a toggle stays enabled and merely stops being
    // interactable. A text takes no input and is left alone.
    widget->EnableEventComponent(false);
    EXPECT_TRUE(!send->IsEnabled() && sound->IsEnabled() && !sound->interactable);
    EXPECT_TRUE(view.Find("Words")->GetObject().Get<engine::Text>()->IsEnabled());

    // Gives a single control back to the player and returns it. For a Text there is nothing to
    // enable, so the result is null.
    EXPECT_EQ(widget->EnableSingleComponent("Send", "Button"), send);
    EXPECT_EQ(widget->EnableSingleComponent("Sound", "Toggle"), sound);
    EXPECT_EQ(widget->EnableSingleComponent("Words", "Text"), nullptr);
    EXPECT_TRUE(send->IsEnabled() && sound->interactable);
}

TEST_F(WidgetTest, ContextsLastAsLongAsTheirKindSays) {
    AddWidget("XUIPageNews");
    AddWidget("XUIWindowMail");
    Start();
    // A page loses its context on closing, while a window keeps it so that it can come back with
    // the same parameters.
    for (auto [name, isKept] : {std::pair("XUIPageNews", false), {"XUIWindowMail", true}}) {
        auto widget = Open(name);
        widget->Context()->SetIntegerParameter("id", 7);
        widget->Close();
        EXPECT_EQ(widget->Context()->HasParameter("id"), isKept) << name;
    }

    auto window = XUIManager::GetUI("XUIWindowMail");
    window->ContextTemp()->SetIntegerParameter("row", 1);
    window->OnBack();  // drops only the temporary context
    EXPECT_TRUE(window->ContextTemp()->IsEmpty() && !window->Context()->IsEmpty());
    // With this flag, going back leaves the context alone. Cleared again, the next step back
    // empties it.
    window->IsKeepContext = true;
    window->OnBack();
    EXPECT_FALSE(window->Context()->IsEmpty());
    window->IsKeepContext = false;
    // Held from before, to show that the context itself is emptied and not merely exchanged for a
    // new one.
    auto held = window->Context();
    window->OnBack();
    EXPECT_TRUE(window->Context()->IsEmpty() && held->IsEmpty());
}

TEST_F(WidgetTest, WideScreensHaveTheirOwnViews) {
    AddWidget("XUIPageTurns");
    WriteView("XUIPageTurns_ex");
    AddWidget("XUIPageStays");
    Start();
    auto turns = Open("XUIPageTurns"), stays = Open("XUIPageStays");
    // The test screen starts at 1280 by 720, so the wide variant is shown first.
    Ref<SceneObject> wide = turns->XUIObject();
    EXPECT_EQ(wide->Name(), "XUIPageTurns_ex");
    Story();

    engine::Screen::Get().SetResolution(720, 1280);
    Frame();
    Await([&] { return turns->IsOpen(); });
    EXPECT_EQ(Story(), "PageTurns.Close PageTurns.Unload PageTurns.Loaded PageTurns.Open ");
    EXPECT_EQ(turns->XUIObject()->Name(), "XUIPageTurns");
    // The view for the other orientation is hidden but not destroyed, which lets the widget return
    // to it at once.
    EXPECT_TRUE(wide && !wide->IsActive());

    engine::Screen::Get().SetResolution(1280, 720);
    Frame();  // both variants are loaded by now
    EXPECT_TRUE(turns->IsOpen() && turns->XUIObject() == wide.Get() && wide->IsActive());
    // A view that isn't in the list of wide variants is kept through both rotations.
    EXPECT_EQ(stays->XUIObject()->Name(), "XUIPageStays");
}

// Both variants load at the same time, and the screen may be rotated again before the second one is loaded.
TEST_F(WidgetTest, TurnedWhileItLoadsItBeginsOnce) {
    AddWidget("XUIPageTurns");
    WriteView("XUIPageTurns_ex");
    Start();
    auto& resources = Framework::ResourceManager::Instance();
    const auto upright = resources.LoadAsync("prefabs/ui/XUIPageTurns");
    const auto wide = resources.LoadAsync("prefabs/ui/XUIPageTurns_ex");
    // Once both are loaded, the widget gets them in the order in which it requests them.
    Await([&] { return upright->IsValid() && wide->IsValid(); });
    // Requests the wide view, then the upright one, and ends on a wide screen. Both arrive in the
    // next frame, but only the wide one may begin, so the story has one Loaded and one Open.
    XUIManager::OpenUI("XUIPageTurns");
    Turn(720, 1280);
    XUIManager::OpenUI("XUIPageTurns");
    Turn(1280, 720);
    Frame();
    auto page = XUIManager::GetUI("XUIPageTurns");
    EXPECT_EQ(page->XUIObject()->Name(), "XUIPageTurns_ex");
    EXPECT_EQ(Story(), "PageTurns.Loaded PageTurns.Open ");

    page->Unload();
    Story();
    XUIManager::OpenUI("XUIPageTurns");
    // Registered between the widget's two requests, so it rotates the screen after the wide view
    // has arrived and before the upright one does. The widget has begun with the wide view by
    // then, and has to close and unload it before it begins again.
    resources.LoadAsync("prefabs/ui/XUIPageTurns", [&](const auto&) { Turn(720, 1280); });
    Turn(720, 1280);
    XUIManager::OpenUI("XUIPageTurns");
    Turn(1280, 720);
    Frame();
    EXPECT_EQ(page->XUIObject()->Name(), "XUIPageTurns");
    EXPECT_EQ(Story(),
              "PageTurns.Loaded PageTurns.Open PageTurns.Close PageTurns.Unload PageTurns.Loaded PageTurns.Open ");
}

TEST_F(WidgetTest, WhereItsWideViewIsMissingItOpensUprightAgain) {
    AddWidget("XUIPageTurns");
    Start();
    Turn(720, 1280);
    auto page = Open("XUIPageTurns");
    // The page is listed as having a wide view, but none was written, so loading fails and the
    // widget closes.
    Turn(1280, 720);
    Await([&] { return !page->IsOpenInLogic(); });
    Turn(720, 1280);
    Open("XUIPageTurns");

    // Closed and opened again in the frame in which the screen is rotated, it doesn't leave its upright view visible.
    page->HideWidget();
    Turn(1280, 720);
    page->ShowWidget();
    Await([&] { return !page->IsOpenInLogic(); });
    EXPECT_FALSE(page->XUIObject()->IsActive());
}

// The views for both orientations stay loaded. Each is shown again as its template defines it.
TEST_F(WidgetTest, TurnedThereAndBackItIsAsBefore) {
    Write("fonts/sans.ttf", engine::Files::Read("sample/fonts/sans.ttf"));
    // Replaces the fixture's list so that the row has two variants as well.
    Write("prefabs/ui/Extend/XUIViewMatch.data.json",
          R"({"type": "XUI.XUIViewMatch", "listName": ["XUIPageTurns", "XUIBoardRow"]})");
    for (const std::string variant : {"", "_ex"}) {
        WriteView("XUIPageTurns" + variant,
                  R"([{"type": "XUI.XUILocalization", "textDataList": [
                      {"Trans": {"$path": "Words"}, "TextComponent": {"$path": "Words", "component": "Text"}}]},
                      {"type": "XUI.XUISerializer", "componentList": [{"Name": "Field", "TypeStr": "InputField",
                       "Object": {"$path": "Field", "component": "InputField"}}]}])",
                  R"([{"name": "Words",
                       "components": [{"type": "Text", "text": "Rank", "font": {"$asset": "fonts/sans"}}]},
                      {"name": "Field", "components": [{"type": "InputField", "characterLimit": 8}]}])");
        WriteView("XUIBoardRow" + variant);
    }
    AddScript("XUIBoardRow");
    // The page takes a row from the group on opening and returns it on closing, and does the same
    // with a wrapper for its input field on loading and unloading. What isn't returned properly
    // would show up in the next round.
    AddScript("XUIPageTurns", R"(
        local XUIManager = XUI.XUIManager
        function env.OnLoaded() field = XUI.XUIInputField.Create(env.Widget:GetComponent("Field", "InputField")) end
        function env.OnOpen()
            row = XUIManager.CreateWidgetFromGroup("XUIBoardRow")
            row:SetParent(env.Widget.XUIObject.transform)
            row.LocalPositon = Vector3(1, 2, 3)
            row:ShowWidget()
        end
        function env.OnClose() XUIManager.ReleaseWidgetToGroup(row) end
        function env.OnUnload() XUI.XUIInputField.Release(field) end)");
    Start();
    auto page = Open("XUIPageTurns");
    // The first size is the one the screen has already. The other two rotate it there and back, so
    // the last round meets a view that was used before.
    for (auto [width, height] : {std::pair(1280, 720), {720, 1280}, {1280, 720}}) {
        Turn(width, height);
        Await([&] { return page->IsOpen() && Global("row.IsOpen") == "true"; });
        std::vector<Vector3> rows;
        std::string words;
        for (engine::Transform* child : page->XUIObject()->GetTransform().Children()) {
            const SceneObject& part = child->GetObject();
            // Exactly one active row may be found, at the place that the script gave it. A row
            // left over from an earlier opening would make a second entry.
            if (part.Name().starts_with("XUIBoardRow") && part.IsActive()) rows.push_back(child->LocalPosition());
            if (part.Name() == "Words") words = part.Get<engine::Text>()->GetText();
        }
        EXPECT_EQ(rows, std::vector{Vector3(1, 2, 3)}) << width;
        EXPECT_EQ(words, "Rank") << width;
        EXPECT_EQ(Global("field.characterLimit"), "8") << width;
        EXPECT_EQ(Global("field.gameObject:GetComponent('InputField').enabled"), "true") << width;
        // Switches the controls off at the end of a round. When this view is shown again, the
        // check of the input field above must find it enabled.
        page->EnableEventComponent(false);
    }
}

TEST_F(WidgetTest, EveryParentFindsTheViewAsItWasMade) {
    // Stretched across its parent less 40 units, so the width depends on the parent: 400 - 40 =
    // 360 at first and 600 - 40 = 560 later.
    Write("prefabs/ui/XUIPageNews.template.json", R"({"components": [{"type": "RectTransform", "anchorMin": [0, 0],
          "anchorMax": [1, 0], "sizeDelta": [-40, 100], "anchoredPosition": [0, 50]}], "scale": [1, 2, 1]})");
    AddScript("XUIPageNews");
    Start();
    auto single = [](float width) -> engine::RectTransform& {
        auto& rect = SceneObject::Create("Place").Add<engine::RectTransform>();
        rect.SetSize({width, 300});
        return rect;
    };
    auto widget = XUIManager::CreateSingleWidget("XUIPageNews", &single(400));
    widget->ShowWidget();
    Await([&] { return widget->IsOpen(); });
    auto& rect = *widget->XUIRectTrans();
    EXPECT_EQ(rect.Size(), Vector2(360, 100));
    // Changes the view as a script or tween might. A new parent has to get the template's layout
    // instead of these values.
    rect.SetLocalScale(Vector3(0));
    rect.SetAnchoredPosition({7, 7});
    // Lets go of cached resources, so restoring the layout can't rely on the template still being
    // held in the cache.
    Framework::ResourceManager::Instance().Clean(Framework::ResourceManager::All);
    for (int i = 0; i < 5; ++i) Frame();

    auto& wider = single(600);
    // The same widget is returned and its view moves to the new parent, with size, position and
    // scale set as in the template.
    EXPECT_EQ(XUIManager::CreateSingleWidget("XUIPageNews", &wider), widget);
    EXPECT_EQ(rect.Parent(), &wider);
    EXPECT_EQ(rect.Size(), Vector2(560, 100));
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(0, 50));
    EXPECT_EQ(rect.LocalScale(), Vector3(1, 2, 1));
}

TEST_F(WidgetTest, GoesOnWithAScriptThatIsReadAgain) {
    AddWidget("XUIPageNews");
    AddWidget("XUIPageClosed");
    Start();
    auto page = Open("XUIPageNews");
    // Loaded but closed, this widget has its script read again too, yet must not open because of
    // it.
    Open("XUIPageClosed")->Close();
    Frame();
    page->Context()->SetIntegerParameter("id", 7);
    for (auto readAgain : {&XUIManager::ReloadScript, &XUIManager::ReloadWidget}) {
        Story();
        readAgain();
        Await([&] { return page->IsOpen() && XUIManager::GetUI("XUIPageClosed")->CheckState(); });
        const std::string story = Story();
        // Looks for the parts separately, because the order in which the two widgets are handled
        // isn't a matter of this test.
        for (auto part : {"PageNews.Close PageNews.Unload ", "PageNews.Loaded PageNews.Open ", "PageClosed.Loaded "})
            EXPECT_NE(story.find(part), story.npos) << story;
        // The context survives, so the page can show the same content with its new script.
        EXPECT_TRUE(page->XUIObject()->IsActive() && page->Context()->HasParameter("id"));
        EXPECT_FALSE(XUIManager::GetUI("XUIPageClosed")->IsOpen());
    }
}

TEST_F(WidgetTest, OpensWithItsTweens) {
    // The empty path refers to the view itself, whose scale grows from 0 in one second. Of the
    // random tweens, the list of ids picks group 4, which is on A. The tween on B belongs to group
    // 5 and must not move it.
    WriteView(
        "XUIPageNews", R"([{"type": "TweenScale", "from": [0, 0, 0], "duration": 1},
                                 {"type": "XUI.XUISerializer", "openTweenerList": [{"$path": "", "component": "TweenScale"}],
                                  "openRandomTweenerIDList": [4], "openRandomTweenerList": [{"$path": "A", "component": "TweenPosition"}, {"$path": "B", "component": "TweenPosition"}]}])",
        R"([{"name": "A", "components": [{"type": "TweenPosition", "enabled": false, "tweenGroup": 4, "to": [8, 0, 0]}]},
                  {"name": "B", "components": [{"type": "TweenPosition", "tweenGroup": 5, "to": [8, 0, 0]}]}])");
    AddScript("XUIPageNews");
    Start();
    auto widget = Open("XUIPageNews");
    auto& view = widget->XUIObject()->GetTransform();
    // Seven frames of 0.05 seconds take the tween to about a third, and the wide bounds leave room
    // for its curve.
    for (int i = 0; i < 7; ++i) Frame(0.05);
    EXPECT_GT(view.LocalScale().x, 0.2f);
    EXPECT_LT(view.LocalScale().x, 0.8f);
    EXPECT_GT(view.Find("A")->LocalPosition().x, 1);
    EXPECT_EQ(view.Find("B")->LocalPosition().x, 0);
    // Playing the tween again starts it from the beginning, so the scale falls back.
    widget->PlayOpenTween();
    EXPECT_LT(view.LocalScale().x, 0.2f);
}

TEST_F(WidgetTest, KnowsWhereThePlayerPresses) {
    // A small scene is enough here: an icon on a panel, both in the middle of the screen at (640,
    // 360).
    Start(R"({"objects": [{"name": "XUIRoot", "components": [{"type": "Canvas"}, {"type": "GraphicRaycaster"}],
              "children": [{"name": "Panel", "components": [{"type": "Image"}],
                            "children": [{"name": "Icon", "components": [{"type": "Image"}]}]}]}]})");
    auto* panel = engine::Scene::Find("XUIRoot/Panel");
    auto* icon = engine::Scene::Find("XUIRoot/Panel/Icon");
    auto press = [&](Vector2 position) {
        engine::Input::MovePointer(position);
        engine::Input::Press(engine::Input::POINTER);
        Frame();
    };
    // The result is -1 as long as nothing is pressed or there is no object to ask about, 1 for a
    // press on the object and 0 for one elsewhere.
    EXPECT_EQ(XUIWidget::CheckClick(panel), -1);
    press({640, 360});
    EXPECT_EQ(XUIWidget::CheckClick(panel), 1);  // on a child of the panel
    // The topmost object under the pointer is the icon. Without counting children, the press isn't
    // on the panel, unless the first flag asks for it as in the next line.
    EXPECT_EQ(XUIWidget::CheckClick(panel, false, false), 0);
    EXPECT_EQ(XUIWidget::CheckClick(panel, true, false), 1);
    EXPECT_EQ(XUIWidget::CheckClick(icon), 1);
    // The pointer is still held down, so there is no release to judge until the frame after it is
    // let go.
    EXPECT_EQ(XUIWidget::CheckClickUp(icon), -1);
    EXPECT_EQ(XUIWidget::CheckClick(nullptr), -1);
    engine::Input::Release(engine::Input::POINTER);
    Frame();
    EXPECT_EQ(XUIWidget::CheckClickUp(icon), 1);
    press({5, 5});
    EXPECT_EQ(XUIWidget::CheckClick(panel), 0);
}

}  // namespace
}  // namespace XUI
