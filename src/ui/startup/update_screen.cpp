/*
 * Drives the startup screen, and the icons for network and battery. Instance finds the XUIUpdate
 * component in the scene, and Open puts it into its starting state. The message box holds its
 * callback from OpenMessageBox until CloseMessageBox, and OnButtonOk runs it in between. Both
 * components refresh themselves in OnUpdate: XUIUpdate when the screen's orientation has changed,
 * XUIRootTop on each call. References that the scene left null are checked before use, so a scene
 * may lack parts of the screen.
 */
#include "ui/startup/update_screen.h"

#include "base/format.h"
#include "base/log.h"
#include "core/safe_area.h"
#include "engine/assets/assets.h"
#include "engine/canvas/canvas.h"
#include "engine/device.h"
#include "engine/engine.h"
#include "engine/scene.h"

using base::Ref;
using engine::SceneObject, engine::Screen;

static void Show(const Ref<SceneObject>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}

static void Write(const Ref<engine::Text>& element, const std::string& text) {
    if (element) element->SetText(text);
}

XUIUpdate* XUIUpdate::Instance() {
    auto& instance = engine::Current().Service<Ref<XUIUpdate>>();
    // The reference is kept between calls. As long as no component has been found, each call
    // searches the scene again.
    if (!instance)
        if (SceneObject* root = engine::Scene::Find("XUIRoot")) instance = root->Get<XUIUpdate>();
    return instance.Get();
}

void XUIUpdate::Open() {
    Show(_root, true);
    SetSafeArea();
    LoadBackground();
    CloseMessageBox();
    HideProgress();
    SetProgressValue(0);
    SetText("");
}

void XUIUpdate::Close() {
    UnloadBackground();
    Show(_root, false);
}

void XUIUpdate::LoadBackground() {
    if (!_background) return;
    auto load = engine::Assets::LoadAsync("Update/ui_tx_update");
    // Waits for the load, so the picture is in place when this returns. If the asset isn't a
    // texture, the image stays as it was.
    engine::Assets::WaitFor(*load);
    if (auto* texture = dynamic_cast<engine::Texture*>(load->Asset())) _background->SetTexture(texture);
}

void XUIUpdate::UnloadBackground() {
    if (_background) _background->SetTexture(nullptr);
}

void XUIUpdate::OpenMessageBox(const base::Text& title, const base::Text& content, const base::Text& button,
                               base::Callback<void()> callback) {
    // Logged, because without a display nobody sees what the client is waiting for.
    base::log::Info(base::Format("Message box: {0}. {1} [{2}]", title, content, button));
    // Without a panel the callback is dropped, not called, so callers can't count on an answer.
    if (!_messageBoxPanel) return;
    Write(_messageBoxTitle, title);
    Write(_messageBoxContent, content);
    Write(_messageBoxButton, button);
    messageBoxCallback_ = std::move(callback);
    Show(_messageBoxPanel, true);
}

void XUIUpdate::CloseMessageBox() {
    if (!_messageBoxPanel) return;
    for (auto& element : {_messageBoxTitle, _messageBoxContent, _messageBoxButton}) Write(element, "");
    // From here on, OnButtonOk does nothing until another box is opened.
    messageBoxCallback_ = nullptr;
    Show(_messageBoxPanel, false);
}

bool XUIUpdate::IsMessageBoxOpen() const {
    return _messageBoxPanel && _messageBoxPanel->IsActive();
}

void XUIUpdate::OnButtonOk() {
    // Calls a copy, because the callback may close the box or open another, which replaces the
    // member while it runs.
    if (auto callback = messageBoxCallback_) callback();
}

void XUIUpdate::ShowProgress() {
    Show(_progressPanel, true);
}

void XUIUpdate::HideProgress() {
    Show(_progressPanel, false);
}

void XUIUpdate::SetProgressValue(float value) {
    if (_progressSlider) _progressSlider->SetValue(value);
}

std::string XUIUpdate::Text() const {
    return _text ? _text->GetText() : "";
}

void XUIUpdate::SetText(const std::string& text) {
    Write(_text, text);
}

// The canvases are updated first, because right after a rotation of the screen, the scale factor is still the old one.
static float PixelsPerUnit(const Ref<engine::RectTransform>& rect) {
    const auto* canvas = rect ? rect->GetObject().GetAbove<engine::Canvas>() : nullptr;
    // Without a canvas, a unit counts as one pixel.
    if (!canvas) return 1;
    engine::Canvas::UpdateAll();
    return canvas->ScaleFactor();
}

