/*
 * Draws random numbers from the current engine, for CreateRandom here and for the shuffling
 * templates.
 */
#include "utils/array_tools.h"

#include "engine/engine.h"

namespace ArrayTools {

base::Random& TheRandom() {
    return engine::Current().GetRandom();
}

Array<int> CreateRandom(int count, int min, int max) {
    return Create(count, [=] { return TheRandom().Int(min, max); });
}

}  // namespace ArrayTools
