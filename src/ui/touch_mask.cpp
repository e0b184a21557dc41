/*
 * Shows or hides an object to switch the catching of presses; the destructor hides it and removes
 * all listeners from its button's onClick, including those added elsewhere.
 */
#include "ui/touch_mask.h"

namespace XUI {

XUITouchMask::XUITouchMask(engine::SceneObject* object, base::Callback<void()> onTouch) : object_(object) {
    if (!object) {
        base::log::Warning("XUIWarning: Create XUITouchMask using null!");
        return;
    }
    button_ = object->Get<engine::Button>();
    if (button_ && onTouch) button_->onClick.Add(std::move(onTouch));
    SetEnabled(false);
}

XUITouchMask::~XUITouchMask() {
    SetEnabled(false);
    if (button_) button_->onClick.Clear();
}

void XUITouchMask::SetEnabled(bool enabled) {
    if (object_) object_->SetActive(enabled);
}

}  // namespace XUI
