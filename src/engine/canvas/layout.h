// How large things want to be, and who sees to it. Before each drawing, those that arrange others do so wherever
// something has changed: widths first, as heights may depend on them, and from the outside in.
#pragma once

#include "engine/canvas/rect_transform.h"
#include "engine/listed.h"

namespace engine {

// A component that knows how much room its object needs. Negative sizes say nothing.
class LayoutSource {
public:
    virtual ~LayoutSource() = default;
    virtual float MinSize(Axis) const { return -1; }
    virtual float PreferredSize(Axis) const { return -1; }
    virtual float FlexibleSize(Axis) const { return -1; }  // its share of what is left over
    virtual int LayoutPriority() const { return 0; }       // higher ones go before lower ones
};

struct LayoutSize {
    float min = 0, preferred = 0, flexible = 0;
};
LayoutSize SizeOf(const RectTransform& rect, Axis axis);

// Arranges its own rectangle or those below it.
class LayoutController : public Listed<LayoutController> {
public:
    virtual void Arrange(Axis axis) = 0;

protected:
    void OnAttach() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Layout;
    bool isMarked_ = false;  // it will be asked to arrange
};

class Layout {
public:
    // The object has another size, or needs another one: those that arrange it have work.
    static void MarkChanged(const Transform& where);
    static void MarkAll();
    // For what depends on things elsewhere: comes before each layout, to compare and mark.
    static base::Event<>& Asking();

    static void Update();  // does at once what would be done before the next drawing

private:
    struct Marks;
};

// Part of a component that the arrangement depends on.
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

// A LayoutSetting is described as a field.
template <class Class, class T>
void DescribeMember(base::TypeBuilder<Class>& type, const char* name, LayoutSetting<T> Class::*setting) {
    type.stored(
        name, [setting](const Class& self) -> T { return self.*setting; },
        [setting](Class& self, T value) { self.*setting = std::move(value); });
}

// Sizes that are simply given.
class LayoutElement : public Component, public LayoutSource {
public:
    LayoutSetting<bool> ignoreLayout = false;  // it isn't arranged with the others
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

// Makes its rectangle as large as what is in it.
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
        EnvelopeParent  // as small as it can be around it
    };
    LayoutSetting<AspectMode> aspectMode = AspectMode::None;
    LayoutSetting<float> aspectRatio = 1;  // width by height

    void Arrange(Axis axis) override;
};

}  // namespace engine
