// Fixture for tests of the interface: the root objects of a start scene, and widgets whose scripts record their
// callbacks.
#pragma once

#include "core/xui_logic.h"
#include "engine/graphics/screen.h"
#include "engine/scene.h"
#include "lua/support_modules.h"
#include "resources/back_ends.h"
#include "tests/engine/assets/asset_folder.h"
#include "tests/lua/scripts.h"
#include "ui/manager.h"

namespace XUI {

// Views and scripts are added first, then Start brings up Lua, the scene and the manager. After
// that a test opens widgets, runs frames and reads with Story what the scripts recorded.
class UITest : public engine::AssetTest {
protected:
    UITest() {
        Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
        engine::Screen::Get().SetResolution(1280, 720);
        Write("sounds/sword.ogg", engine::Files::Read("sample/sounds/sword.ogg"));
        // Defaults that the manager loads when it starts. The second sound has no clip.
        WriteView(
            "Extend/XUIAudioDefault",
            R"([{"type": "XUI.XUIAudio", "audioList": [["click", "ButtonClick", {"$asset": "sounds/sword"}], ["drop", "DropChanged"]]}])");
        WriteView("Extend/XUIColor", R"([{"type": "XUI.XUIColor", "colorList": [["red", [1, 0, 0, 1]]]}])");
        Write("prefabs/ui/Extend/XUIWorldRenderControl.data.json",
              R"({"type": "XUI.XUIWorldRenderControl", "listName": ["XUIWindowMap", "XUIMainCity"]})");
        // Names the views that have a second variant for wide screens. Start waits until
        // XUIPageTurns is known from this list, so a test that writes its own list has to keep
        // that name.
        Write("prefabs/ui/Extend/XUIViewMatch.data.json",
              R"({"type": "XUI.XUIViewMatch", "listName": ["XUIPageTurns"]})");
    }
    ~UITest() override {
        XUIManager::Instance().Fini();
        LuaHandlerTools::Instance().Fini();
        LuaWidgetTool::Instance().Fini();
        // Lua ends last, so the manager and the tools are still finished with a working Lua state.
        LuaManager::Instance().Fini();
    }

