/*
 * Keeps idle copies of scene templates for reuse, in one map of pools keyed by the template's
 * path. CreatePool starts the load and hands over the pool once the template's handle is valid.
 * Spawn then takes copies out, and RecycleGameObject finds the pool by path again and puts them
 * back. ClearPool takes the pool off the map and releases its template, so copies still in use are
 * destroyed when they come back, unless a new pool for the path exists by then.
 */
#include "resources/game_object_pool.h"

#include "framework/single.h"

namespace Framework {

using namespace base;
using engine::SceneObject;

namespace {

using Pools = std::map<std::string, std::shared_ptr<GameObjectPool>>;

Pools& AllPools() {
    return engine::Current().Service<Pools>();
}

GameObjectPool::Instance Build(const ResourceRef& resource) {
    auto* original = dynamic_cast<SceneObject*>(resource->Asset());
    return original ? &original->Clone() : &SceneObject::Create("empty_resourceAsset");
}

// The parameters are taken by value, because the coroutine outlives the call that started it. The
// weak pointer lets ClearPool drop the pool during the load, and then the callback doesn't run.
engine::Routine CallWhenLoaded(ResourceRef resource, std::weak_ptr<GameObjectPool> pool,
                               GameObjectPool::Callback callback) {
    // A released handle never becomes valid. It is recognised by its missing path.
    while (!resource->IsValid() && !resource->Path().empty()) co_await engine::NextFrame();
    auto held = pool.lock();
    if (held && resource->IsValid()) callback(*held);
}

}  // namespace

// The factory captures this, so a pool must stay at its address. It reads resource_ at each call
// and so needs a template that has finished loading.
GameObjectPool::GameObjectPool(ResourceRef resource)
    : resource_(std::move(resource)),
      pool_(
          Pool<Instance>::UNLIMITED, [this] { return Build(resource_); },
          [](Instance instance) { instance->Destroy(); }) {}

SceneObject* GameObjectPool::Spawn(bool isActivate) {
    Instance instance = pool_.Spawn();
    while (!instance) instance = pool_.Spawn();  // idle ones may have been destroyed with their scene
    instance->SetActive(isActivate);
    return instance.Get();
}

void GameObjectPool::Preload(int count, const base::Callback<void(SceneObject&)>& initAction) {
    // With a count of 5 and 2 idle copies, 3 are made. With 5 or more idle, nothing happens.
    for (int missing = count - pool_.Count(); missing > 0; --missing) {
        Instance instance = Build(resource_);
        if (initAction) initAction(*instance);
        // The reference is empty if initAction has destroyed the copy, which then mustn't enter
        // the pool.
        if (instance) Recycle(*instance);
    }
}

// Sets the instance's layer back to the template's, because the code that used the instance may have changed it.
void GameObjectPool::Recycle(SceneObject& instance) {
    auto* original = dynamic_cast<SceneObject*>(resource_->Asset());
    if (original && original->Layer() != instance.Layer()) instance.SetLayer(original->Layer(), true);
    // Takes the copy out of its last user's hierarchy, so that it doesn't share the fate of that
    // parent while idle.
    instance.GetTransform().SetParent(nullptr);
    instance.SetActive(false);
    pool_.Recycle(&instance);
}

void GameObjectPool::Clear() {
    pool_.Clear();
    ResourceManager::Instance().Unload(resource_);
}

ResourceRef GameObjectPool::CreatePool(const std::string& path, const ResourceGroupRef& group,
                                       Callback loadedCallback) {
    if (path.empty()) return nullptr;
    // The group gets a handle of its own, so its progress and its callback also wait for this
    // template.
    if (group) group->LoadAsync(path);
    auto& pool = AllPools()[path];
    if (!pool) pool = std::make_shared<GameObjectPool>(ResourceManager::Instance().LoadAsync(path));
    // Copied, because the callback may clear the pool, which removes the map entry that the
    // variable pool refers to. For the same reason the callback gets the pool through a temporary
    // shared pointer.
    ResourceRef resource = pool->resource_;
    if (!loadedCallback) return resource;
    if (resource->IsValid())
        loadedCallback(*std::shared_ptr(pool));
    else
        AsyncManager::Run(CallWhenLoaded(resource, pool, std::move(loadedCallback)));
    return resource;
}

ResourceRef GameObjectPool::CreatePool(const ResourceRef& resource, Callback handler) {
    return resource ? CreatePool(resource->Path(), nullptr, std::move(handler)) : nullptr;
}

GameObjectPool* GameObjectPool::GetPool(const std::string& path) {
    auto found = AllPools().find(path);
    return found != AllPools().end() && found->second->resource_->IsValid() ? found->second.get() : nullptr;
}

GameObjectPool* GameObjectPool::GetPool(const ResourceRef& resource) {
    return resource && resource->IsValid() ? GetPool(resource->Path()) : nullptr;
}

void GameObjectPool::RecycleGameObject(const std::string& path, SceneObject* instance) {
    // The path must be the one the instance was spawned under, because the pool is chosen by it
    // alone.
    if (path.empty() || !instance) return;
    auto found = AllPools().find(path);
    found == AllPools().end() ? instance->Destroy() : found->second->Recycle(*instance);
}

void GameObjectPool::RecycleGameObject(const ResourceRef& resource, SceneObject* instance) {
    if (resource) RecycleGameObject(resource->Path(), instance);
}

void GameObjectPool::ClearPool(const std::string& path) {
    // The entry leaves the map before the pool is cleared, so GetPool can't return a pool that is
    // being emptied.
    if (auto pool = AllPools().extract(path)) pool.mapped()->Clear();
}

void GameObjectPool::ClearPool(const ResourceRef& resource) {
    // Copies the path, because a released handle loses it.
    if (resource) ClearPool(std::string(resource->Path()));
}

void GameObjectPool::ClearPools() {
    for (auto& [path, pool] : std::exchange(AllPools(), {})) pool->Clear();
}

}  // namespace Framework
