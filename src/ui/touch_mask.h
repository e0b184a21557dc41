// Covers a part of the screen and catches presses there.
#pragma once

#include "engine/canvas/button.h"
#include "engine/scene_object.h"

namespace XUI {

class XUITouchMask {
public:
    // Hidden at first. Without an object, it logs a warning and does nothing.
    explicit XUITouchMask(engine::SceneObject* object, base::Callback<void()> onTouch = nullptr);
    ~XUITouchMask();
    XUITouchMask(const XUITouchMask&) = delete;

    bool IsEnabled() const { return object_ && object_->IsActive(); }
    void SetEnabled(bool enabled);

private:
    base::Ref<engine::SceneObject> object_;
    base::Ref<engine::Button> button_;
};

}  // namespace XUI
