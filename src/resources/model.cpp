/*
 * Shows copies of loaded assets as children of scene objects. Load gets the asset from a pool, a
 * group or the resource manager, and OnLoaded then makes the copy and passes it to Rebuild, which
 * attaches it and calls the hook _OnRebuild. Unload runs the same hook with nullptr, so that
 * Model, which caches bones and renderers there, forgets them. IsLoading and IsLoaded decide which
 * of these calls have an effect. ModelManager owns its models until they are destroyed through it,
 * and ticks them.
 */
#include "resources/model.h"

#include "engine/animation/skinned_mesh_renderer.h"

namespace Framework {

using namespace base;
using engine::SceneObject;

void ResourceGameObject::Load(const std::string& path, const ResourceGroupRef& group, LoadCallback onLoad) {
    if (IsDestroyed() || IsLoading || IsLoaded || path.empty()) return;
    Release();  // releases what a failed load has left
    ResourcePathKey = path;
    // The state is complete before the request is made, because a pool whose template is already
    // loaded calls back at once, and OnLoaded ignores calls while IsLoading is false.
    IsLoading = true;
    onLoad_ = std::move(onLoad);

    // The pending callbacks hold only a weak pointer, so a load doesn't keep an abandoned object
    // alive. shared_from_this needs an object that is owned by a shared_ptr.
    std::weak_ptr<ResourceGameObject> weak = std::static_pointer_cast<ResourceGameObject>(shared_from_this());
    if (IsUsePool) {
        resource_ = GameObjectPool::CreatePool(path, group, [weak](GameObjectPool& pool) {
            // Spawned inactive, because Rebuild sets the wanted state after attaching it. OnLoaded
            // calls the function only if the object still wants the asset, so no copy leaves the
            // pool in vain.
            if (auto self = weak.lock()) self->OnLoaded([&] { return pool.Spawn(false); });
        });
        return;
    }
    ResourceCallback onLoaded = [weak](ResourceRef resource) {
        auto self = weak.lock();
        if (!self) return;
        self->OnLoaded([&]() -> SceneObject* {
            Living* asset = resource->Asset();
            auto* original = dynamic_cast<SceneObject*>(asset);
            // A missing asset counts as a failed load and gives nullptr, but one of the wrong kind
            // is an error.
            if (asset && !original) throw std::runtime_error(resource->Path() + " is no scene object");
            return original ? &original->Clone() : nullptr;
        });
    };
    // Remembered for Release, which must leave the handle to the group.
    isCreateFromResourceGroup_ = group != nullptr;
    resource_ = group ? group->LoadAsync(path, onLoaded) : ResourceManager::Instance().LoadAsync(path, onLoaded);
}

// Shows an object that the caller already has, without a path, a handle or a load callback. With
// nullptr, IsLoaded stays false.
void ResourceGameObject::Load(SceneObject* instance) {
    if (!IsDestroyed() && !IsLoading && !IsLoaded) {
        resourceGameObject_ = instance;
        Rebuild();
    }
}

void ResourceGameObject::OnLoaded(const std::function<SceneObject*()>& makeInstance) {
    if (IsDestroyed() || !IsLoading || IsLoaded) return;
    // Reset before the copy is made, so that an exception from makeInstance doesn't leave the
    // object loading forever.
    IsLoading = false;
    resourceGameObject_ = makeInstance();
    Rebuild();
    // Taken out before the call, so it runs once, and a callback that unloads and loads again can
    // store a new one.
    if (auto onLoad = std::exchange(onLoad_, nullptr))
        onLoad(std::static_pointer_cast<ResourceGameObject>(shared_from_this()));
}

void ResourceGameObject::Rebuild() {
    if (IsDestroyed()) return;
    if (resourceGameObject_) {
        AttachChild(&resourceGameObject_->GetTransform());
        // Applies what SetResourceGameObjectActive has stored, also when it was called during the
        // load.
        resourceGameObject_->SetActive(resourceGameObjectActive_);
        IsLoaded = true;
    }
    _OnRebuild(resourceGameObject_.Get());
}

void ResourceGameObject::Unload() {
    if (IsDestroyed() || !IsLoaded) return;
    // Emptied first, so that Rebuild attaches nothing and passes nullptr to _OnRebuild.
    // ResourcePathKey is reset last, because the pool is found by it.
    Ref<SceneObject> instance = std::exchange(resourceGameObject_, nullptr);
    if (instance && IsUsePool) GameObjectPool::RecycleGameObject(ResourcePathKey, instance.Get());
    Rebuild();
    IsLoading = IsLoaded = false;
    // A copy loaded after this stays inactive until SetResourceGameObjectActive(true).
    resourceGameObjectActive_ = false;
    Release();
    ResourcePathKey = nullptr;
}

// Assets loaded by a pool or a group are released by it.
void ResourceGameObject::Release() {
    ResourceRef resource = std::exchange(resource_, nullptr);
    // IsUsePool must not change between Load and this call, because it decides whether the handle
    // is unloaded here.
    if (!IsUsePool && !std::exchange(isCreateFromResourceGroup_, false)) ResourceManager::Instance().Unload(resource);
}

void ResourceGameObject::Destroy() {
    if (IsDestroyed()) return;
    Unload();
    // Needed after a failed or unfinished load, for which Unload returns early and leaves the
    // handle.
    Release();
    resourceGameObject_ = nullptr;
    onLoad_ = nullptr;  // breaks the reference cycle if the callback owns this object's owner
    // Comes last, because Unload and Rebuild do nothing on a destroyed object.
    TransformObject::Destroy();
}

void ResourceGameObject::SetResourceGameObjectActive(bool active) {
    resourceGameObjectActive_ = active;
    if (resourceGameObject_) resourceGameObject_->SetActive(active);
}

void Model::_OnRebuild(SceneObject* instance) {
    bones_.clear();
    skinnedMeshRenderers_.clear();
    if (!instance) return;
    for (Transform* bone : instance->GetAllBelow<Transform>(true)) bones_.emplace(bone->Name(), bone);
    for (auto* renderer : instance->GetAllBelow<engine::SkinnedMeshRenderer>(true))
        skinnedMeshRenderers_.emplace_back(renderer);
}

engine::Transform* Model::GetBoneTransform(const std::string& name) const {
    auto bone = bones_.find(name);
    // Also nullptr if the bone has been destroyed since the copy was attached, although HasBone
    // still finds its name.
    return name.empty() || bone == bones_.end() ? nullptr : bone->second.Get();
}

void Model::AttachChildToBone(TransformObject* child, const std::string& name) {
    Transform* bone = GetBoneTransform(name);
    if (!child || !child->QarnGameObject() || IsDestroyed() || !bone) return;
    child->SetParent(bone);
    child->QarnGameObject()->SetLayer(bone->GetObject().Layer(), true);
}

void Model::SetSkinnedMeshRenderersVisible(bool visible) {
    for (auto& renderer : skinnedMeshRenderers_)
        if (renderer) renderer->SetEnabled(visible);
}

void Model::Destroy() {
    bones_.clear();
    skinnedMeshRenderers_.clear();
    ResourceGameObject::Destroy();
}

std::shared_ptr<Model> ModelManager::CreateModel(const std::string& path, const ResourceGroupRef& group,
                                                 LoadCallback onLoad) {
    auto model = std::make_shared<Model>();
    // Listed before Load, because onLoad may run within it and may already destroy the model.
    models_.push_back(model);
    model->Load(path, group, [onLoad](std::shared_ptr<ResourceGameObject> loaded) {
        if (onLoad) onLoad(std::static_pointer_cast<Model>(loaded));
    });
    return model;
}

void ModelManager::Destroy(const std::shared_ptr<Model>& model) {
    if (!model) return;
    model->Destroy();
    // Compares with a copy, because the argument may refer to an element of models_, which
    // std::erase moves around.
    std::erase(models_, std::shared_ptr(model));
}

void ModelManager::DestroyAllModel() {
    for (auto& model : std::exchange(models_, {})) model->Destroy();
}

void ModelManager::Tick(float deltaTime) {
    // Goes through a copy of the list, so a tick may create or destroy models. A Speed of 0.5
    // turns 0.04 seconds into 0.02.
    for (auto& model : std::vector(models_)) model->Tick(deltaTime * Speed);
}

void GameObjectUtility::SetTransformParent(engine::Transform* child, engine::Transform* parent) {
    if (!child || !parent) return;
    child->SetParent(parent);
    // Set after SetParent, because local values are relative to the new parent.
    child->SetLocalPosition({});
    child->SetLocalRotation({});
    child->SetLocalScale(Vector3(1));
}

void GameObjectUtility::SetGameObjectParent(SceneObject* child, SceneObject* parent) {
    if (child && parent) SetTransformParent(&child->GetTransform(), &parent->GetTransform());
}

engine::Transform* GameObjectUtility::FindChildTransformByName(const engine::Transform* parent, std::string_view name) {
    return parent && !name.empty() ? parent->FindDeep(name) : nullptr;
}

DESCRIBE(ResourceGameObject, "Framework.ResourceGameObject") {
    type.base<TransformObject>();
    MEMBERS(ResourcePathKey, IsLoading, IsLoaded, IsUsePool, Unload, SetResourceGameObjectActive);
    PROPERTIES(Resource, ResourceObject);
}

DESCRIBE(Model, "Framework.Model") {
    type.base<ResourceGameObject>();
    MEMBERS(HasBone, GetBoneTransform, AttachChildToBone, SetSkinnedMeshRenderersVisible);
}

DESCRIBE(MBGameObjectError, "Framework.MBGameObjectError") {
    type.base<engine::Component>();
    MEMBERS(error);
}

DESCRIBE(ModelManager, "Framework.ModelManager") {
    MEMBERS(Speed, Destroy, DestroyAllModel);
    PROPERTIES(Instance);
    // A member function pointer carries no default arguments, so those for group and onLoad are
    // given here.
    type.method("CreateModel", &ModelManager::CreateModel, nullptr, nullptr);
}

}  // namespace Framework
