// Singletons that are scene components.
#pragma once

#include "base/describe.h"
#include "engine/engine.h"
#include "engine/routine.h"
#include "engine/scene.h"

namespace Framework {

// T derives from Single<T> and needs a DESCRIBE, because a new instance's object is named after the class.
template <class T>
class Single : public engine::Component {
public:
    // The instance in the scene, or a new one if there is none. It may be another one after a change of scene.
    static T& Instance() {
        auto& instance = engine::Current().Service<base::Ref<T>>();
        if (!instance) instance = engine::Scene::FindFirst<T>();
        if (!instance) instance = &engine::SceneObject::Create(base::Type::Of<T>().ShortName()).template Add<T>();
        return *instance;
    }
    static T& main() { return Instance(); }
};

// Runs routines for code that isn't a component, until the scene changes. Ignores new routines while the scene is drawn
// without being played (Engine::Show).
class AsyncManager final : public Single<AsyncManager> {
public:
    static void Run(engine::Routine routine);
};

// Runs routines that continue when the scene changes.
class CoroutineMono final : public engine::Component {
public:
    static CoroutineMono& Instance();
};

}  // namespace Framework
