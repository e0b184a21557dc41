// A bounding volume hierarchy: finds the few of many boxes that a ray may hit.
#pragma once

#include "base/callback.h"
#include "base/geometry.h"

namespace engine {

class BoxTree {
public:
    BoxTree() = default;
    explicit BoxTree(std::span<const base::Bounds> boxes);

    // Calls `visit` with the index of each box that the ray may hit within `limit`, roughly from near to far. `visit`
    // returns the limit for the boxes that are left.
    using Visit = base::FunctionRef<float(int box, float limit)>;
    void Cast(const base::Ray& ray, float limit, Visit visit) const;

private:
    struct Node {
        base::Bounds box;
        int first = 0;  // index of its first box in order_, or of the first of its two adjacent children in nodes_
        int count = 0;  // number of its boxes; 0 for a node with children
    };
    void Divide(int node, std::span<const base::Bounds> boxes, int first, int count);

    std::vector<Node> nodes_;
    std::vector<int> order_;
};

}  // namespace engine
