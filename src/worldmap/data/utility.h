// Positions and neighbours of the world map's cells.
#pragma once

#include "base/geometry.h"
#include "worldmap/data/hex.h"

namespace Worldmap {

struct Utility {
    static base::Vector3 GetCellPosition(int x, int y);  // the centre, on the ground
    static base::Vector3 GetCellPosition(const Point& point) { return GetCellPosition(point.x, point.y); }
    static Point GetCellPoint(const base::Vector3& position);
    static int GetCellPointIndex(const base::Vector3& position) { return GetCellPoint(position).index(); }
    // The point where the line of the ray meets the ground, even behind the ray's start; (0, 0, 0) if the ray is
    // parallel to the ground.
    static base::Vector3 GetWorldmapIntersection(const base::Ray& ray);

    // An adjoinIndex is a direction: the index of an offset in MapConstant::Adjoins. GetAdjoinIndex returns -1 if the
    // cells aren't neighbours.
    static int GetAdjoinPointIndex(int pointIndex, int adjoinIndex);
    static int GetAdjoinIndex(int oriPointIndex, int adjPointIndex);
    // The index in MapConstant::FixedHPoint of the offset from oriPointIndex to curPointIndex; -1 if the cells are more
    // than three steps apart.
    static int GetFixedHPointIndex(int curPointIndex, int oriPointIndex);
};

}  // namespace Worldmap

// Lets scripts test how a list of cells is passed to them.
struct TestLuaExport {
    static std::vector<Point> GetData() { return {{1, 2}}; }
};
