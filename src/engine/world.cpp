/*
 * Ends the world by destroying its trees, scene roots before templates.
 */
#include "engine/world.h"

namespace engine {

void World::Close() {
    isClosing = true;
    for (auto* trees : {&roots, &templates})
        while (!trees->empty()) trees->front()->GetObject().Destroy();
}

}  // namespace engine
