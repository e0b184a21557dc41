// All trees of scene objects, in the scene and outside it. Internal to the engine.
#pragma once

#include "engine/engine.h"
#include "engine/scene_template.h"

namespace engine {

struct World {
    std::vector<Transform*> roots;
    std::vector<Transform*> templates;  // outside the scene (SceneObject::CreateTemplate)
    std::unordered_map<std::string, std::vector<SceneObject*>> tagged;  // active objects by their tag
    base::Event<> onLoaded;
    // Clones that are entering the scene, and their originals. Clone throws if a callback tries to clone one of them,
    // because that would never end.
    std::vector<const Transform*> copied;
    int lastId = 0;
    uint64_t treeVersion = 0;  // grows whenever an object gets another parent or another place among its siblings
    bool isClosing = false;    // the engine ends: new roots stay inactive

    void Close();

    static World& Get() { return Current().Service<World>(); }
};

}  // namespace engine
