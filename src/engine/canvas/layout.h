// Automatic layout. Components say how much room their object needs (LayoutSource), and controllers set sizes and
// positions. Before each drawing, the controllers run wherever something has changed: widths first, as heights may
// depend on them, and outer objects before inner ones.
#pragma once

#include "engine/canvas/rect_transform.h"
#include "engine/listed.h"

namespace engine {

// A component that knows how much room its object needs. A negative size means that it doesn't say.
class LayoutSource {
public:
    virtual ~LayoutSource() = default;
    virtual float MinSize(Axis) const { return -1; }
    virtual float PreferredSize(Axis) const { return -1; }
    virtual float FlexibleSize(Axis) const { return -1; }  // its share of the room that is left over
    virtual int LayoutPriority() const { return 0; }       // sources of higher priority override the others
};

struct LayoutSize {
    float min = 0, preferred = 0, flexible = 0;
};
LayoutSize SizeOf(const RectTransform& rect, Axis axis);

// A component that arranges its own rectangle or its children's.
class LayoutController : public Listed<LayoutController> {
public:
    virtual void Arrange(Axis axis) = 0;

protected:
    void OnAttach() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Layout;
    bool isMarked_ = false;  // Arrange is going to be called
};

class Layout {
public:
    // To be called when an object has another size, or needs another one: the controllers that arrange it run again.
    static void MarkChanged(const Transform& where);
    static void MarkAll();
    // Its listeners are called before each layout pass: components that depend on objects elsewhere check those, and
    // mark themselves as changed.
    static base::Event<>& BeforeLayout();

    static void Update();  // runs the layout at once, instead of before the next drawing

private:
    struct Marks;
};

// A setting of a component that the layout depends on.
template <class T>
class LayoutSetting {
public:
    LayoutSetting(T value) : value_(std::move(value)) {}
    LayoutSetting& operator=(T value) {
        Change(value_, std::move(value), &Layout::MarkAll);
        return *this;
    }
    operator const T&() const { return value_; }
    const T* operator->() const { return &value_; }

private:
    T value_;
};

// In class descriptions, a LayoutSetting is listed like a plain field.
template <class Class, class T>
void DescribeMember(base::TypeBuilder<Class>& type, const char* name, LayoutSetting<T> Class::*setting) {
    type.stored(
        name, [setting](const Class& self) -> T { return self.*setting; },
        [setting](Class& self, T value) { self.*setting = std::move(value); });
}

// Sizes that are set by hand.
class LayoutElement : public Component, public LayoutSource {
public:
    LayoutSetting<bool> ignoreLayout = false;  // the group above doesn't arrange it
    LayoutSetting<float> minWidth = -1, minHeight = -1;
    LayoutSetting<float> preferredWidth = -1, preferredHeight = -1;
    LayoutSetting<float> flexibleWidth = -1, flexibleHeight = -1;
    LayoutSetting<int> layoutPriority = 1;

    float MinSize(Axis axis) const override { return axis == Axis::Horizontal ? minWidth : minHeight; }
    float PreferredSize(Axis axis) const override {
        return axis == Axis::Horizontal ? preferredWidth : preferredHeight;
    }
    float FlexibleSize(Axis axis) const override { return axis == Axis::Horizontal ? flexibleWidth : flexibleHeight; }
    int LayoutPriority() const override { return layoutPriority; }

protected:
    void OnEnable() override { Layout::MarkChanged(GetTransform()); }
    void OnDisable() override { Layout::MarkChanged(GetTransform()); }
};

// Makes its rectangle as large as its content.
class ContentSizeFitter : public LayoutController {
public:
    enum class FitMode { Unconstrained, MinSize, PreferredSize };
    LayoutSetting<FitMode> horizontalFit = FitMode::Unconstrained;
    LayoutSetting<FitMode> verticalFit = FitMode::Unconstrained;

    void Arrange(Axis axis) override;
};

class AspectRatioFitter : public LayoutController {
public:
    enum class AspectMode {
        None,
        WidthControlsHeight,
        HeightControlsWidth,
        FitInParent,    // as large as it can be within its parent
        EnvelopeParent  // as small as it can be while it covers its parent
    };
    LayoutSetting<AspectMode> aspectMode = AspectMode::None;
    LayoutSetting<float> aspectRatio = 1;  // width / height

    void Arrange(Axis axis) override;
};

}  // namespace engine
