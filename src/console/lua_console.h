// A console that slides down from the top of the screen: the log, an input line for Lua, and suggested commands.
#pragma once

#include "console/command_console.h"
#include "engine/component.h"
#include "engine/gui/gui.h"
#include "lua/binding/lua_references.h"

class Console : public engine::Component {
public:
    static Console& GetInstance();  // creates the console if there is none; a new console opens by itself

    base::Ref<engine::GuiSkin> guiSkin;
    float transitionTime = 0.1f;
    float xSizePercent = 0.9f;
    float ySizePercent = 0.8f;
    float textFieldHeight = 34;
    float lineHeight = 30;
    std::string disallowedChars = "`";
    bool showCursorWhenActive = true;
    float submitBtnWidth = 200;
    base::Color autocompleteSelectedColor{0, 1, 0, 1};
    std::string luaEnvName = "consoleEnv";  // table in which commands run; it inherits the scripts' globals
    // Run when the console first opens: a chunk that creates the environment, then commands in it.
    std::vector<std::string> prepareLuaCmd{
        "consoleEnv = {}; setmetatable(consoleEnv, {__index = _G}); require(\"CoreUtil.ModuleLoader\");",
        "gm = require(\"Game.Command.GmCommand\")",
        "dataMngr = require(\"Game.Config.ConfigDataManager\")",
    };

    void HandleConsoleToggle();
    void ExecuteCommand(const std::string& command) const;
    bool IsShowing() const { return showing_; }

protected:
    void OnStart() override;
    void OnUpdate() override;
    void OnGui() override;
    void OnDestroy() override;

private:
    void MeasureScreen();
    void Prepare();
    void HandleKeys();
    void DrawLog(const base::Rect& place);
    void DrawInput(const base::Rect& place);
    void DrawAutocomplete(const base::Rect& panel);
    void Execute();
    void Recall(int step);
    void FollowLog();
    bool HasAutocomplete() const { return commandViewModel_ && commandViewModel_->IsMatch && !closeAutoComplete_; }

    bool showing_ = false;
    float displayAmount_ = 0;  // from 0 (hidden) to 1 (fully shown)
    bool cursorShowingBefore_ = true;
    bool cursorLockedBefore_ = false;
    float cameraPixelWidth_ = 480, cameraPixelHeight_ = 854;

    float scrollPosition_ = 0;
    std::string consoleText_;
    std::vector<std::string> previousTextEntries_;
    size_t previousEntriesIndex_ = 0;  // of the recalled entry; past the end if there is none

    LuaTable tableForConsole_;
    std::unique_ptr<CommandConsoleViewModel> commandViewModel_;
    bool closeAutoComplete_ = true;
    int selectedIndex_ = 0;
    float clueScrollPos_ = 0;
};
