// Finds the few of many boxes that a ray meets.
#pragma once

#include "base/callback.h"
#include "base/geometry.h"

namespace engine {

class BoxTree {
public:
    BoxTree() = default;
    explicit BoxTree(std::span<const base::Bounds> boxes);

    // Visits the numbers of the boxes within the limit, the nearer ones first as far as the tree knows. `visit` says
    // how near the next ones have to be.
    using Visit = base::FunctionRef<float(int box, float limit)>;
    void Cast(const base::Ray& ray, float limit, Visit visit) const;

private:
    struct Node {
        base::Bounds box;
        int first = 0;  // of its boxes in order_, or the first of its two children, which stand together
        int count = 0;  // 0 for a node with children
    };
    void Divide(int node, std::span<const base::Bounds> boxes, int first, int count);

    std::vector<Node> nodes_;
    std::vector<int> order_;
};

}  // namespace engine
