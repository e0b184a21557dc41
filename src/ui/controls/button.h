// Script wrapper for a button. It ignores a second click right after the first, and reports clicks to the analytics.
#pragma once

#include "engine/canvas/button.h"
#include "ui/controls/image.h"

namespace XUI {

class XUIButton : public Wrapper<XUIButton, engine::Button> {
public:
    static constexpr const char* KIND = "Button";
    static constexpr double CLICK_PAUSE = 0.2;  // seconds

    base::Event<> onClick;
    void RemoveAllListeners();

    // While the button is disabled, it is gray, and a click calls `onDisable` instead of `onClick`. Without an
    // `onDisable`, it can't be pressed then.
    bool IsEnabled() const { return isEnabled_; }
    void SetEnabled(bool isEnabled);
    // The image that turns gray; without it, all images of the button do.
    void SetRenderImage(std::shared_ptr<XUIImage> image) { renderImage_ = std::move(image); }
    void SetOnDisable(base::Callback<void()> onDisable);

private:
    friend Wrapper;
    void Listen(engine::Button& button) { button.onClick.Add({Held(), &XUIButton::OnButtonClick}); }
    void RemoveListeners(engine::Button& button) { button.onClick.Clear(); }
    void Forget();
    void OnButtonClick();

    base::Callback<void()> onDisable_;
    std::shared_ptr<XUIImage> renderImage_;
    bool isEnabled_ = true;
    std::optional<double> lastClick_;
};

}  // namespace XUI
