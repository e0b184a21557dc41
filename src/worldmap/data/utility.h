// Where the cells of the world map lie and who their neighbours are, as scripts ask for it.
#pragma once

#include "base/geometry.h"
#include "worldmap/data/hex.h"

namespace Worldmap {

struct Utility {
    static base::Vector3 GetCellPosition(int x, int y);  // the centre, on the ground
    static base::Vector3 GetCellPosition(const Point& point) { return GetCellPosition(point.x, point.y); }
    static Point GetCellPoint(const base::Vector3& position);
    static int GetCellPointIndex(const base::Vector3& position) { return GetCellPoint(position).index(); }
    // Where the line of the ray meets the ground, ahead or behind; the origin when it never does.
    static base::Vector3 GetWorldmapIntersection(const base::Ray& ray);

    // Directions count from 0 to 5 as in MapConstant::Adjoins; -1 is none.
    static int GetAdjoinPointIndex(int pointIndex, int adjoinIndex);
    static int GetAdjoinIndex(int oriPointIndex, int adjPointIndex);
    // The place in MapConstant::FixedHPoint of one cell seen from another; -1 when it lies more than three steps away.
    static int GetFixedHPointIndex(int curPointIndex, int oriPointIndex);
};

}  // namespace Worldmap

// Lets scripts test how lists of cells reach them.
struct TestLuaExport {
    static std::vector<Point> GetData() { return {{1, 2}}; }
};
