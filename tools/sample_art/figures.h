// People of the sample data.
#pragma once

#include "model.h"

namespace art {

// A soldier with spear and shield, or a hero with sword and cape; with the movements idle, run, attack, hit and die.
Model Figure(const Color& cloth, const Color& trim, bool isHero = false);

}  // namespace art
