#include "console/debug_manager.h"

#include "console/console_manager.h"
#include "console/screen_overlays.h"
#include "engine/input.h"
#include "engine/scene.h"

namespace Client {

using DebugConsole::ConsoleManager;

void DebugManager::Init() {
    code_ = engine::Scene::Find("Code");
    auto& gestures = SignGestureManager::Instance();
    fpsGesture_ = &gestures.Add(8, 90, {this, &DebugManager::OnFPS});           // a square, twice
    consoleGesture_ = &gestures.Add(15, 36, {this, &DebugManager::OnConsole});  // a star, three times
}

void DebugManager::Update() {
    if (engine::Input::WentUp("f9")) SwitchConsole();
}

void DebugManager::OnFPS(bool) {
    EnableFPS(!fps_);
}

void DebugManager::OnConsole(bool) {
    SwitchConsole();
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
    for (SignGesture** gesture : {&fpsGesture_, &consoleGesture_})
        if (*gesture) SignGestureManager::Instance().Remove(*std::exchange(*gesture, nullptr));
    code_ = nullptr;
}

}  // namespace Client
