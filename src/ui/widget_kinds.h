// Kinds of widgets: main pages, windows, dialogs, message boxes, pop-ups, and widgets that stand in the world.
#pragma once

#include "ui/controls/button.h"
#include "ui/widget.h"

namespace XUI {

// The main page of an XUIState. It is shown while its state is the current one and has no windows.
class XUIMain final : public XUIWidget {
public:
    static constexpr double GC_INTERVAL = 300;
    using XUIWidget::XUIWidget;
    static void TryGC();  // unloads unused assets, at most once in GC_INTERVAL seconds

protected:
    void OnOpen() override;
    void OnClose() override;
};

// Widgets with a close button in their view. The device's back key presses it, too.
class XUIClosable : public XUIWidget {
public:
    bool EnableKeyBack = true;

    const std::shared_ptr<XUIButton>& CloseButton() const { return button_; }  // null unless the loaded view has one
    void KeyBack();
    virtual void AddDefalutBackListener();               // the button closes the widget
    void AddBackListener(base::Callback<void()> close);  // the button calls this instead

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
    void AddDefalutBackListener() override;  // the button calls OnBack, too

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

// Widgets with a position, which may be set before the view is loaded.
class XUIPlaced : public XUIWidget {
public:
    void SetPosition(const base::Vector3& position);  // in the world
    void SetLocalPositon(const base::Vector3& position);
    void ResetPosition();  // moves the view back to the position that was set

protected:
    using XUIWidget::XUIWidget;
    virtual void MoveLocally(const base::Vector3& position) = 0;
    void OnOpen() override;
    void OnUnload() override;

private:
    std::optional<base::Vector3> position_, localPosition_;
};

// A widget that stands in the scene and faces the scene's camera.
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
