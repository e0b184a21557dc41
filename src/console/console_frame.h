// What is seen of the debug console. Without one in the scene the console can't open.
#pragma once

#include "console/console_manager.h"
#include "console/serial_view.h"
#include "engine/component.h"
#include "engine/gui/gui.h"

namespace engine {
class RectTransform;
}

namespace DebugConsole {

// The layout of the current mode: selector, lines, buttons and the input line.
class ConsoleUILayout {
public:
    bool IsShow() const { return isShow_; }
    void Show();
    void Hide();
    void ChangeHalf() { scale_ = 1.5f - scale_; }  // all of it in a quarter of the screen, and back
    base::Rect Place() const;                      // on the screen

    void Init();
    void ResetUI();  // begins the lists anew, and nothing is typed
    void Refresh();  // every frame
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
    bool isScrolledToLastButton_ = false;  // with the next drawing

    bool isShow_ = false;
    float scale_ = 1;
    bool followsMode_ = true;  // otherwise the lists change only with the mode
    bool autoBottom_ = true;   // keeps the newest line in sight
    bool isSelecting_ = false;
    std::string input_;
};

// The console folded up.
class ConsoleLevitatedSphere {
public:
    static constexpr float SIZE = 72;
    bool isShow = false;
    base::Rect Place() const { return {center_.x - SIZE / 2, center_.y - SIZE / 2, SIZE, SIZE}; }
    void Draw();  // opens the layout when it is touched, and follows a finger that drags it

private:
    base::Vector2 center_{SIZE, SIZE * 2};
    std::optional<base::Vector2> pressed_;
    bool isDragging_ = false;
};

class ConsoleUIMain : public engine::Component {
public:
    ShowEnum defaultShowEnum = ShowEnum::None;  // from the start on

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
    base::Ref<engine::SceneObject> canvas_;        // takes what is touched on the console
    base::Ref<engine::RectTransform> background_;  // and darkens what is behind it
};

}  // namespace DebugConsole
