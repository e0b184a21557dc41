// What some kinds of widgets do beyond others.
#pragma once

#include "ui/controls/button.h"
#include "ui/widget.h"

namespace XUI {

// The page of a UI state, below all its windows.
class XUIMain final : public XUIWidget {
public:
    static constexpr double GC_INTERVAL = 300;
    using XUIWidget::XUIWidget;
    static void TryGC();  // gives unused assets back, at most once in that many seconds

protected:
    void OnOpen() override;
    void OnClose() override;
};

// Widgets with a button in their view by which the player leaves them. The device's back key presses it.
class XUIClosable : public XUIWidget {
public:
    bool EnableKeyBack = true;

    const std::shared_ptr<XUIButton>& CloseButton() const { return button_; }  // once it is loaded
    void KeyBack();
    virtual void AddDefalutBackListener();               // pressed, it closes the widget
    void AddBackListener(base::Callback<void()> close);  // pressed, it does this instead

protected:
    XUIClosable(std::string resName, const char* buttonName) : XUIWidget(std::move(resName)), buttonName_(buttonName) {}
    base::Callback<void()> Calling(void (XUIWidget::*method)());
    void OnLoaded() override;
    void OnUnload() override;
    void OnClose() override;

private:
    const char* buttonName_;
    std::shared_ptr<XUIButton> button_;
};

class XUIWindow final : public XUIClosable {
public:
    explicit XUIWindow(std::string resName) : XUIClosable(std::move(resName), "ButtonBack") {}
    void AddDefalutBackListener() override;  // and leaves its context

protected:
    void OnOpen() override;
    void OnPrevClose() override;
};

class XUIDialog final : public XUIClosable {
public:
    explicit XUIDialog(std::string resName) : XUIClosable(std::move(resName), "ButtonClose") {}
};

class XUIMessageBox final : public XUIWidget {
public:
    using XUIWidget::XUIWidget;

protected:
    void OnClose() override;
};

class XUIPop final : public XUIWidget {
public:
    using XUIWidget::XUIWidget;
};

// Widgets that stand at a place. It may be set before there is a view.
class XUIPlaced : public XUIWidget {
public:
    void SetPosition(const base::Vector3& position);  // in the world
    void SetLocalPositon(const base::Vector3& position);
    void ResetPosition();  // back to that place

protected:
    using XUIWidget::XUIWidget;
    virtual void MoveLocally(const base::Vector3& position) = 0;
    void OnOpen() override;
    void OnUnload() override;

private:
    std::optional<base::Vector3> position_, localPosition_;
};

// Stands in the scene and faces its camera.
class XUIScene final : public XUIPlaced {
public:
    using XUIPlaced::XUIPlaced;

protected:
    void MoveLocally(const base::Vector3& position) override;
    void OnLateUpdate() override;
};

class XUIBoard final : public XUIPlaced {
public:
    using XUIPlaced::XUIPlaced;

protected:
    void MoveLocally(const base::Vector3& position) override;
    void OnLoaded() override;
};

}  // namespace XUI
