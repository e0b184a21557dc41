// Rings of cells around a cell.
#pragma once

#include "worldmap/data/hex.h"

class HexGraph {
public:
    using IsObject = void;

    // The offsets from a cell to the cells of a ring around it. They aren't normalized: their z may differ from 0.
    // Ring 1 is the cell itself, ring 2 its neighbours, and so on. Throws if the ring is larger than any map.
    static std::vector<HPoint> MakeOffsetPoints(int ring);
    std::vector<HPoint>& GetOffsetPoints(int range);  // cached and shared: callers only read it
    // The cells of the ring around a cell, each packed into an int (Point::Pack). Cells outside of the map or in its
    // first column or row are left out.
    std::vector<int> GetOffsetPointIndex(int range, int pointIndex);

private:
    std::map<int, std::vector<HPoint>> rangeToPointsMap_;
};

struct Grid {
    int MapSize = 0;
};
