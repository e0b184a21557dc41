// The scene: everything that stands in the world, and how to find it.
#pragma once

#include "engine/scene_object.h"

namespace engine::Scene {

// Active objects only, in the order of the tree. A name may be a path from the root ("UI/Main").
SceneObject* Find(std::string_view nameOrPath);
SceneObject* FindByTag(std::string_view tag);
std::vector<SceneObject*> FindAllByTag(std::string_view tag);
std::vector<Transform*> Roots();

template <class T>
std::vector<T*> FindAll() {
    std::vector<T*> all;
    for (Transform* root : Roots())
        if (root->GetObject().IsActive())
            for (T* found : root->GetObject().GetAllBelow<T>(false)) all.push_back(found);
    return all;
}
template <class T>
T* FindFirst() {
    for (Transform* root : Roots())
        if (root->GetObject().IsActive())
            if (T* found = root->GetObject().GetBelow<T>(false)) return found;
    return nullptr;
}

// Destroys what isn't kept across scenes, then makes the objects of the scene file.
void Load(const std::string& sceneFile);
void Clear();
extern base::Event<> OnLoaded;

}  // namespace engine::Scene
