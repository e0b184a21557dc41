// Arrangements that the canvas doesn't have.
#pragma once

#include "engine/canvas/layout_group.h"

namespace XUI {

// Asks for no more room than it may have.
class XUILayoutElement final : public engine::LayoutElement {
public:
    bool byChild = false;  // it goes as soon as there is anything below it
    // The width, unless its own preferred one holds: a number, that of another rectangle, or what a text needs,
    // whichever is least. The same for the height.
    engine::LayoutSetting<bool> isMaxWidth = false, isMaxHeight = false;
    engine::LayoutSetting<float> maxWidth = -1, maxHeight = -1;
    base::Ref<engine::RectTransform> maxWidthParent, maxHeightParent;
    float paddingWidth = 0, paddingHeight = 0;  // added to those
    base::Ref<engine::Text> contentLayout;

    float PreferredSize(engine::Axis axis) const override;
    void Update();  // as in each frame

protected:
    void OnEnable() override;
    void OnUpdate() override { Update(); }
    void OnDisable() override;

private:
    void Compare();

    base::Vector2 asked_;  // the size that it last asked for
};

// Follows the width of another rectangle.
class XUIGridFitter : public engine::Component {
public:
    base::Ref<engine::RectTransform> RectTransformTarget;
    base::Ref<engine::GridLayoutGroup> GridBind;

protected:
    void OnUpdate() override;
    virtual void Fit(float width) = 0;

private:
    float width_ = 0;
};

// Its own rectangle becomes as wide as the cells that fit beside each other.
class XUIGridFixPadding final : public XUIGridFitter {
public:
    float minPaddingX = 0;

protected:
    void Fit(float width) override;
};

// The cells become as wide as the columns allow.
class XUIGridFixWidth final : public XUIGridFitter {
protected:
    void Fit(float width) override;
};

}  // namespace XUI
