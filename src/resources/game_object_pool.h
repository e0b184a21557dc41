// Copies of scene templates that are used again instead of being made anew.
#pragma once

#include "engine/scene_object.h"
#include "framework/pool.h"
#include "resources/resource_group.h"

namespace Framework {

// One pool for each template, by its path.
class GameObjectPool {
public:
    using Callback = base::Callback<void(GameObjectPool&)>;
    using Instance = base::Ref<engine::SceneObject>;

    explicit GameObjectPool(ResourceRef resource);

    // The one that waited longest, or a new one. Without a template it is an empty object named "empty_resourceAsset".
    engine::SceneObject* Spawn(bool isActivate);
    // Makes new ones until so many wait.
    void Preload(int count, const base::Callback<void(engine::SceneObject&)>& initAction = nullptr);

    // The pool of the path, which is made when there is none, is handed over once its template is there; at once, when
    // it is there already. The pool and the group each hold the template by themselves. Returns the pool's handle.
    static ResourceRef CreatePool(const std::string& path, const ResourceGroupRef& group, Callback loadedCallback);
    static ResourceRef CreatePool(const std::string& path, Callback loadedCallback) {
        return CreatePool(path, nullptr, std::move(loadedCallback));
    }
    static ResourceRef CreatePool(const ResourceRef& resource, Callback handler);

    static GameObjectPool* GetPool(const std::string& path);  // none before its template is there
    static GameObjectPool* GetPool(const ResourceRef& resource);
    static void RecycleGameObject(const std::string& path, engine::SceneObject* instance);  // destroyed without a pool
    static void RecycleGameObject(const ResourceRef& resource, engine::SceneObject* instance);
    // Destroys what waits and releases the template. What is in use stays.
    static void ClearPool(const std::string& path);
    static void ClearPool(const ResourceRef& resource);
    static void ClearPools();

private:
    void Recycle(engine::SceneObject& instance);
    void Clear();

    ResourceRef resource_;
    Pool<Instance> pool_;
};

}  // namespace Framework
