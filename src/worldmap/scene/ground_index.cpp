/*
 * Sorts items by place and size into squares on several levels, and finds those in view by going
 * down from the largest squares, skipping empty ones and ones outside the planes. Put and Remove
 * keep the counts on the way up from each item's square correct, because the search relies on
 * them. Each look has a number that is stamped on the items it sees, so comparing stamps tells
 * what came, stayed or left.
 */
#include "worldmap/scene/ground_index.h"

namespace Worldmap {

static constexpr float SMALLEST_SQUARE = 4;
static constexpr int TOP_LEVEL = 10;
static constexpr float FARTHEST = 1e6;  // items farther away, and too large ones, share a single square above TOP_LEVEL

static float SizeOf(int level) {
    return SMALLEST_SQUARE * float(1 << level);
}

uint64_t GroundIndex::Square::Key() const {
    constexpr uint64_t MASK = (1 << 28) - 1;
    // Negative columns and rows keep their low 28 bits. Within FARTHEST they stay below 250001 in
    // size, so no two squares of a level share a key.
    return uint64_t(level) << 56 | (uint64_t(column) & MASK) << 28 | (uint64_t(row) & MASK);
}

GroundIndex::Square GroundIndex::SquareFor(const base::Bounds& box) {
    const float side = std::max(2 * std::max(box.extents.x, box.extents.z), std::abs(box.center.y) + box.extents.y);
    const bool isNear = std::abs(box.center.x) < FARTHEST && std::abs(box.center.z) < FARTHEST;
    // With extents 3, 2, 1 and a centre at x = -5, y = 1, the side is 6, so level 1 (size 8) and
    // column -1. A NaN centre isn't near and ends above TOP_LEVEL, before the casts to int.
    int level = 0;
    while (level <= TOP_LEVEL && !(side <= SizeOf(level) && isNear)) ++level;
    if (level > TOP_LEVEL) return {level, 0, 0};
    return {level, int(std::floor(box.center.x / SizeOf(level))), int(std::floor(box.center.z / SizeOf(level)))};
}

bool GroundIndex::IsEarlier(const Item* a, const Item* b) {
    return a->order_ < b->order_;
}

bool GroundIndex::Put(Item& item, const base::Bounds& box) {
    const Square square = SquareFor(box);
    const bool isNew = item.square_ == NOWHERE;
    if (isNew) item.order_ = ++lastOrder_;
    if (item.square_ != square.Key()) {
        // This must precede the change of box_, from which TakeOut works out the old square. A
        // move keeps order_.
        TakeOut(item);
        item.square_ = square.Key();
        Count(square, 1);
        auto& items = squares_[item.square_].items;
        item.place_ = items.size();
        items.push_back(&item);
    }
    item.box_ = box;
    return isNew;
}

void GroundIndex::Remove(Item& item) {
    if (item.square_ == NOWHERE) return;
    TakeOut(item);
    // Only items stamped with the current look are in seen_, which is sorted by order_. Zero never
    // equals a look's number, so an item added again counts as new.
    if (item.seenIn_ == look_) seen_.erase(std::lower_bound(seen_.begin(), seen_.end(), &item, IsEarlier));
    item.seenIn_ = 0;
}

void GroundIndex::TakeOut(Item& item) {
    if (item.square_ == NOWHERE) return;
    auto& items = squares_[item.square_].items;
    // The last item fills the gap, so its place_ must follow; the order within a square doesn't
    // matter.
    items[item.place_] = items.back();
    items[item.place_]->place_ = item.place_;
    items.pop_back();
    Count(SquareFor(item.box_), -1);
    item.square_ = NOWHERE;
}

void GroundIndex::CountAsSeen(Item& item) {
    if (std::exchange(item.seenIn_, look_) == look_) return;
    seen_.insert(std::upper_bound(seen_.begin(), seen_.end(), &item, IsEarlier), &item);
}

void GroundIndex::Count(Square square, int change) {
    // Shifting rounds down for negative numbers too (-3 becomes -2), as SquareFor does. Squares
    // are never erased, so each root is listed once.
    for (;; ++square.level, square.column >>= 1, square.row >>= 1) {
        auto [found, isNew] = squares_.try_emplace(square.Key());
        found->second.count += change;
        if (square.level < TOP_LEVEL) continue;
        if (isNew) roots_.push_back(square);
        return;
    }
}

const GroundIndex::Changes& GroundIndex::Look(std::span<const base::Plane> planes,
                                              base::FunctionRef<bool(Item&)> isSeen) {
    auto &came = changes_.came, &stayed = changes_.stayed, &left = changes_.left;
    for (auto* items : {&came, &stayed, &left}) items->clear();
    const uint64_t before = look_++;
    auto visit = [&](Item& item) {
        if (!isSeen(item)) return;
        // Squares are visited in no useful order, hence the sorting of `came` below; seen_ is
        // sorted already.
        if (std::exchange(item.seenIn_, look_) != before) came.push_back(&item);
    };
    for (const Square& root : roots_) Visit(root, planes, visit);
    std::sort(came.begin(), came.end(), IsEarlier);
    for (Item* item : seen_) (item->seenIn_ == look_ ? stayed : left).push_back(item);
    seen_.clear();
    std::merge(came.begin(), came.end(), stayed.begin(), stayed.end(), std::back_inserter(seen_), IsEarlier);
    return changes_;
}

void GroundIndex::Visit(const Square& square, std::span<const base::Plane> planes,
                        base::FunctionRef<void(Item&)> visit) const {
    auto found = squares_.find(square.Key());
    if (found == squares_.end() || found->second.count == 0) return;
    if (square.level <= TOP_LEVEL) {
        const float size = SizeOf(square.level);
        // The box is twice as wide as the square, to hold items that stick out: column 2 on level
        // 0 spans 8 to 12, its box 6 to 14.
        const base::Bounds box = {{(float(square.column) + 0.5f) * size, 0, (float(square.row) + 0.5f) * size},
                                  base::Vector3(size)};
        if (!base::TestPlanes(planes, box)) return;
    }
    for (Item* item : found->second.items)
        if (base::TestPlanes(planes, item->box_)) visit(*item);
    if (square.level == 0 || square.level > TOP_LEVEL) return;
    for (int part = 0; part < 4; ++part)
        Visit({square.level - 1, square.column * 2 + part % 2, square.row * 2 + part / 2}, planes, visit);
}

}  // namespace Worldmap
