// Opens the developers' tools when a key is pressed, or when a certain shape is drawn on the screen.
#pragma once

#include "engine/engine.h"
#include "engine/scene_object.h"
#include "framework/module.h"
#include "utils/sign_gesture.h"

class ScreenFrameRate;

namespace Client {

class DebugManager final : public Framework::IModule {
public:
    static DebugManager& Instance() { return engine::Current().Service<DebugManager>(); }

    void EnableFPS(bool enable);
    void SwitchConsole();
    // Called when the player has drawn the shape for the frame rate or for the console, in either direction.
    void OnFPS(bool clockwise);
    void OnConsole(bool clockwise);

    void Init() override;
    void Fini() override;
    void Update() override;

private:
    base::Ref<engine::SceneObject> code_;
    base::Ref<ScreenFrameRate> fps_;
    SignGesture* fpsGesture_ = nullptr;
    SignGesture* consoleGesture_ = nullptr;
};

}  // namespace Client
