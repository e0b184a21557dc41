// A small panel beside what it explains. Whoever opens it says in its context where that is: the texts "posX" and
// "posY" (its pivot in the world), "width" and "height", "pivotX" and "pivotY", and the number "postype".
#pragma once

#include "ui/widget.h"

namespace XUI {

class XUITips final : public XUIWidget {
public:
    // On which side of it: left, middle or right, and top, middle or bottom. Without one, on the side that faces the
    // middle of the screen.
    enum class PosType { NONE, LT, LM, LB, MT, MM, MB, RT, RM, RB };

    using XUIWidget::XUIWidget;

    base::Ref<engine::SceneObject> TouchObject;  // a press closes the tips, except on this

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnTick() override;
    void OnUpdate() override;

private:
    struct Box {
        base::Vector2 position;  // of the pivot, in the world
        base::Vector2 size, pivot;
    };
    static base::Vector2 GetRectPos(PosType type, const Box& box);
    static PosType GetTipsPosType(const base::Vector2& position);
    Box ReadTarget();
    void Show();
    void ShowTips(PosType type, const base::Vector2& basePosition) const;
    void ReadjustPos() const;

    int ticksToLayout_ = 0;  // its contents have found their sizes by then
    base::Rect screen_;      // what it stays inside of
};

}  // namespace XUI
