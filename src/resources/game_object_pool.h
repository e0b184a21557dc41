// Object pools for copies of scene templates.
#pragma once

#include "engine/scene_object.h"
#include "framework/pool.h"
#include "resources/resource_group.h"

namespace Framework {

// There is one pool for each template, found by its path.
class GameObjectPool {
public:
    using Callback = base::Callback<void(GameObjectPool&)>;
    using Instance = base::Ref<engine::SceneObject>;

    explicit GameObjectPool(ResourceRef resource);

    // Returns the copy that has been idle longest, or a new one. If the template couldn't be loaded, a new one is an
    // empty object named "empty_resourceAsset".
    engine::SceneObject* Spawn(bool isActivate);
    // Makes new copies until `count` are idle.
    void Preload(int count, const base::Callback<void(engine::SceneObject&)>& initAction = nullptr);

    // Finds or creates the pool of the path, and passes it to the callback once its template has loaded or failed to,
    // which may be at once. The pool and the group each hold a handle to the template. Returns the pool's handle.
    static ResourceRef CreatePool(const std::string& path, const ResourceGroupRef& group, Callback loadedCallback);
    static ResourceRef CreatePool(const std::string& path, Callback loadedCallback) {
        return CreatePool(path, nullptr, std::move(loadedCallback));
    }
    static ResourceRef CreatePool(const ResourceRef& resource, Callback handler);

    static GameObjectPool* GetPool(const std::string& path);  // nullptr until the template's load has ended
    static GameObjectPool* GetPool(const ResourceRef& resource);
    // Returns an instance to its pool. Without a pool, destroys it.
    static void RecycleGameObject(const std::string& path, engine::SceneObject* instance);
    static void RecycleGameObject(const ResourceRef& resource, engine::SceneObject* instance);
    // Destroys the idle copies and releases the template. Copies in use stay.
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