void XUIUpdate::SetSafeArea() {
    const Screen& screen = Screen::Get();
    // Remembered so that OnUpdate repeats the layout only after another change of orientation.
    orientation_ = screen.orientation;
    // The area's y is measured from the upper edge.
    const base::Rect area = SafeArea::GetSafeArea();
    const float unit = PixelsPerUnit(_rectTransformCenter);
    // Since y counts downwards here, Top(), the larger y, is the area's lower edge. On a screen
    // 1000 pixels high with a scale factor of 2, an area from y 80 to 960 gives top = 80 / 2 = 40
    // and bottom = (1000 - 960) / 2 = 20.
    const float top = area.y / unit, bottom = (float(screen.height) - area.Top()) / unit;
    const float left = area.x / unit, right = (float(screen.width) - area.Right()) / unit;

    using engine::Axis;
    auto cover = [](const Ref<SceneObject>& strip, const Ref<engine::RectTransform>& rect, Axis axis, float size) {
        // A side without a gap gets no strip; the hidden strip keeps its old size.
        Show(strip, size > 0);
        if (rect && size > 0) rect->SetSize(axis, size);
    };
    cover(_ObjectTop, _rectTransformTop, Axis::Vertical, top);
    cover(_ObjectBottom, _rectTransformBottom, Axis::Vertical, bottom);
    cover(_ObjectLeft, _rectTransformLeft, Axis::Horizontal, left);
    cover(_ObjectRight, _rectTransformRight, Axis::Horizontal, right);
    if (!_rectTransformCenter) return;
    // The upper right corner moves inwards by negative offsets, the lower left one by positive
    // offsets. With top 40, bottom 20 and no gaps at the sides, they are (0, -40) and (0, 20).
    _rectTransformCenter->SetOffsetMax({-right, -top});
    _rectTransformCenter->SetOffsetMin({left, bottom});
}

void XUIUpdate::OnUpdate() {
    if (Screen::Get().orientation != orientation_) SetSafeArea();
}

DESCRIBE(XUIUpdate, "XUIUpdate") {
    using Screen = XUIUpdate;
    type.base<engine::Component>();
    MEMBERS(Open, Close, LoadBackground, UnloadBackground, OpenMessageBox, CloseMessageBox, OnButtonOk, ShowProgress,
            HideProgress, SetSafeArea, _root, _background, _text, _messageBoxPanel, _messageBoxTitle,
            _messageBoxContent, _messageBoxButton, _progressPanel, _progressSlider, _rectTransformCenter, _ObjectTop,
            _ObjectBottom, _ObjectLeft, _ObjectRight, _rectTransformTop, _rectTransformBottom, _rectTransformLeft,
            _rectTransformRight);
    PROPERTIES(Instance, IsMessageBoxOpen);
    // Within this block, Screen means XUIUpdate, not engine::Screen as above. Without a slider,
    // the value reads as 0.
    type.property(
        "ProgressValue", [](const Screen& self) { return self._progressSlider ? self._progressSlider->Value() : 0; },
        &Screen::SetProgressValue);
    type.property("Text", &Screen::Text, &Screen::SetText);
}

void XUIRootTop::OnUpdate() {
    constexpr float LOW = 0.2f, LEAST_SHOWN = 0.1f;
    const engine::Device& device = engine::Device::Get();
    // At most one of the two network icons is shown; with any other reachability, both are hidden.
    Show(_objectWifiNetwork, device.reachability == engine::Reachability::LocalNetwork);
    Show(_objectMobileNetwork, device.reachability == engine::Reachability::Carrier);
    Show(_objectCharging, device.isCharging);

    const float level = device.batteryLevel;
    // A negative level stands for an unknown one. The text and the slider are then hidden, and the
    // fill keeps its last colour.
    const bool isKnown = level >= 0;
    if (_batteryLevel) _batteryLevel->GetObject().SetActive(isKnown);
    if (_batterySlider) _batterySlider->GetObject().SetActive(isKnown);
    if (!isKnown) return;
    // At a level of 0.05 the text says 5%, but the slider stays at 0.1, so that a piece of the bar
    // remains visible. The colour depends on the real level: 0.2 still counts as sufficient, 0.19
    // as low.
    Write(_batteryLevel, base::Format("{0:0}%", level * 100));
    if (_batterySlider) _batterySlider->SetValue(std::max(level, LEAST_SHOWN));
    if (_batteryFill) _batteryFill->SetColor(level >= LOW ? _batterySufficient : _batteryLow);
}

DESCRIBE(XUIRootTop, "XUIRootTop") {
    type.base<engine::Component>();
    MEMBERS(_objectWifiNetwork, _objectMobileNetwork, _objectCharging, _batteryLevel, _batterySlider, _batteryFill,
            _batterySufficient, _batteryLow);
}
