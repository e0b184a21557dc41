// Layout components that the engine's canvas lacks.
#pragma once

#include "engine/canvas/layout_group.h"

namespace XUI {

// A layout element whose preferred size can be limited.
class XUILayoutElement final : public engine::LayoutElement {
public:
    bool byChild = false;  // disables itself as soon as the object has a child
    // With isMaxWidth, the preferred width is the smallest of those that are set: `maxWidth` (or else preferredWidth),
    // the width of `maxWidthParent`, the preferred width of the text `contentLayout`. The same goes for the height.
    engine::LayoutSetting<bool> isMaxWidth = false, isMaxHeight = false;
    engine::LayoutSetting<float> maxWidth = -1, maxHeight = -1;
    base::Ref<engine::RectTransform> maxWidthParent, maxHeightParent;
    float paddingWidth = 0, paddingHeight = 0;  // added to the sizes of maxWidthParent and maxHeightParent
    base::Ref<engine::Text> contentLayout;

    float PreferredSize(engine::Axis axis) const override;
    void Update();  // also called every frame

protected:
    void OnEnable() override;
    void OnUpdate() override { Update(); }
    void OnDisable() override;

private:
    void Compare();

    base::Vector2 asked_;  // preferred size at the last comparison
};

// Adjusts a grid whenever the width of another rectangle changes.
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

// Counts how many columns of the grid fit into the target's width, and makes its own rectangle as wide as these.
class XUIGridFixPadding final : public XUIGridFitter {
public:
    float minPaddingX = 0;

protected:
    void Fit(float width) override;
};

// Makes the cells so wide that the grid's fixed number of columns fills the target's width.
class XUIGridFixWidth final : public XUIGridFitter {
protected:
    void Fit(float width) override;
};

}  // namespace XUI
