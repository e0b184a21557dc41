/*
 * Adds to the basic widget what each kind needs when it is loaded, opened, closed or unloaded. The
 * life-cycle overrides call the base version, which runs the script's step, and their order
 * decides what the script finds: a close button exists before its OnLoaded and until after its
 * OnUnload, and a position is applied before its OnOpen. Main pages, windows, dialogs and message
 * boxes also report how long they were open.
 */
#include "ui/widget_kinds.h"

#include "engine/time.h"
#include "ui/manager.h"

namespace XUI {

using namespace base;

// Main pages

void XUIMain::TryGC() {
    struct LastClean {
        double time = 0;
    };
    double& last = engine::Current().Service<LastClean>().time;
    const double now = engine::Time::UnscaledNow();
    // More than the interval must have passed: after a clean at 1000, an opening at 1300 is
    // skipped and one at 1301 cleans.
    if (now - last <= GC_INTERVAL) return;
    last = now;
    Framework::ResourceManager::Instance().Clean(Framework::ResourceManager::ResourceGC);
}

void XUIMain::OnOpen() {
    TryGC();
    XUIManager::MaskWindowEnable(false);
    XUIWidget::OnOpen();
}

void XUIMain::OnClose() {
    XUIWidget::OnClose();
    // If the widget reopens in the frame it was closed in, this runs before ShowWidget renews
    // openTime_, so the time still belongs to the opening that ends.
    RecordOpenTime();
}

// Windows and dialogs

void XUIClosable::OnLoaded() {
    const base::Object found = GetComponent(buttonName_, "Button");
    void* button = found.IsMissing() ? nullptr : found.type->Cast(found.address, Type::Of<engine::Button>());
    if (button) button_ = XUIButton::Create(static_cast<engine::Button*>(button));
    XUIWidget::OnLoaded();
}

void XUIClosable::OnUnload() {
    XUIWidget::OnUnload();
    XUIButton::Release(std::exchange(button_, nullptr));
}

void XUIClosable::OnClose() {
    XUIWidget::OnClose();
    RecordOpenTime();
}

void XUIClosable::KeyBack() {
    // The local copy keeps the button alive if a callback unloads the view, which resets button_.
    if (auto button = button_; button && EnableKeyBack) button->onClick.CallEach();
}

// The same method gives an equal callback, so a listener can be removed again.
Callback<void()> XUIClosable::Calling(void (XUIWidget::*method)()) {
    return {static_cast<XUIWidget*>(this), method};
}

void XUIClosable::AddDefalutBackListener() {
    if (button_) button_->onClick.Add(Calling(&XUIWidget::Close));
}

void XUIClosable::AddBackListener(Callback<void()> close) {
    if (!button_) return;
    button_->onClick.Remove(Calling(&XUIWidget::Close));
    button_->onClick.Add(std::move(close));
}

void XUIWindow::AddDefalutBackListener() {
    XUIClosable::AddDefalutBackListener();
    // Closing clears the contexts of other kinds but not of windows, so OnBack is added to drop
    // them.
    if (CloseButton()) CloseButton()->onClick.Add(Calling(&XUIWidget::OnBack));
}

void XUIWindow::OnOpen() {
    XUIManager::MaskWindowEnable(false);
    XUIClosable::OnOpen();
}

void XUIWindow::OnPrevClose() {
    XUIManager::MaskWindowEnable(true);
    XUIClosable::OnPrevClose();
}

void XUIMessageBox::OnClose() {
    XUIWidget::OnClose();
    RecordOpenTime();
}

// Widgets with a position

void XUIPlaced::SetPosition(const Vector3& position) {
    position_ = position;
    ResetPosition();
}

void XUIPlaced::SetLocalPositon(const Vector3& position) {
    localPosition_ = position;
    ResetPosition();
}

// Does nothing until the widget is loaded; OnOpen applies the stored values later. The local
// position comes last, so it wins if both are set.
void XUIPlaced::ResetPosition() {
    engine::SceneObject* object = CheckState() ? XUIObject() : nullptr;
    if (!object) return;
    if (position_) object->GetTransform().SetPosition(*position_);
    if (localPosition_) MoveLocally(*localPosition_);
}

void XUIPlaced::OnOpen() {
    ResetPosition();
    XUIWidget::OnOpen();
}

// ShowWidget and OnBindRes set the state to Opening before they swap the variant, so the positions
// survive. Unloading or reloading hides the widget first, so they are forgotten.
void XUIPlaced::OnUnload() {
    // If the widget is open, only its view is replaced, and the new one gets the same position.
    if (!IsOpenInLogic()) position_ = localPosition_ = std::nullopt;
    XUIWidget::OnUnload();
}

void XUIScene::MoveLocally(const Vector3& position) {
    if (engine::RectTransform* rect = XUIRectTrans()) rect->SetAnchoredPosition3D(position);
}

void XUIScene::OnLateUpdate() {
    engine::Camera* camera = XUIManager::XUISceneCamera();
    // Copies the camera's rotation instead of aiming at the camera, so the view stays parallel to
    // the screen.
    if (engine::RectTransform* rect = XUIRectTrans(); rect && camera)
        rect->SetRotation(camera->GetTransform().Rotation());
    XUIPlaced::OnLateUpdate();
}

void XUIBoard::MoveLocally(const Vector3& position) {
    // ResetPosition, the caller, has made sure that the object exists.
    XUIObject()->GetTransform().SetLocalPosition(position);
}

void XUIBoard::OnLoaded() {
    ResetPosition();
    XUIPlaced::OnLoaded();
}

DESCRIBE(XUIMain, "XUI.XUIMain") {
    type.base<XUIWidget>();
    MEMBERS(TryGC);
}

DESCRIBE(XUIClosable, "XUI.XUIClosable") {
    type.base<XUIWidget>();
    MEMBERS(EnableKeyBack, KeyBack, AddDefalutBackListener, AddBackListener);
}

DESCRIBE(XUIWindow, "XUI.XUIWindow") {
    type.base<XUIClosable>();
    type.property("ButtonBack", &XUIWindow::CloseButton);
}

DESCRIBE(XUIDialog, "XUI.XUIDialog") {
    type.base<XUIClosable>();
    type.property("ButtonClose", &XUIDialog::CloseButton);
}

DESCRIBE(XUIMessageBox, "XUI.XUIMessageBox") {
    type.base<XUIWidget>();
}

DESCRIBE(XUIPop, "XUI.XUIPop") {
    type.base<XUIWidget>();
}

DESCRIBE(XUIPlaced, "XUI.XUIPlaced") {
    type.base<XUIWidget>();
    MEMBERS(ResetPosition);
    type.property("Position", nullptr, &XUIPlaced::SetPosition);
    type.property("LocalPositon", nullptr, &XUIPlaced::SetLocalPositon);
}

DESCRIBE(XUIScene, "XUI.XUIScene") {
    type.base<XUIPlaced>();
}

DESCRIBE(XUIBoard, "XUI.XUIBoard") {
    type.base<XUIPlaced>();
}

}  // namespace XUI
