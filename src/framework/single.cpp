/*
 * Hosts routines for code without a component, on objects that are created on first use.
 */
#include "framework/single.h"

#include "engine/device.h"

namespace Framework {

DESCRIBE(AsyncManager, "AsyncManager") {
    type.base<engine::Component>();
}

void AsyncManager::Run(engine::Routine routine) {
    if (engine::Device::Get().isPlaying) Instance().StartRoutine(std::move(routine));
}

DESCRIBE(CoroutineMono, "CoroutineMono") {
    type.base<engine::Component>();
}

CoroutineMono& CoroutineMono::Instance() {
    auto& instance = engine::Current().Service<base::Ref<CoroutineMono>>();
    // Also true once the component has been destroyed, so the next call makes a new one.
    if (!instance) {
        auto& object = engine::SceneObject::Create("CoroutineMono");
        object.KeepAcrossScenes();
        instance = &object.Add<CoroutineMono>();
    }
    return *instance;
}

}  // namespace Framework
