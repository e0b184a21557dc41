// Modes of the debug console. Each has text lines and buttons with serial numbers, and handles typed text. The console
// recognises changes by the serial numbers.
#pragma once

#include "base/common.h"

namespace DebugConsole {

// Lines have consecutive serial numbers, and so do buttons. A mode removes lines at the front by raising the start
// serial, and adds lines by raising the end serial. If all content changes, it continues after the old end serial.
class ConsoleCustomMode {
public:
    virtual ~ConsoleCustomMode() = default;

    virtual bool ShowTextPanel() const { return true; }
    virtual bool ShowButtonPanel() const { return true; }
    virtual bool ShowInputPanel() const { return true; }
    virtual std::string InputPlaceholderText() const { return "Enter text.."; }
    virtual std::string InputButtonText() const { return "Enter"; }
    virtual void OnTextInput(const std::string& /*input*/) {}
    virtual std::string GetName() const;  // by default the name of the class

    // OnEnable and OnDisable: the mode is selected or deselected. OnShow and OnHide: the console is shown or hidden
    // while the mode is selected.
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    virtual void OnShow() {}
    virtual void OnHide() {}

    virtual int GetStartTextSerial() const { return 0; }
    virtual int GetEndTextSerial() const { return -1; }  // below the start serial if there are no lines
    virtual std::string GetText(int /*serial*/) const { return ""; }
    virtual int GetStartButtonSerial() const { return 0; }
    virtual int GetEndButtonSerial() const { return -1; }
    virtual std::string GetButtonName(int /*serial*/) const { return ""; }
    virtual void OnButton(int /*serial*/) {}

    // Replaces the text of the console's input line. Sets IsDirtyInput, so that the console fetches the text.
    void SetInput(std::string input);
    const std::string& GetInput(bool resetDirty);
    bool IsDirtyInput = false;

private:
    std::string input_;
};

// Registers a mode with the console. Lower priorities come first in the selector. To be defined beside the mode's
// class:
//   const CustomModeAttribute MODE(2, &std::make_unique<ConsoleLogMode>);
struct CustomModeAttribute {
    using Make = std::function<std::unique_ptr<ConsoleCustomMode>()>;
    CustomModeAttribute(int priority, Make make);

    static std::vector<CustomModeAttribute> InOrder();

    int priority;
    Make make;
};

// A mode during which gestures don't move the world map.
class WorldCoveringMode : public ConsoleCustomMode {
public:
    void OnShow() override;
    void OnHide() override;
};

// A mode with buttons and the input line only.
class ButtonMode : public WorldCoveringMode {
public:
    bool ShowTextPanel() const override { return false; }
};

}  // namespace DebugConsole
