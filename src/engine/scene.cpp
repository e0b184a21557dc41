/*
 * Searches the scene and replaces its contents, working on lists that World holds. Name searches
 * walk the tree from the roots, while tag searches read a ready list. Load builds the new objects
 * outside the scene, destroys the old roots that aren't kept, lets the new ones enter and finally
 * raises OnLoaded.
 */
#include "engine/scene.h"

#include "engine/files.h"
#include "engine/scene_template.h"
#include "engine/world.h"

namespace engine::Scene {

const std::vector<Transform*>& Roots() {
    return World::Get().roots;
}

void Walk(const std::function<bool(SceneObject&)>& visit) {
    for (Transform* root : std::vector(Roots()))
        if (root->IsAlive() && !root->GetObject().Walk(false, visit)) return;
}

SceneObject* Find(std::string_view nameOrPath) {
    if (nameOrPath.starts_with('/')) nameOrPath.remove_prefix(1);
    const size_t slash = nameOrPath.rfind('/');
    const std::string_view name = nameOrPath.substr(slash + 1);  // the whole text if it has no slash
    SceneObject* found = nullptr;
    Walk([&](SceneObject& object) {
        // The name is compared first, so a path is built only for objects whose name fits. For
        // "UI/Main", slash is 2 and name is "Main".
        if (object.Name() == name && (slash == nameOrPath.npos || object.GetTransform().Path() == nameOrPath))
            found = &object;
        return !found;
    });
    return found;
}

std::vector<SceneObject*> FindAllByTag(const std::string& tag) {
    auto found = World::Get().tagged.find(tag);
    return found == World::Get().tagged.end() ? std::vector<SceneObject*>() : found->second;
}

SceneObject* FindByTag(const std::string& tag) {
    auto found = World::Get().tagged.find(tag);
    return found == World::Get().tagged.end() || found->second.empty() ? nullptr : found->second.front();
}

void Load(const std::string& sceneFile) {
    const std::string path = Current().GetHost().DataFolder() + "/" + sceneFile;
    Load(base::ParseJson(Files::Read(path), sceneFile), sceneFile);
}

void Load(const base::Json& scene, const std::string& name) {
    // This throws on bad data, so it must come before the first Destroy.
    std::vector<Ref<SceneObject>> objects = BuildScene(scene, name);
    for (Transform* root : std::vector(Roots()))
        if (root->IsAlive() && !root->GetObject().IsKept()) root->GetObject().Destroy();
    // A callback of an object that entered earlier may have destroyed this one, in which case its
    // Ref reads as missing.
    for (auto& object : objects)
        if (object) object->EnterScene();
    OnLoaded()();
}

base::Event<>& OnLoaded() {
    return World::Get().onLoaded;
}

}  // namespace engine::Scene
