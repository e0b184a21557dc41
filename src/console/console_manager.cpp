/*
 * Makes the modes once and takes the console from one to the next. A change runs in a fixed order:
 * hide the frame, disable the old mode, set the index, enable the new mode, show the frame, then
 * reset its contents. The frame calls back into this class while it initializes, so Init and
 * OnModeChanged set their flags before doing any work.
 */
#include "console/console_manager.h"

#include "base/describe.h"
#include "base/log.h"
#include "console/console_frame.h"

namespace DebugConsole {

bool Try(const std::function<void()>& call) {
    try {
        call();
        return true;
    } catch (const std::exception& error) {
        base::log::Error(error.what());
        return false;
    }
}

bool ConsoleManager::TrySetMono(ConsoleUIMain& frame) {
    if (consoleUIMain_) return false;
    consoleUIMain_ = &frame;
    return true;
}

bool ConsoleManager::HasFrame() const {
    if (consoleUIMain_) return true;
    base::log::Warning("There's no ConsoleMono, please drag 'Console' to your scene.");
    return false;
}

void ConsoleManager::Init() {
    if (!std::exchange(isInited_, true)) MakeModes();
    if (consoleUIMain_) consoleUIMain_->Init();
}

void ConsoleManager::MakeModes() {
    for (const CustomModeAttribute& mode : CustomModeAttribute::InOrder()) {
        // The entry is added before the mode is made, so a failure leaves nullptr and both lists
        // keep the same indices.
        auto& made = defineList_.emplace_back();
        Try([&] { made = mode.make(); });
        modeNames_.push_back(NameOf(made.get()));
    }
}

void ConsoleManager::Open() {
    if (!HasFrame()) return;
    if (!isInited_) Init();
    // Needed even after Init, which doesn't show the layout if there are no modes or the first one
    // fails.
    Show(ShowEnum::UILayout);
}

void ConsoleManager::Close() {
    Show(ShowEnum::None);
}

void ConsoleManager::Show(ShowEnum state) {
    if (consoleUIMain_) consoleUIMain_->Show(state);
}

bool ConsoleManager::IsOpening() const {
    return HasFrame() && consoleUIMain_->IsShow();
}

std::string ConsoleManager::NameOf(const ConsoleCustomMode* mode) {
    std::string name;
    Try([&] {
        if (!mode) throw std::runtime_error("A mode of the console is missing");
        name = mode->GetName();
    });
    return name;
}

// Showing and hiding a mode may call this again: modePending_ ends such calls.
void ConsoleManager::OnModeChanged(int index) {
    if (std::exchange(modePending_, true)) return;
    if (ConsoleCustomMode* old = GetMode())
        Try([&] {
            // Hiding comes first, while the old mode is still current, so that it gets OnHide
            // before OnDisable.
            Show(ShowEnum::None);
            old->OnDisable();
        });
    curModeIndex_ = index;
    // If the new mode fails, none is current; the old one is already disabled and isn't brought
    // back.
    if (index >= 0 && !Try([&] { ShowNewMode(); })) curModeIndex_ = -1;
    // The frame reads the current mode through GetMode, so the index must be final by now.
    if (consoleUIMain_) consoleUIMain_->ResetUI();
    modePending_ = false;
}

void ConsoleManager::ShowNewMode() {
    ConsoleCustomMode* mode = GetMode();
    if (!mode) throw std::runtime_error("The mode of the console couldn't be made");
    mode->OnEnable();
    Show(ShowEnum::UILayout);
}

DESCRIBE(ShowEnum, "DebugConsole.ShowEnum") {
    VALUES(None, LevitatedSphere, UILayout);
}

}  // namespace DebugConsole
