// A button as scripts use it: it takes no second click right after the first, and reports what is clicked.
#pragma once

#include "engine/canvas/button.h"
#include "ui/controls/image.h"

namespace XUI {

class XUIButton {
public:
    using IsObject = void;
    static constexpr double CLICK_PAUSE = 0.2;  // seconds

    // None, with a warning, without a button.
    static std::shared_ptr<XUIButton> Create(engine::Button* button);
    // Nobody listens any more, neither to it nor to the button behind it.
    static void Release(const std::shared_ptr<XUIButton>& button);
    explicit XUIButton(engine::Button& button);
    ~XUIButton();
    XUIButton(const XUIButton&) = delete;

    base::Event<> onClick;
    void RemoveAllListeners();

    // Whether a click does what it should. Otherwise it does this, if there is something; without, the button can't be
    // pressed.
    bool IsEnabled() const { return isEnabled_; }
    void SetEnabled(bool isEnabled);                                                           // what is off is gray
    void SetRenderImage(std::shared_ptr<XUIImage> image) { renderImage_ = std::move(image); }  // the only one then
    void SetOnDisable(base::Callback<void()> onDisable);

    base::Ref<engine::Button> GetButton() const { return button_; }

private:
    void OnButtonClick();
    void Fini();

    base::Ref<engine::Button> button_;
    base::Callback<void()> onDisable_;
    std::shared_ptr<XUIImage> renderImage_;
    bool isEnabled_ = true;
    std::optional<double> lastClick_;
};

}  // namespace XUI
