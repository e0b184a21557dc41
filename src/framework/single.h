// Scene components of which there is one.
#pragma once

#include "base/describe.h"
#include "engine/engine.h"
#include "engine/routine.h"
#include "engine/scene.h"

namespace Framework {

// T derives from Single<T> and is described: a new one's object is named after the class.
template <class T>
class Single : public engine::Component {
public:
    // The one in the scene, or a new one. Another scene may bring another.
    static T& Instance() {
        auto& instance = engine::Current().Service<base::Ref<T>>();
        if (!instance) instance = engine::Scene::FindFirst<T>();
        if (!instance) instance = &engine::SceneObject::Create(base::Type::Of<T>().ShortName()).template Add<T>();
        return *instance;
    }
    static T& main() { return Instance(); }
};

// Runs routines for code that is no component, until the scene changes. A scene that is only shown runs none.
class AsyncManager final : public Single<AsyncManager> {
public:
    static void Run(engine::Routine routine);
};

// Does the same across scenes.
class CoroutineMono final : public engine::Component {
public:
    static CoroutineMono& Instance();
};

}  // namespace Framework
