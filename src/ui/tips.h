// A small panel beside a target that it explains. The caller describes the target by parameters of the panel's
// Context(): the strings "posX" and "posY" (world position of the target's pivot), "width" and "height", "pivotX" and
// "pivotY", and the integer "postype" (a PosType).
#pragma once

#include "ui/widget.h"

namespace XUI {

class XUITips final : public XUIWidget {
public:
    // On which side of the target: left, middle or right, then top, middle or bottom. NONE stands for the side that
    // faces the middle of the screen.
    enum class PosType { NONE, LT, LM, LB, MT, MM, MB, RT, RM, RB };

    using XUIWidget::XUIWidget;

    base::Ref<engine::SceneObject> TouchObject;  // every press closes the tips, except one on this object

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

    int ticksToLayout_ = 0;  // until the panel is placed; its layout is complete by then
    base::Rect screen_;      // the area in which the panel has to stay
};

}  // namespace XUI
