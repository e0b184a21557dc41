// The scene: everything that stands in the world, and how to find it.
#pragma once

#include "base/json.h"
#include "engine/scene_object.h"

namespace engine::Scene {

// Finds the first active object of that name, in the order of the tree. With slashes, it is a path from the root:
// "UI/Main".
SceneObject* Find(std::string_view nameOrPath);
// These two are cheap: active objects are listed by tag, in the order in which they became active or got the tag.
SceneObject* FindByTag(const std::string& tag);
std::vector<SceneObject*> FindAllByTag(const std::string& tag);
const std::vector<Transform*>& Roots();

// Visits the active objects, depth first, until `visit` returns false. The tree must not change meanwhile.
void Walk(const std::function<bool(SceneObject&)>& visit);

template <class T>
std::vector<T*> FindAll() {
    std::vector<T*> all;
    Walk([&](SceneObject& object) {
        for (T* found : object.GetAll<T>()) all.push_back(found);
        return true;
    });
    return all;
}
template <class T>
T* FindFirst() {
    T* found = nullptr;
    Walk([&](SceneObject& object) { return !(found = object.Get<T>()); });
    return found;
}

// Replaces all objects that aren't kept across scenes with those of the scene file, {"objects": [templates...]}. The
// path is relative to the data folder. If loading fails, the old scene stays as it was.
void Load(const std::string& sceneFile);
void Load(const base::Json& scene, const std::string& name);
base::Event<>& OnLoaded();

}  // namespace engine::Scene
