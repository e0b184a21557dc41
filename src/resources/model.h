// Scene objects that show a copy of a loaded asset.
#pragma once

#include "engine/graphics/renderer.h"
#include "resources/game_object_pool.h"
#include "resources/transform_object.h"

namespace Framework {

// An empty scene object that has the copy of a loaded asset as its child.
class ResourceGameObject : public TransformObject {
public:
    using LoadCallback = base::Callback<void(std::shared_ptr<ResourceGameObject>)>;

    bool IsUsePool = false;  // for assets that are often loaded and unloaded; set it before Load
    bool IsLoading = false;
    bool IsLoaded = false;
    base::Text ResourcePathKey = nullptr;

    // Does nothing while an asset is loading or loaded. The callback runs when the load has ended. If the load has
    // failed, ResourceObject() is nullptr or, from a pool, an empty object.
    void Load(const std::string& path, const ResourceGroupRef& group = nullptr, LoadCallback onLoad = nullptr);
    void Load(engine::SceneObject* instance);
    void Unload();
    void Destroy() override;

    void SetResourceGameObjectActive(bool active);
    bool IsResourceGameObjectActive() const { return resourceGameObjectActive_; }  // as last set; false after Unload
    ResourceRef Resource() const { return resource_; }
    engine::SceneObject* ResourceObject() const { return resourceGameObject_.Get(); }

protected:
    virtual void _OnRebuild(engine::SceneObject* instance) { (void)instance; }

private:
    void OnLoaded(const std::function<engine::SceneObject*()>& makeInstance);
    void Rebuild();
    void Release();

    bool isCreateFromResourceGroup_ = false;
    ResourceRef resource_;
    base::Ref<engine::SceneObject> resourceGameObject_;
    bool resourceGameObjectActive_ = true;
    LoadCallback onLoad_;
};

// Gives access to the bones and skinned meshes of its asset.
class Model : public ResourceGameObject {
public:
    bool HasBone(const std::string& name) const { return !name.empty() && bones_.contains(name); }
    Transform* GetBoneTransform(const std::string& name) const;
    void AttachChildToBone(TransformObject* child, const std::string& name);
    void SetSkinnedMeshRenderersVisible(bool visible);
    virtual void LateTick(float) {}
    void Destroy() override;

protected:
    void _OnRebuild(engine::SceneObject* instance) override;

private:
    std::unordered_map<std::string, base::Ref<Transform>> bones_;  // by name; of duplicates, the first
    std::vector<base::Ref<engine::Renderer>> skinnedMeshRenderers_;
};

class ModelManager {
public:
    static ModelManager& Instance() { return engine::Current().Service<ModelManager>(); }
    using LoadCallback = base::Callback<void(std::shared_ptr<Model>)>;

    float Speed = 1;

    std::shared_ptr<Model> CreateModel(const std::string& path, const ResourceGroupRef& group = nullptr,
                                       LoadCallback onLoad = nullptr);
    void Destroy(const std::shared_ptr<Model>& model);
    void DestroyAllModel();
    void Tick(float deltaTime);
    void LateTick(float) {}

    using IsObject = void;

private:
    std::vector<std::shared_ptr<Model>> models_;
};

// Marks an object that a developer should look at, and says why.
class MBGameObjectError final : public engine::Component {
public:
    std::string error;
};

namespace GameObjectUtility {

// These reset the child's local position, rotation and scale.
void SetTransformParent(engine::Transform* child, engine::Transform* parent);
void SetGameObjectParent(engine::SceneObject* child, engine::SceneObject* parent);
// Searches all descendants depth-first, but not the parent itself.
engine::Transform* FindChildTransformByName(const engine::Transform* parent, std::string_view name);

}  // namespace GameObjectUtility

}  // namespace Framework