    // Writes the template of a view, with these components besides the RectTransform.
    void WriteView(const std::string& name, const std::string& components = "[]", const std::string& children = "[]") {
        // The components given by the caller are appended to the RectTransform, which comes first
        // in the list.
        std::string file = R"({"components": [{"type": "RectTransform"}]})";
        auto json = base::ParseJson(file, name);
        for (auto& component : base::ParseJson(components, name)) json["components"].push_back(component);
        json["children"] = base::ParseJson(children, name);
        Write("prefabs/ui/" + name + ".template.json", json.dump());
    }
    // Adds a view, and a script that records all of its callbacks except OnTick, OnUpdate and OnLateUpdate.
    void AddWidget(const std::string& name, const std::string& more = "") {
        WriteView(name);
        AddScript(name, more);
    }
    void AddScript(const std::string& name, const std::string& more = "") {
        // The extra code runs after the recording callbacks are defined and before the script
        // returns its table, so it can replace or remove them, or set globals.
        scripts_.push_back({"UI/" + name + ".lua", R"(
            local env = {}
            for _, call in ipairs{"OnLoaded", "OnUnload", "OnOpen", "OnClose", "OnRefresh"} do
                env[call] = function() Tell(env, call) end
            end
            )" + more + " return env"});
    }
    // Adds a script under any path, such as a shared one below UI/Common. Call it before Start,
    // which hands the collected scripts over.
    void AddFile(const std::string& path, const std::string& text) { scripts_.push_back({path, text}); }

    void Start(const std::string& roots = ROOTS) {
        // Tell shortens names before it records them: OnOpen of XUIPageNews becomes "PageNews.Open
        // " with a space at the end, which the expected stories contain too.
        scripts_.push_back({"config.lua", R"(
            story = ""
            function Tell(env, what) story = story .. env.Widget.ResName:gsub("^XUI", "") .. "." .. what:gsub("^On", "") .. " " end)"});
        assets_.texts = {{"Lua64/BindingScripts", ""}, {"Lua64/GameLuaScripts", "game.asset\n"}};
        assets_.packages = {{"Lua64/Lua/game", scripts_}};
        ScriptLoader::SetInstance(std::make_unique<RuntimeScriptLoader>(assets_, 64));
        LuaManager::Instance().Init();
        while (assets_.Answer()) continue;
        // By now all asset requests that Lua's start made, one after another, have been answered,
        // so Lua has to be ready.
        ASSERT_TRUE(LuaManager::Instance().IsInited());
        LuaWidgetTool::Instance().Init();
        LuaHandlerTools::Instance().Init();
        // The scene's root objects must exist before the manager starts. A test can pass a smaller
        // scene than ROOTS.
        if (!roots.empty()) engine::Scene::Load(base::ParseJson(roots, "roots"), "roots");
        XUIManager::Instance().Init();
        // Waits for the default colors, the default sounds and the list of wide views, so that no
        // test runs while they are still loading.
        Await([] {
            return XUIManager::ColorDefault() && engine::Scene::Find("XUIAudioDefault") &&
                   XUIManager::CheckViewMatch("XUIPageTurns");
        });
    }

    // Runs a frame like the client's main loop, but always with a tick.
    void Frame(double seconds = 0.1) {
        // The engine moves first, then finished loads are delivered, and then the manager runs its
        // three steps, so a view that arrived can be used in the same frame.
        engine.Step(seconds);
        Framework::ResourceManager::Instance().Update();
        XUIManager::Instance().Tick();
        XUIManager::Instance().Update();
        XUIManager::Instance().LateUpdate();
    }
    // Runs up to 5000 short frames, with a pause of a millisecond in real time so that loading in
    // the background can go on. A failure leaves just this function, as ASSERT_TRUE returns from
    // where it stands, and the test itself continues.
    void Await(const std::function<bool()>& condition) {
        for (int i = 0; i < 5000 && !condition(); ++i) {
            Frame(0.01);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_TRUE(condition());
    }
    // Requests the widget by name and runs frames until both its view and its script are there and
    // it is open.
    std::shared_ptr<XUIWidget> Open(const std::string& name) {
        XUIManager::OpenUI(name);
        return AwaitOpen(name);
    }
    std::shared_ptr<XUIWidget> AwaitOpen(const std::string& name) {
        auto widget = XUIManager::GetUI(name);
        Await([&] { return widget->IsOpen(); });
        return widget;
    }

    // Evaluates a Lua expression and gives its result as tostring writes it, so a missing value is
    // "nil" and a true one "true".
    std::string Global(const std::string& expression) {
        return LuaManager::Instance()
            .Lua()
            ->LoadBufferFenv("return {value = tostring(" + expression + ")}", "global")
            .Get<std::string>("value");
    }
    void Run(const std::string& script) { LuaManager::Instance().Lua()->LoadBufferFenv(script, "test"); }
    // The callbacks that were recorded since the last call.
    std::string Story() {
        // Reading also clears the record, so each expectation covers just what happened since the
        // previous one.
        std::string story = Global("story");
        Run("story = ''");
        return story;
    }

    // The layers and masks are found by these names and this nesting, for example
    // XUIRoot/XUIRootSafe/LayerDialog/MaskDialog. The safe root is stretched over the whole
    // canvas, and the two world canvases share the tilted camera.
    static constexpr const char* ROOTS = R"({"objects": [
        {"name": "XUIRoot", "components": [{"type": "Canvas"}, {"type": "CanvasScaler"}, {"type": "GraphicRaycaster"}],
         "children": [
            {"name": "MaskRoot"},
            {"name": "XUIRootSafe", "components": [{"type": "RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]}],
             "children": [
                {"name": "LayerMain"}, {"name": "LayerWindow", "children": [{"name": "MaskWindow"}]},
                {"name": "LayerDialog", "children": [{"name": "MaskDialog", "components": [{"type": "Image"}, {"type": "Button"}]}]},
                {"name": "LayerMessageBox", "children": [{"name": "MaskMessageBox"}]},
                {"name": "LayerPop"}, {"name": "LayerTips"}, {"name": "LayerGuide"},
                {"name": "LayerLoading", "children": [{"name": "MaskLoading"}, {"name": "MaskCinema", "active": false, "components": [{"type": "Image"}]}]},
                {"name": "LayerAlert", "children": [{"name": "MaskAlert"}]}]}]},
        {"name": "Eye", "euler": [0, 30, 0], "components": [{"type": "Camera"}]},
        {"name": "XUIRootScene", "components": [{"type": "Canvas", "place": "World", "worldCamera": {"$path": "Eye"}}],
         "children": [{"name": "LayerScene"}]},
        {"name": "XUIRootBoard", "components": [{"type": "Canvas", "place": "World", "worldCamera": {"$path": "Eye"}}],
         "children": [{"name": "LayerBoard"}]}]})";

private:
    TestAssets assets_;
    // Collected by the Add methods until Start packs them into the game's script package.
    std::vector<ScriptAssets::File> scripts_;
};

}  // namespace XUI
