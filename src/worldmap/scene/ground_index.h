// Finds the few of many things on the ground that a camera sees: what is far away costs nothing.
#pragma once

#include "base/callback.h"
#include "base/geometry.h"

namespace Worldmap {

class GroundIndex {
public:
    // What can be found derives from it.
    class Item {
        friend class GroundIndex;
        base::Bounds box_;
        uint64_t square_ = NOWHERE;
        size_t place_ = 0;    // in the square's list
        uint64_t order_ = 0;  // in which they were put in
        uint64_t seenIn_ = 0;
    };

    bool Put(Item& item, const base::Bounds& box);  // says whether it is new
    void Remove(Item& item);
    // What somebody shows before anybody has looked: it will be told of as one that stays or leaves.
    void CountAsSeen(Item& item);

    // What came into view, stayed there and left it since the last look, each in the order in which they were put in.
    struct Changes {
        std::vector<Item*> came, stayed, left;
    };
    // An item is in view when the planes leave its box there and `isSeen` agrees. The index must not change before the
    // end of the call; the changes hold until something is removed.
    const Changes& Look(std::span<const base::Plane> planes, base::FunctionRef<bool(Item&)> isSeen);

private:
    // A square of a level has four on the level below. An item stands in the square that its centre lies in, on the
    // lowest level whose squares are as large as it is, and as it is high: it may reach beyond its square by half of
    // one.
    struct Square {
        int level, column, row;
        uint64_t Key() const;
    };
    struct Content {
        std::vector<Item*> items;
        int count = 0;  // of items in it and below
    };
    static constexpr uint64_t NOWHERE = ~uint64_t(0);

    static bool IsEarlier(const Item* a, const Item* b);
    static Square SquareFor(const base::Bounds& box);
    void TakeOut(Item& item);  // of its square
    void Count(Square square, int change);
    void Visit(const Square& square, std::span<const base::Plane> planes, base::FunctionRef<void(Item&)> visit) const;

    std::unordered_map<uint64_t, Content> squares_;  // those that ever held something
    std::vector<Square> roots_;
    uint64_t lastOrder_ = 0;

    std::vector<Item*> seen_;  // in the last look, in their order
    uint64_t look_ = 1;
    Changes changes_;
};

}  // namespace Worldmap
