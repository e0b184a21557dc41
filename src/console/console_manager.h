// The debug console: its modes, and which of them is current. Its user interface is in console_frame.h.
#pragma once

#include "base/ref.h"
#include "console/console_mode.h"
#include "engine/engine.h"

namespace DebugConsole {

class ConsoleUIMain;

enum class ShowEnum {
    None,
    LevitatedSphere,  // a small button that can be moved about
    UILayout,
};

class ConsoleManager {
public:
    using IsObject = void;
    static ConsoleManager& Instance() { return engine::Current().Service<ConsoleManager>(); }

    // Registers the user interface. Returns false while another one exists.
    bool TrySetMono(ConsoleUIMain& frame);
    void Init();  // creates the modes and selects the first one

    void Open();
    void Close();
    void Show(ShowEnum state);
    bool IsOpening() const;

    const std::vector<std::string>& GetModeNames() const { return modeNames_; }
    void OnModeChanged(int index);  // -1 for none
    ConsoleCustomMode* GetMode() const {
        return curModeIndex_ < 0 ? nullptr : defineList_[size_t(curModeIndex_)].get();
    }
    int GetModeIndex() const { return curModeIndex_; }

private:
    bool HasFrame() const;
    void MakeModes();
    void ShowNewMode();
    static std::string NameOf(const ConsoleCustomMode* mode);

    bool isInited_ = false;
    base::Ref<ConsoleUIMain> consoleUIMain_;
    int curModeIndex_ = -1;
    bool modePending_ = false;
    std::vector<std::unique_ptr<ConsoleCustomMode>> defineList_;  // nullptr if creating a mode failed
    std::vector<std::string> modeNames_;
};

// Calls the function. If it throws, logs the error and returns false.
bool Try(const std::function<void()>& call);

}  // namespace DebugConsole
