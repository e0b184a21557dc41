/*
 * Computes the cells that lie a given number of steps from a cell. MakeOffsetPoints works out a
 * ring, GetOffsetPoints keeps it for later calls, and GetOffsetPointIndex adds its offsets to a
 * cell and filters the result by the map's size.
 */
#include "worldmap/data/hex_graph.h"

#include "base/describe.h"
#include "worldmap/data/map_data_manager.h"

std::vector<HPoint> HexGraph::MakeOffsetPoints(int ring) {
    static constexpr std::array<HPoint, 3> AXES = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    constexpr int LARGEST = 1 << 15;  // no map is wider
    if (ring > LARGEST) throw std::invalid_argument("there is no ring " + std::to_string(ring) + " on any map");
    if (ring == 1) return {HPoint()};
    const int distance = std::max(ring, 1) - 1;
    std::vector<HPoint> points;
    // Each of the six passes covers one side, starting from a corner on an axis. It ends before
    // step reaches distance, since (2,2,0) is the same cell as (0,0,-2), the corner where another
    // side starts. Ring 3 thus has 6 * 2 cells.
    for (int way : {-1, 1})
        for (size_t axis = 0; axis < AXES.size(); ++axis)
            for (int step = 0; step < distance; ++step)
                points.push_back((AXES[axis] * distance + AXES[(axis + 1) % AXES.size()] * step) * way);
    return points;
}

std::vector<HPoint>& HexGraph::GetOffsetPoints(int range) {
    range = std::max(range, 0);  // negative rings are as empty as ring 0
    auto found = rangeToPointsMap_.find(range);
    if (found == rangeToPointsMap_.end()) found = rangeToPointsMap_.emplace(range, MakeOffsetPoints(range)).first;
    return found->second;
}

// Around [1,1], ring 2 yields [2,2], [2,1] and [1,2] if the map is at least three cells wide and
// high. The other three neighbours lie in column 0 or row 0.
std::vector<int> HexGraph::GetOffsetPointIndex(int range, int pointIndex) {
    const Point size = MapDataController::MapSize();
    std::vector<int> indices;
    for (const HPoint& offset : GetOffsetPoints(range)) {
        Point point = (HPoint(Point(pointIndex)) + offset).ToPoint();
        if (point.x >= 1 && point.y >= 1 && point.InField(size.x, size.y)) indices.push_back(point.index());
    }
    return indices;
}

DESCRIBE(HexGraph, "HexGraph") {
    type.constructor<>();
    MEMBERS(GetOffsetPoints, GetOffsetPointIndex);
}

DESCRIBE(Grid, "Grid") {
    type.constructor<int>();
    type.property("MapSize", [](const Grid& grid) { return grid.MapSize; });
}
