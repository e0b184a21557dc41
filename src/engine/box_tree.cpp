/*
 * Arranges boxes in a binary tree and finds those along a ray. The constructor lets Divide split
 * the indices in order_ at the median until a few are left, each leaf covering a contiguous range.
 * Cast then descends with its own stack, nearer child first, and skips what lies beyond the limit
 * that `visit` keeps returning.
 */
#include "engine/box_tree.h"

#include <numeric>

namespace engine {

using namespace base;

constexpr int MOST_IN_LEAF = 4;

BoxTree::BoxTree(std::span<const Bounds> boxes) : order_(boxes.size()) {
    if (boxes.empty()) return;
    std::iota(order_.begin(), order_.end(), 0);
    // Enough for all nodes: only more than 4 boxes are split, so each half has at least 2, and n
    // boxes need at most n nodes.
    nodes_.reserve(boxes.size());
    nodes_.emplace_back();
    Divide(0, boxes, 0, int(boxes.size()));
}

void BoxTree::Divide(int node, std::span<const Bounds> boxes, int first, int count) {
    auto begin = order_.begin() + first;
    Bounds all = boxes[*begin], centers{all.center, {}};
    for (auto at = begin; at != begin + count; ++at) {
        all.Encapsulate(boxes[*at]);
        centers.Encapsulate(boxes[*at].center);
    }
    // Boxes are slightly enlarged, so that rounding errors don't lose a ray that runs along an edge.
    all.extents += (glm::abs(all.center) + all.extents) * 1e-5f;
    nodes_[node] = {all, first, count};
    if (count <= MOST_IN_LEAF) return;

    const Vector3& size = centers.extents;
    const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    const int half = count / 2;
    // Splits by count, not by position, so it ends even when all centers coincide: 10 boxes become
    // 5 and 5, then 2 and 3.
    std::nth_element(begin, begin + half, begin + count,
                     [&](int a, int b) { return boxes[a].center[axis] < boxes[b].center[axis]; });
    const int children = int(nodes_.size());
    nodes_[node].first = children;
    nodes_[node].count = 0;
    // Both children get adjacent places before either is divided, since Cast expects the second at
    // first + 1.
    nodes_.resize(nodes_.size() + 2);
    Divide(children, boxes, first, half);
    Divide(children + 1, boxes, first + half, count - half);
}

void BoxTree::Cast(const Ray& ray, float limit, Visit visit) const {
    struct Waiting {
        int node;
        float distance;
    };
    std::array<Waiting, 64> waiting;  // enough: each level halves the number of boxes, which is an int
    size_t count = 0;
    auto add = [&](int node) {
        if (auto distance = nodes_[node].box.Intersect(ray)) waiting[count++] = {node, *distance};
    };
    if (!nodes_.empty()) add(0);
    while (count > 0) {
        const auto [at, distance] = waiting[--count];
        if (distance > limit) continue;
        const Node& node = nodes_[at];
        for (int i = 0; i < node.count; ++i) limit = visit(order_[node.first + i], limit);
        if (node.count > 0) continue;
        const size_t before = count;
        add(node.first);
        add(node.first + 1);
        // The last one added is visited first, so the nearer goes on top.
        if (count == before + 2 && waiting[before].distance < waiting[before + 1].distance)
            std::swap(waiting[before], waiting[before + 1]);
    }
}

}  // namespace engine
