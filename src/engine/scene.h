// The scene: everything that stands in the world, and how to find it.
#pragma once

#include "base/json.h"
#include "engine/scene_object.h"

namespace engine::Scene {

// Active objects only. A name may be a path from the root ("UI/Main"), and finds the first in the order of the tree.
SceneObject* Find(std::string_view nameOrPath);
// These two cost nothing: objects with a tag are kept by it, in the order in which they became active.
SceneObject* FindByTag(const std::string& tag);
std::vector<SceneObject*> FindAllByTag(const std::string& tag);
const std::vector<Transform*>& Roots();

// Visits the active objects, depth first, until `visit` says false. The tree must not change meanwhile.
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

// Destroys what isn't kept across scenes, then makes the objects of the scene file: {"objects": [templates...]}. The
// file is found in the data folder. When anything in it is wrong, the old scene stays as it was.
void Load(const std::string& sceneFile);
void Load(const base::Json& scene, const std::string& name);
base::Event<>& OnLoaded();

}  // namespace engine::Scene
