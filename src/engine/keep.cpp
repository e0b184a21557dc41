/*
 * Holds shared pointers in a list of the current engine until its EndOfFrame step drops them.
 */
#include "engine/keep.h"

#include "engine/engine.h"

namespace engine {

namespace {

struct Kept {
    explicit Kept(Engine& engine) {
        // The list is emptied before the objects are released, so a destructor that calls
        // KeepThisFrame adds to a fresh list.
        engine.AddStep(Engine::Stage::EndOfFrame, [this] { std::exchange(objects, {}); });
    }
    std::vector<std::shared_ptr<const void>> objects;
};

}  // namespace

void KeepThisFrame(std::shared_ptr<const void> object) {
    Current().Service<Kept>().objects.push_back(std::move(object));
}

}  // namespace engine
