#include "console/debug_manager.h"

#include "console/console_manager.h"
#include "console/screen_overlays.h"
#include "engine/input.h"
#include "engine/scene.h"

namespace Client {

using DebugConsole::ConsoleManager;

void DebugManager::Init() {
    code_ = engine::Scene::Find("Code");
}

void DebugManager::Update() {
    if (engine::Input::WentUp("f9")) SwitchConsole();
}

void DebugManager::SwitchConsole() {
    auto& console = ConsoleManager::Instance();
    console.IsOpening() ? console.Close() : console.Open();
}

void DebugManager::EnableFPS(bool enable) {
    if (!code_) return;
    if (fps_) fps_->Destroy();
    fps_ = enable ? &code_->Add<ScreenFrameRate>() : nullptr;
}

void DebugManager::Fini() {
    EnableFPS(false);
    code_ = nullptr;
}

}  // namespace Client
