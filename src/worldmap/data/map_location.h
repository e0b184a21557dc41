// Leads from a rectangle of map coordinates to a turned rectangle on a picture, and back.
#pragma once

#include "base/geometry.h"

class MapLocationUtil {
public:
    // The points of the picture at the map's lower left and upper right corner; the angle turns counter-clockwise.
    MapLocationUtil(const base::Vector2& screenMin, const base::Vector2& screenMax, float angle,
                    const base::Rect& mapRect);

    base::Vector2 GetMapPoint(const base::Vector2& screenPosition) const;
    base::Vector2 GetScreenPosition(const base::Vector2& mapPoint) const;

private:
    base::Vector2 screenMin_;
    base::Rect mapRect_;
    glm::mat2 turn_;           // from the map's axes to the picture's
    base::Vector2 fieldSize_;  // of the turned rectangle, along its own sides
};
