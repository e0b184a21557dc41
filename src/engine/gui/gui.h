// Immediate-mode controls for developers' tools: one call draws a control and returns what the user does with it. They
// belong in Component::OnGui, and lie over everything else. Positions are in pixels from the upper left corner, y
// downwards.
#pragma once

#include "engine/canvas/font.h"
#include "engine/graphics/drawing.h"

namespace engine {

// The look of the controls. Unless SetSkin sets another skin, it is the asset "fonts/gui".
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

struct Style {  // whatever isn't set comes from the skin
    float fontSize = 0;
    std::optional<base::Color> color = {};
};

void Box(const base::Rect& place);
void Label(const base::Rect& place, std::string_view text, const Style& style = {});  // wraps; may be taller than place
float TextHeight(std::string_view text, float width, const Style& style = {});
// True when the pointer was pressed and released on the button.
bool Button(const base::Rect& place, std::string_view text, const base::Color& tint = base::Color::WHITE);
bool Toggle(const base::Rect& place, bool isOn, std::string_view text);  // returns the new state

// Returns the text with the player's changes. Keys go to the field that has the focus; `name` tells the fields apart.
std::string TextField(std::string_view name, const base::Rect& place, std::string text,
                      std::string_view placeholder = "");
void Focus(std::string_view name);  // with the cursor at the end

// Controls that are drawn while a group exists are placed relative to it, scaled, and clipped at its edges.
class Group {
public:
    explicit Group(const base::Rect& place, float scale = 1);
    ~Group();
    Group(const Group&) = delete;
};

// The controls that are drawn while a ScrollView exists are its content, which may be taller than the view. The player
// scrolls with the bar, with the wheel, or by dragging the content, which clicks no button. The caller stores `offset`,
// the distance scrolled.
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

// Controls that are drawn while this exists don't react.
class Disabled {
public:
    explicit Disabled(bool isDisabled);
    ~Disabled();
    Disabled(const Disabled&) = delete;

private:
    bool before_;
};

// For the engine: adds to the list what was drawn since the last call.
void Draw(DrawList& list);

}  // namespace Gui

}  // namespace engine
