// Plain controls for the tools of developers: one call draws a control and says what the player does with it. They work
// inside Component::OnGui, over everything else. Places are in pixels from the upper left corner, y downwards.
#pragma once

#include "engine/canvas/font.h"
#include "engine/graphics/drawing.h"

namespace engine {

// How they look. The asset "fonts/gui" serves unless another one is set.
class GuiSkin : public Asset {
public:
    base::Ref<Font> font;  // without one, no text is seen
    float fontSize = 18;
    base::Color textColor = base::Color::WHITE;
    base::Color boxColor{0.05f, 0.07f, 0.1f, 0.85f};
    base::Color buttonColor{0.22f, 0.3f, 0.4f, 1};
    base::Color fieldColor{0, 0, 0, 0.6f};
    float scrollbarWidth = 16;
};

namespace Gui {

const GuiSkin& Skin();
void SetSkin(const GuiSkin* skin);

struct Style {  // what isn't set is the skin's
    float fontSize = 0;
    std::optional<base::Color> color = {};
};

void Box(const base::Rect& place);
void Label(const base::Rect& place, std::string_view text, const Style& style = {});  // wraps; lines may run over it
float TextHeight(std::string_view text, float width, const Style& style = {});
// True when the pointer was pressed and let go on it.
bool Button(const base::Rect& place, std::string_view text, const base::Color& tint = base::Color::WHITE);
bool Toggle(const base::Rect& place, bool isOn, std::string_view text);  // the new state

// The text as the player has changed it. What is typed goes to the field that has the focus, found by its name.
std::string TextField(std::string_view name, const base::Rect& place, std::string text,
                      std::string_view placeholder = "");
void Focus(std::string_view name);  // with the cursor at the end

// What is drawn while it lives stands relative to it, is so many times as large, and is cut off at its edges.
class Group {
public:
    explicit Group(const base::Rect& place, float scale = 1);
    ~Group();
    Group(const Group&) = delete;
};

// A high content seen through a window. The player moves it by its bar, the wheel, or by dragging it, which presses no
// button. The offset is kept by the caller.
class ScrollView {
public:
    ScrollView(const base::Rect& place, float& offset, float contentHeight, float barWidth = Skin().scrollbarWidth);
    bool IsSeen(float top, float height) const { return top < offset_ + height_ && top + height > offset_; }
    bool WasMoved() const { return wasMoved_; }  // by the player, in this frame

private:
    float height_;
    float offset_ = 0;
    bool wasMoved_ = false;
    std::optional<Group> window_, content_;
};

// Controls drawn while it lives don't react.
class Disabled {
public:
    explicit Disabled(bool isDisabled);
    ~Disabled();
    Disabled(const Disabled&) = delete;

private:
    bool before_;
};

// What was drawn since the last call, for the engine.
void Draw(DrawList& list);

}  // namespace Gui

}  // namespace engine
