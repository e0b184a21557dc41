// A spatial index for frustum culling of what stands on the ground: things that are far away cost nothing.
#pragma once

#include "base/callback.h"
#include "base/geometry.h"

namespace Worldmap {

class GroundIndex {
public:
    // Base class of everything that the index can hold.
    class Item {
        friend class GroundIndex;
        base::Bounds box_;
        uint64_t square_ = NOWHERE;
        size_t place_ = 0;    // index in the square's list
        uint64_t order_ = 0;  // ascending in the order of insertion
        uint64_t seenIn_ = 0;
    };

    bool Put(Item& item, const base::Bounds& box);  // adds or moves the item; returns whether it is new
    void Remove(Item& item);
    // For an item that is already shown when it is added: the next call of Look reports it as `stayed` or `left`, not
    // as `came`.
    void CountAsSeen(Item& item);

    // What came into view, stayed there and left it since the last look, each in the order of insertion.
    struct Changes {
        std::vector<Item*> came, stayed, left;
    };
    // An item is in view if the planes don't cut off its box and `isSeen` returns true. The index must not change
    // during the call. The result is valid until the next look, or until an item is removed.
    const Changes& Look(std::span<const base::Plane> planes, base::FunctionRef<bool(Item&)> isSeen);

private:
    // A loose quadtree: each square has four squares on the level below. An item belongs to the square that contains
    // its centre, on the lowest level where a square's side is at least as long as the item's width and the height of
    // its top. The item may therefore stick out of its square by up to half of the square's size.
    struct Square {
        int level, column, row;
        uint64_t Key() const;
    };
    struct Content {
        std::vector<Item*> items;
        int count = 0;  // items in this square and in the smaller ones within it
    };
    static constexpr uint64_t NOWHERE = ~uint64_t(0);

    static bool IsEarlier(const Item* a, const Item* b);
    static Square SquareFor(const base::Bounds& box);
    void TakeOut(Item& item);  // removes the item from its square
    void Count(Square square, int change);
    void Visit(const Square& square, std::span<const base::Plane> planes, base::FunctionRef<void(Item&)> visit) const;

    std::unordered_map<uint64_t, Content> squares_;  // by Key; a square stays here once it has held an item
    std::vector<Square> roots_;
    uint64_t lastOrder_ = 0;

    std::vector<Item*> seen_;  // items in view, in the order of insertion
    uint64_t look_ = 1;
    Changes changes_;
};

}  // namespace Worldmap
