#pragma once

#include "base/geometry.h"

namespace engine {

// A component that decides whether pointers can hit what is on its object and below it in the tree.
class RaycastFilter {
public:
    virtual ~RaycastFilter() = default;
    virtual bool AllowsHit(const base::Ray& ray) const = 0;
};

}  // namespace engine
