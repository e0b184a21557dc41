// The root objects of the interface, which the start scene provides. "XUIRoot" holds the masks, and the layers for
// widgets on the screen. "XUIRootScene" and "XUIRootBoard" hold the widgets that stand in the world. "XUIRootScreen"
// isn't used here, only kept across scene changes. Missing objects are skipped.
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
    void Fini();  // shows all layers and hides all masks
    void FitScreen(bool isWide) const;

    engine::Transform* Of(UIType type) const { return layers_[size_t(type)].Get(); }
    void Enable(bool enable) const;  // shows or hides all layers of "XUIRoot", except that of the alerts

    // The mask of a type lies behind the open widget of that type, and catches presses beside it.
    void EnableMask(UIType type, bool enable) const;
    bool IsMasked(UIType type) const;
    void EnableWindowMask(bool enable) const;  // covers the change from a window to the next window or page

    base::Ref<engine::SceneObject> root, rootScene, rootBoard;
    base::Ref<engine::Camera> sceneCamera, boardCamera;
    base::Ref<engine::SceneObject> maskRoot;  // covers everything; scripts switch it on and off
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
