#include "worldmap/data/utility.h"

#include "base/describe.h"

using base::Vector3;

namespace Worldmap {

Vector3 Utility::GetCellPosition(int x, int y) {
    float row = x % 2 == 0 ? float(y) : float(y) + 0.5f;
    return {MapConstant::CellLength * float(x), MapConstant::MapHeight, MapConstant::CellWidth * row};
}

// Rounds to the nearest column or row. But below -0.5 steps the result is one too high, because Whole cuts off towards
// zero.
static int CountOf(float distance, float step) {
    return Whole(distance / step + 0.5f);
}
Point Utility::GetCellPoint(const Vector3& position) {
    int x = CountOf(position.x, MapConstant::CellLength);
    float start = x % 2 == 0 ? 0 : 0.5f * MapConstant::CellWidth;
    return {x, CountOf(position.z - start, MapConstant::CellWidth)};
}

Vector3 Utility::GetWorldmapIntersection(const base::Ray& ray) {
    if (base::Approximately(ray.direction.y, 0)) return {};
    Vector3 ground = ray.At(-ray.origin.y / ray.direction.y);
    return {ground.x, MapConstant::MapHeight, ground.z};
}

int Utility::GetAdjoinPointIndex(int pointIndex, int adjoinIndex) {
    HPoint neighbour = HPoint(Point(pointIndex)) + MapConstant::Adjoins.at(size_t(adjoinIndex));
    return neighbour.ToPoint().index();
}

int Utility::GetAdjoinIndex(int oriPointIndex, int adjPointIndex) {
    for (int i = 0; i < MapConstant::EDGE_COUNT; ++i)
        if (GetAdjoinPointIndex(oriPointIndex, i) == adjPointIndex) return i;
    return -1;
}

int Utility::GetFixedHPointIndex(int curPointIndex, int oriPointIndex) {
    auto& points = MapConstant::FixedHPoint;
    auto found = std::find(points.begin(), points.end(), HPoint(Point(curPointIndex)) - HPoint(Point(oriPointIndex)));
    return found == points.end() ? -1 : int(found - points.begin());
}

DESCRIBE(Utility, "Worldmap.Utility") {
    type.constant("CELL_WIDTH", MapConstant::CellWidth).constant("CELL_LENGTH", MapConstant::CellLength);
    type.constant("CELL_DIAGONAL_LENGTH", MapConstant::CellDiagonalLength);
    type.constant("WORLDMAP_HEIGHT", MapConstant::MapHeight);
    type.constant("EDGE_COUNT", MapConstant::EDGE_COUNT).constant("RENDER_LAYER", MapConstant::RENDER_LAYER);
    type.staticProperty(
        "FixedHPoint", []() -> auto& { return MapConstant::FixedHPoint; });
    type.staticProperty(
        "Adjoins", []() -> auto& { return MapConstant::Adjoins; });
    type.function("GetCellPosition", [](int x, int y) { return Utility::GetCellPosition(x, y); });
    type.function("GetCellPosition", [](const Point& point) { return Utility::GetCellPosition(point); });
    type.function("GetCellPositionByPointIndex", [](const Point& point) { return Utility::GetCellPosition(point); });
    MEMBERS(GetCellPoint, GetCellPointIndex, GetWorldmapIntersection, GetAdjoinPointIndex, GetAdjoinIndex,
            GetFixedHPointIndex);
}

}  // namespace Worldmap

DESCRIBE(TestLuaExport, "TestLuaExport") {
    MEMBERS(GetData);
}
