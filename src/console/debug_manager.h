// Opens the developers' tools: by a key, or by signs that are drawn on the screen.
#pragma once

#include "engine/engine.h"
#include "engine/scene_object.h"
#include "framework/module.h"

class ScreenFrameRate;

namespace Client {

class DebugManager final : public Framework::IModule {
public:
    static DebugManager& Instance() { return engine::Current().Service<DebugManager>(); }

    void EnableFPS(bool enable);
    void SwitchConsole();

    void Init() override;
    bool IsInited() override { return true; }
    void Fini() override;
    void Tick() override {}
    void Update() override;
    void LateUpdate() override {}

private:
    base::Ref<engine::SceneObject> code_;
    base::Ref<ScreenFrameRate> fps_;
};

}  // namespace Client
