#include "worldmap/editor/map_gizmos.h"

#include "engine/transform.h"
#include "worldmap/data/map_location.h"
#include "worldmap/editor/map_tools.h"

using base::Color, base::Vector2, base::Vector3;
using engine::Gizmos;

static constexpr float CELL_RADIUS = 0.8f;

static HPoint MoveToCell(engine::Transform& transform) {
    const HPoint cell(transform.Position());
    transform.SetPosition(cell.ToVector());
    return cell;
}

void HexPointFillRange::OnEdit() {
    hexPoint = MoveToCell(GetTransform());
}

void HexPointFillRange::OnDrawGizmos() {
    drawCount = 0;
    for (const HPoint& offset : graph_.GetOffsetPoints(range)) {
        MapRenderer::color() = offset.ringDistance() == markRing ? markColor : color;
        MapRenderer::Gizmos::DrawCell((hexPoint + offset).ToVector(), CELL_RADIUS);
        ++drawCount;
    }
}

void HexRingIndex::OnEdit() {
    hexPoint = MoveToCell(GetTransform());
    ringIndex = hexPoint.ringDistance();
}

void HexRingIndex::OnDrawGizmos() {
    MapRenderer::color() = color;
    MapRenderer::Gizmos::DrawCell(hexPoint.ToVector(), CELL_RADIUS);
}

static Vector2 PositionOf(const base::Ref<engine::Transform>& transform) {
    return transform ? Vector2(transform->Position()) : Vector2(0);
}
Vector2 MapLocationUtilPanel::V0() const {
    return PositionOf(T0);
}
Vector2 MapLocationUtilPanel::V1() const {
    return PositionOf(T1);
}

void MapLocationUtilPanel::OnDrawGizmos() {
    static constexpr Color GREEN(0, 1, 0), RED(1, 0, 0), CYAN(0, 1, 1);
    const MapLocationUtil location(V0(), V1(), Angle, MapRect);
    const Vector2 min = MapRect.Position(), max = min + MapRect.Size();
    std::vector<Vector3> onMap, onScreen;
    for (const Vector2& corner : {min, Vector2(min.x, max.y), max, Vector2(max.x, min.y)}) {
        onMap.emplace_back(corner, 0);
        onScreen.emplace_back(location.GetScreenPosition(corner), 0);
        Gizmos::WireSphere(onScreen.back(), 0.2f, GREEN);
    }
    Gizmos::Outline({}, onScreen, GREEN);
    Gizmos::WireSphere({V0(), 0}, 0.2f, RED);
    Gizmos::Outline({}, onMap, CYAN);

    for (auto& point : ScreenPosition) {
        if (!point) continue;
        Gizmos::WireSphere(point->Position(), 0.1f, GREEN);
        Gizmos::WireSphere({location.GetMapPoint(PositionOf(point)), 0}, 0.1f, CYAN);
    }
    for (auto& point : MapPoint) {
        if (!point) continue;
        Gizmos::WireSphere(point->Position(), 0.2f, CYAN);
        Gizmos::WireSphere({location.GetScreenPosition(PositionOf(point)), 0}, 0.2f, CYAN);
    }
}

DESCRIBE(HexPointFillRange, "HexPointFillRange") {
    type.base<engine::Component>();
    MEMBERS(hexPoint, range, color, markColor, markRing, drawCount);
}
DESCRIBE(HexRingIndex, "HexRingIndex") {
    type.base<engine::Component>();
    MEMBERS(hexPoint, color, ringIndex);
}
DESCRIBE(MapLocationUtilPanel, "MapLocationUtilPanel") {
    type.base<engine::Component>();
    MEMBERS(T0, T1, ScreenPosition, MapPoint, Angle, MapRect);
}
