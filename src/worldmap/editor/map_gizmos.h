// Gizmos for map makers, drawn while a scene is shown without playing (./run --edit --scene hexes). The first two
// classes draw in the x-y plane of HPoint::ToVector.
#pragma once

#include "engine/component.h"
#include "engine/graphics/gizmos.h"
#include "worldmap/data/hex_graph.h"

// Draws a ring of cells around its object, and moves the object to the middle of its cell.
class HexPointFillRange final : public engine::Component, public engine::Editable {
public:
    HPoint hexPoint;  // the object's cell
    int range = 0;    // number of the ring, as in HexGraph
    base::Color color, markColor;
    int markRing = 0;   // the ring has markColor if it is this many steps away from hexPoint
    int drawCount = 0;  // cells drawn in the last frame

    void OnEdit() override;
    void OnDrawGizmos() override;

private:
    HexGraph graph_;
};

// Outlines its object's cell, and counts in ringIndex how many steps lie between the origin and that cell.
class HexRingIndex final : public engine::Component, public engine::Editable {
public:
    HPoint hexPoint;
    base::Color color;
    int ringIndex = 0;

    void OnEdit() override;
    void OnDrawGizmos() override;
};

// Shows how MapLocationUtil converts between a map and a picture of it: draws MapRect and each given point in both.
class MapLocationUtilPanel final : public engine::Component, public engine::Editable {
public:
    using Transforms = std::vector<base::Ref<engine::Transform>>;

    base::Ref<engine::Transform> T0, T1;  // the map's lower left and upper right corners on the picture
    Transforms ScreenPosition, MapPoint;
    float Angle = 0;
    base::Rect MapRect;

    base::Vector2 V0() const;
    base::Vector2 V1() const;
    void OnDrawGizmos() override;
};
