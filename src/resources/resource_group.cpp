/*
 * Loads assets in groups and reports when a whole group is done. LoadAsync collects one handle for
 * each request, and ResourceGroupManager::Update averages their progress and runs the group's
 * callback once it is complete. The manager holds each group until Release or Clear, which give
 * all its handles back. At the end, casts for scripts turn a loaded asset into a certain class.
 */
#include "resources/resource_group.h"

#include "base/describe.h"
#include "base/value_list.h"
#include "engine/assets/text_asset.h"
#include "engine/audio/audio_clip.h"
#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"
#include "engine/scene_object.h"

namespace Framework {

using namespace base;

// Requesting a path twice stores two entries, and Unload gives back both.
ResourceRef ResourceGroup::LoadAsync(std::string_view path, ResourceCallback singleResourceLoadedCallback) {
    return resourceList_.emplace_back(
        ResourceManager::Instance().LoadAsync(path, std::move(singleResourceLoadedCallback)));
}

void ResourceGroup::Unload() {
    // The list is emptied before the handles are released, so a second Unload releases nothing
    // twice.
    for (auto& resource : std::exchange(resourceList_, {})) ResourceManager::Instance().Unload(resource);
    LoadedCallback = nullptr;
}

ResourceGroupRef ResourceGroupManager::Create(ResourceGroup::Callback loadedCallback) {
    return resourceGroups_.emplace_back(std::make_shared<ResourceGroup>(std::move(loadedCallback)));
}

void ResourceGroupManager::Release(const ResourceGroupRef& group) {
    if (!group) return;
    group->Unload();
    std::erase(resourceGroups_, group);
}

// An asset that was already loaded when the group requested it counts only after the request's own callback has run.
static float ProgressOf(const ResourceRef& member) {
    // Stands for an empty path, which has nothing to load and mustn't hold up the group.
    if (!member) return 1;
    return member->IsValid() && member->IsAwaited() ? 0 : member->Progress();
}

void ResourceGroupManager::Update() {
    // Callbacks may create or release groups, which would invalidate the loop over
    // resourceGroups_. They run after it, and these references keep their groups alive until then.
    std::vector<ResourceGroupRef> complete;
    for (auto& group : resourceGroups_) {
        auto& list = group->ResourceList();
        // Skipping finished groups makes the callback run only once. Skipping empty ones avoids a
        // division by zero and lets a new group wait for its first request.
        if (group->IsValid() || list.empty()) continue;
        const bool isComplete = std::all_of(list.begin(), list.end(), [](auto& each) { return ProgressOf(each) == 1; });
        float sum = 0;
        for (auto& resource : list) sum += ProgressOf(resource);
        // Members at 1, 0.5 and 0 give 0.5. The value is set before the callbacks run, so they
        // already find IsValid true.
        group->SetProgress(isComplete ? 1 : sum / float(list.size()));
        if (isComplete) complete.push_back(group);
    }
    for (auto& group : complete) {
        // An earlier callback may have released this group, which clears its callback.
        if (const auto callback = group->LoadedCallback) LogErrors([&] { callback(group); });
    }
}

void ResourceGroupManager::Clear() {
    // Emptied first, so the manager no longer lists a group whose handles are being released.
    for (auto& group : std::exchange(resourceGroups_, {})) group->Unload();
}

DESCRIBE(ResourceGroup, "Framework.ResourceGroup") {
    MEMBERS(Unload, SetProgress);
    PROPERTIES(Progress, IsValid, ResourceList);
    type.property("LoadedCallback", [](const ResourceGroup& group) { return group.LoadedCallback; });
    type.method("LoadAsync", &ResourceGroup::LoadAsync, nullptr);
}

DESCRIBE(ResourceGroupManager, "Framework.ResourceGroupManager") {
    MEMBERS(Release);
    PROPERTIES(Instance);
    type.method("Create", &ResourceGroupManager::Create, nullptr);
}

// Casts loaded assets to a certain class, for scripts.
struct ResourceUtility {};

template <class T>
T* As(const Object& asset) {
    // Gives nullptr for an asset of another class, so a script can test the result. The const_cast
    // is needed because scripts get an object they may change.
    return dynamic_cast<T*>(const_cast<Living*>(asset.living.Get()));
}

DESCRIBE(ResourceUtility, "Framework.ResourceUtility") {
    type.function("ConvertObjectToGameObject", &As<engine::SceneObject>);
    type.function("ConvertObjectToTexture2D", &As<engine::Texture2D>)
        .function("ConvertObjectToMesh", &As<engine::Mesh>);
    type.function("ConvertObjectToMaterial", &As<engine::Material>);
    type.function("ConvertObjectToAudioClip", &As<engine::AudioClip>);
    type.function("ConvertObjectToTextAsset", &As<engine::TextAsset>);
}

}  // namespace Framework
