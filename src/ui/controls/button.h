// A button as scripts use it: it takes no second click right after the first, and reports what is clicked.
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

    // Whether a click does what it should. Otherwise it does this, if there is something; without, the button can't be
    // pressed.
    bool IsEnabled() const { return isEnabled_; }
    void SetEnabled(bool isEnabled);                                                           // what is off is gray
    void SetRenderImage(std::shared_ptr<XUIImage> image) { renderImage_ = std::move(image); }  // the only one then
    void SetOnDisable(base::Callback<void()> onDisable);

private:
    friend Wrapper;
    void Listen(engine::Button& button) { button.onClick.Add({Held(), &XUIButton::OnButtonClick}); }
    void Silence(engine::Button& button) { button.onClick.Clear(); }
    void Forget();
    void OnButtonClick();

    base::Callback<void()> onDisable_;
    std::shared_ptr<XUIImage> renderImage_;
    bool isEnabled_ = true;
    std::optional<double> lastClick_;
};

}  // namespace XUI
