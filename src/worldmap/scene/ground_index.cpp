#include "worldmap/scene/ground_index.h"

namespace Worldmap {

static constexpr float SMALLEST_SQUARE = 4;
static constexpr int TOP_LEVEL = 10;
static constexpr float FARTHEST = 1e6;  // the one square of the last level is for what lies beyond, or is too large

static float SizeOf(int level) {
    return SMALLEST_SQUARE * float(1 << level);
}

uint64_t GroundIndex::Square::Key() const {
    constexpr uint64_t MASK = (1 << 28) - 1;
    return uint64_t(level) << 56 | (uint64_t(column) & MASK) << 28 | (uint64_t(row) & MASK);
}

GroundIndex::Square GroundIndex::SquareFor(const base::Bounds& box) {
    const float side = 2 * std::max(box.extents.x, box.extents.z);
    const bool isNear = std::abs(box.center.x) < FARTHEST && std::abs(box.center.z) < FARTHEST;
    int level = 0;
    while (level <= TOP_LEVEL && !(side <= SizeOf(level) && isNear)) ++level;
    if (level > TOP_LEVEL) return {level, 0, 0};
    return {level, int(std::floor(box.center.x / SizeOf(level))), int(std::floor(box.center.z / SizeOf(level)))};
}

void GroundIndex::Put(Item& item, const base::Bounds& box) {
    Remove(item);
    const Square square = SquareFor(box);
    item.box_ = box;
    item.square_ = square.Key();
    Count(square, 1);
    auto& items = squares_[item.square_].items;
    item.place_ = items.size();
    items.push_back(&item);
    lowest_ = std::min(lowest_, box.Min().y);
    highest_ = std::max(highest_, box.Max().y);
}

void GroundIndex::Remove(Item& item) {
    if (item.square_ == NOWHERE) return;
    auto& items = squares_[item.square_].items;
    items[item.place_] = items.back();
    items[item.place_]->place_ = item.place_;
    items.pop_back();
    Count(SquareFor(item.box_), -1);
    item.square_ = NOWHERE;
}

void GroundIndex::Count(Square square, int change) {
    for (;; ++square.level, square.column >>= 1, square.row >>= 1) {
        auto [found, isNew] = squares_.try_emplace(square.Key());
        found->second.count += change;
        if (square.level < TOP_LEVEL) continue;
        if (isNew) roots_.push_back(square);
        return;
    }
}

void GroundIndex::Visit(std::span<const base::Plane> planes, base::FunctionRef<void(Item&)> visit) const {
    for (const Square& root : roots_) Visit(root, planes, visit);
}

void GroundIndex::Visit(const Square& square, std::span<const base::Plane> planes,
                        base::FunctionRef<void(Item&)> visit) const {
    auto found = squares_.find(square.Key());
    if (found == squares_.end() || found->second.count == 0) return;
    if (square.level <= TOP_LEVEL) {
        const float size = SizeOf(square.level);
        const base::Bounds box = {
            {(float(square.column) + 0.5f) * size, (lowest_ + highest_) / 2, (float(square.row) + 0.5f) * size},
            {size, (highest_ - lowest_) / 2, size}};
        if (!base::TestPlanes(planes, box)) return;
    }
    for (Item* item : found->second.items)
        if (base::TestPlanes(planes, item->box_)) visit(*item);
    if (square.level == 0 || square.level > TOP_LEVEL) return;
    for (int part = 0; part < 4; ++part)
        Visit({square.level - 1, square.column * 2 + part % 2, square.row * 2 + part / 2}, planes, visit);
}

}  // namespace Worldmap
