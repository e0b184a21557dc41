// What the start scene holds for widgets to be shown on: "XUIRoot" with a layer for each kind of them and the masks,
// "XUIRootScreen", and "XUIRootScene" and "XUIRootBoard", whose canvases stand in the world. What it lacks is done
// without.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/graphic.h"
#include "ui/touch_mask.h"
#include "ui/tween_group.h"
#include "ui/ui_type.h"

namespace XUI {

class XUILayers {
public:
    void Init(const base::Callback<void()>& onTouchBesideDialog);
    void Fini();  // without masks from now on
    void FitScreen(bool isWide) const;

    engine::Transform* Of(UIType type) const { return layers_[size_t(type)].Get(); }
    void Enable(bool enable) const;  // all but the alerts'

    // Behind what is open of that kind; it takes what is pressed beside it.
    void EnableMask(UIType type, bool enable) const;
    bool IsMasked(UIType type) const;
    void EnableWindowMask(bool enable) const;  // while one window gives way to the next

    base::Ref<engine::SceneObject> root, rootScene, rootBoard;
    base::Ref<engine::Camera> sceneCamera, boardCamera;
    base::Ref<engine::SceneObject> maskRoot;  // over everything, when scripts want it
    base::Ref<engine::Graphic> maskCinema;

private:
    template <class T>
    using ByType = std::array<T, XUIType::KINDS.size()>;

    ByType<base::Ref<engine::Transform>> layers_;
    ByType<std::unique_ptr<XUITouchMask>> masks_;
    base::Ref<engine::CanvasScaler> canvasScaler_;
    base::Ref<engine::SceneObject> maskWindow_;
    std::shared_ptr<XUITweenGroup> tweenMaskWindow_;
};

}  // namespace XUI
