// The user interface of the debug console. Without a ConsoleUIMain in the scene, the console can't open.
#pragma once

#include "console/console_manager.h"
#include "console/serial_view.h"
#include "engine/component.h"
#include "engine/gui/gui.h"

namespace engine {
class RectTransform;
}

namespace DebugConsole {

// The open console: the selector of modes, and the text lines, buttons and input line of the current mode.
class ConsoleUILayout {
public:
    bool IsShow() const { return isShow_; }
    void Show();
    void Hide();
    void ChangeHalf() { scale_ = 1.5f - scale_; }  // toggles between the whole screen and a quarter
    base::Rect Place() const;                      // the part of the screen that it covers

    void Init();
    void ResetUI();  // reads the mode's lines and buttons again, and clears the input line
    void Refresh();  // to be called every frame
    void Draw();

private:
    void RefreshTexts();
    void RefreshButtons();
    void TakeInput();
    void DrawSwitches(const base::Rect& place);
    void DrawSelector(const base::Rect& place);
    void DrawModes(const base::Rect& place);
    void DrawTexts(const base::Rect& place);
    void DrawButtons(const base::Rect& place);
    void DrawInput(const base::Rect& place);
    void Send();

    static const SerialView::Source TEXTS, BUTTONS;
    SerialView texts_{TEXTS}, buttons_{BUTTONS};
    float textOffset_ = 0, buttonOffset_ = 0;
    bool scrollToLastButton_ = false;  // scrolls there in the next Draw

    bool isShow_ = false;
    float scale_ = 1;
    bool followsMode_ = true;  // if false, lines and buttons are read only when a mode is selected
    bool autoBottom_ = true;   // keeps the newest line visible
    bool isSelecting_ = false;
    std::string input_;
};

// The collapsed console: a small button that can be dragged.
class ConsoleLevitatedSphere {
public:
    static constexpr float SIZE = 72;
    bool isShow = false;
    base::Rect Place() const { return {center_.x - SIZE / 2, center_.y - SIZE / 2, SIZE, SIZE}; }
    void Draw();  // also handles the pointer: a tap opens the layout

private:
    base::Vector2 center_{SIZE, SIZE * 2};
    std::optional<base::Vector2> pressed_;
    bool isDragging_ = false;
};

class ConsoleUIMain : public engine::Component {
public:
    ShowEnum defaultShowEnum = ShowEnum::None;  // how the console is shown at the start

    void Show(ShowEnum state);
    void Hide() { Show(ShowEnum::None); }
    bool IsShow() const { return isShow_; }
    void Init() { layout_.Init(); }
    void ResetUI() { layout_.ResetUI(); }

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnGui() override;

private:
    void CoverInterface();

    bool isRegistered_ = false;
    bool isShow_ = false;
    ConsoleUILayout layout_;
    ConsoleLevitatedSphere sphere_;
    base::Ref<engine::SceneObject> canvas_;        // keeps touches on the console from reaching the game
    base::Ref<engine::RectTransform> background_;  // darkens the game behind the console
};

}  // namespace DebugConsole
