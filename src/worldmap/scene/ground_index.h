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
        size_t place_ = 0;  // in the square's list
    };

    void Put(Item& item, const base::Bounds& box);  // also when it is there already
    void Remove(Item& item);
    // Everything whose box the planes leave in view. The index must not change meanwhile.
    void Visit(std::span<const base::Plane> planes, base::FunctionRef<void(Item&)> visit) const;

private:
    // A square of a level has four on the level below. An item stands in the square that its centre lies in, on the
    // lowest level whose squares are as large as it is: it may reach beyond its square by half of one.
    struct Square {
        int level, column, row;
        uint64_t Key() const;
    };
    struct Content {
        std::vector<Item*> items;
        int count = 0;  // of items in it and below
    };
    static constexpr uint64_t NOWHERE = ~uint64_t(0);

    static Square SquareFor(const base::Bounds& box);
    void Count(Square square, int change);
    void Visit(const Square& square, std::span<const base::Plane> planes, base::FunctionRef<void(Item&)> visit) const;

    std::unordered_map<uint64_t, Content> squares_;  // those that ever held something
    std::vector<Square> roots_;
    float lowest_ = 0, highest_ = 0;  // of all items
};

}  // namespace Worldmap
