#pragma once

#include "base/geometry.h"

namespace engine {

// A component that lets pointers through to what stands on its object and below it, or not.
class RaycastFilter {
public:
    virtual ~RaycastFilter() = default;
    virtual bool LetsThrough(const base::Ray& ray) const = 0;
};

}  // namespace engine
