// The screen that is shown until the interface itself is loaded: a picture, a line of text, a progress bar, and a
// message box with one button.
#pragma once

#include "base/callback.h"
#include "base/nullable.h"
#include "engine/canvas/slider.h"
#include "engine/canvas/text.h"
#include "engine/graphics/screen.h"

// Component of the scene object "XUIRoot". The scene sets the references below, such as _background; any may be null.
class XUIUpdate : public engine::Component {
public:
    static XUIUpdate* Instance();  // nullptr when the scene has none

    void Open();  // shows the screen without text, progress bar and message box
    void Close();
    void LoadBackground();
    void UnloadBackground();

    void OpenMessageBox(const base::Text& title, const base::Text& content, const base::Text& button,
                        base::Callback<void()> callback);
    void CloseMessageBox();
    bool IsMessageBoxOpen() const;
    void OnButtonOk();  // calls the message box's callback, but doesn't close the box

    void ShowProgress();
    void HideProgress();
    void SetProgressValue(float value);  // from 0 to 1

    std::string Text() const;
    void SetText(const std::string& text);

    // Keeps the content inside the screen's safe area, and covers the strips beside it.
    void SetSafeArea();

    base::Ref<engine::SceneObject> _root;
    base::Ref<engine::RawImage> _background;
    base::Ref<engine::SceneObject> _messageBoxPanel;
    base::Ref<engine::Text> _messageBoxTitle, _messageBoxContent, _messageBoxButton;
    base::Ref<engine::SceneObject> _progressPanel;
    base::Ref<engine::Slider> _progressSlider;
    base::Ref<engine::Text> _text;
    base::Ref<engine::RectTransform> _rectTransformCenter;
    base::Ref<engine::SceneObject> _ObjectTop, _ObjectBottom, _ObjectLeft, _ObjectRight;
    base::Ref<engine::RectTransform> _rectTransformTop, _rectTransformBottom, _rectTransformLeft, _rectTransformRight;

protected:
    void OnUpdate() override;

private:
    base::Callback<void()> messageBoxCallback_;
    engine::ScreenOrientation orientation_ = engine::ScreenOrientation::Unknown;
};

// Icons for the network and the battery at the top of the interface.
class XUIRootTop : public engine::Component {
public:
    base::Ref<engine::SceneObject> _objectWifiNetwork, _objectMobileNetwork, _objectCharging;
    base::Ref<engine::Text> _batteryLevel;
    base::Ref<engine::Slider> _batterySlider;
    base::Ref<engine::SpriteImage> _batteryFill;
    base::Color _batterySufficient{0, 1, 0};
    base::Color _batteryLow{1, 0, 0};

protected:
    void OnUpdate() override;
};
