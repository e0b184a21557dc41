// Helper lines for people who make maps, seen while a scene is shown without playing (./run --edit --scene hexes). All
// but the last lie in the plane of HPoint::ToVector.
#pragma once

#include "engine/component.h"
#include "engine/graphics/gizmos.h"
#include "worldmap/data/hex_graph.h"

// A ring of cells around its object, which stands in the middle of a cell.
class HexPointFillRange final : public engine::Component, public engine::Editable {
public:
    HPoint hexPoint;  // the object's cell
    int range = 0;    // as HexGraph counts them
    base::Color color, markColor;
    int markRing = 0;   // a ring so many steps away has the other colour
    int drawCount = 0;  // of cells in the last frame

    void OnEdit() override;
    void OnDrawGizmos() override;

private:
    HexGraph graph_;
};

// Says how many steps its object's cell lies from the origin.
class HexRingIndex final : public engine::Component, public engine::Editable {
public:
    HPoint hexPoint;
    base::Color color;
    int ringIndex = 0;

    void OnEdit() override;
    void OnDrawGizmos() override;
};

// Shows what MapLocationUtil makes of a map's rectangle, and of single points on either side.
class MapLocationUtilPanel final : public engine::Component, public engine::Editable {
public:
    using Transforms = std::vector<base::Ref<engine::Transform>>;

    base::Ref<engine::Transform> T0, T1;  // opposite corners of the picture
    Transforms ScreenPosition, MapPoint;
    float Angle = 0;
    base::Rect MapRect;

    base::Vector2 V0() const;
    base::Vector2 V1() const;
    void OnDrawGizmos() override;
};
