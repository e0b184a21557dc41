// Rings of cells around a cell.
#pragma once

#include "worldmap/data/hex.h"

class HexGraph {
public:
    using IsObject = void;

    // The offsets from a cell to those of a ring around it, not normalized. Ring 1 is the cell itself, ring 2 its
    // neighbours, and so on. Throws if the ring is larger than any map.
    static std::vector<HPoint> MakeOffsetPoints(int ring);
    std::vector<HPoint>& GetOffsetPoints(int range);  // cached and shared: callers only read it
    // The packed cells of the ring around a cell, without those that lie in the map's first column or row, or outside
    // of the map.
    std::vector<int> GetOffsetPointIndex(int range, int pointIndex);

private:
    std::map<int, std::vector<HPoint>> rangeToPointsMap_;
};

struct Grid {
    int MapSize = 0;
};
