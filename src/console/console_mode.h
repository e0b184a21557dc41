// Modes of the debug console. Each brings numbered lines, numbered buttons and what it does with typed text; the
// console shows them and follows their numbers.
#pragma once

#include "base/common.h"

namespace DebugConsole {

// Lines carry consecutive serials, and so do buttons. One that drops lines at the front raises its start, one that adds
// lines raises its end, and one with wholly new content goes on behind its old end.
class ConsoleCustomMode {
public:
    virtual ~ConsoleCustomMode() = default;

    virtual bool ShowTextPanel() const { return true; }
    virtual bool ShowButtonPanel() const { return true; }
    virtual bool ShowInputPanel() const { return true; }
    virtual std::string InputPlaceholderText() const { return "Enter text.."; }
    virtual std::string InputButtonText() const { return "Enter"; }
    virtual void OnTextInput(const std::string& /*input*/) {}
    virtual std::string GetName() const;  // the class's, unless it is overridden

    virtual void OnEnable() {}  // selected and deselected
    virtual void OnDisable() {}
    virtual void OnShow() {}  // visible with this mode
    virtual void OnHide() {}

    virtual int GetStartTextSerial() const { return 0; }
    virtual int GetEndTextSerial() const { return -1; }  // below 0 when there are none
    virtual std::string GetText(int /*serial*/) const { return ""; }
    virtual int GetStartButtonSerial() const { return 0; }
    virtual int GetEndButtonSerial() const { return -1; }
    virtual std::string GetButtonName(int /*serial*/) const { return ""; }
    virtual void OnButton(int /*serial*/) {}

    // Puts text into the input line, which takes it when it sees that it is new.
    void SetInput(std::string input);
    const std::string& GetInput(bool resetDirty);
    bool IsDirtyInput = false;

private:
    std::string input_;
};

// Beside the class of a mode, so that the console finds it; lower priorities come first in the selector:
//   const CustomModeAttribute MODE(2, &std::make_unique<ConsoleLogMode>);
struct CustomModeAttribute {
    using Make = std::function<std::unique_ptr<ConsoleCustomMode>()>;
    CustomModeAttribute(int priority, Make make);

    static std::vector<CustomModeAttribute> InOrder();

    int priority;
    Make make;
};

// One during which the player's fingers don't move the world.
class WorldCoveringMode : public ConsoleCustomMode {
public:
    void OnShow() override;
    void OnHide() override;
};

// Only buttons and the input line.
class ButtonMode : public WorldCoveringMode {
public:
    bool ShowTextPanel() const override { return false; }
};

}  // namespace DebugConsole
