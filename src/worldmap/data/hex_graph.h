// Rings of cells around a cell.
#pragma once

#include "worldmap/data/hex.h"

class HexGraph {
public:
    using IsObject = void;

    // Ring 1 is the cell itself, ring 2 its neighbours, and so on. The offsets are not normalized.
    // Fails for one that no map has room for.
    static std::vector<HPoint> MakeOffsetPoints(int ring);
    std::vector<HPoint>& GetOffsetPoints(int range);  // kept: everybody gets the same list, only to read it
    // Packed, without those in the first column and row of the map or outside of it.
    std::vector<int> GetOffsetPointIndex(int range, int pointIndex);

private:
    std::map<int, std::vector<HPoint>> rangeToPointsMap_;
};

struct Grid {
    int MapSize = 0;
};
