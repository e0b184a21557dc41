// What stands in the scene and beside it, for the engine itself.
#pragma once

#include "engine/engine.h"
#include "engine/scene_template.h"

namespace engine {

struct World {
    std::vector<Transform*> roots;
    std::vector<Transform*> templates;                                  // trees that only serve to be cloned
    std::unordered_map<std::string, std::vector<SceneObject*>> tagged;  // the active ones, by tag
    base::Event<> onLoaded;
    std::vector<const Transform*> copied;  // originals and their copies, while the copies enter the scene
    int lastId = 0;
    uint64_t treeVersion = 0;  // grows whenever something finds another place in a tree
    bool isClosing = false;    // what is still made comes to nothing

    void Close();

    static World& Get() { return Current().Service<World>(); }
};

}  // namespace engine
