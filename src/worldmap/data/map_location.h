// Converts points between a rectangle of map coordinates and a rotated rectangle on a picture.
#pragma once

#include "base/geometry.h"

class MapLocationUtil {
public:
    // `screenMin` and `screenMax` are the points of the picture at the map's lower left and upper right corners. The
    // angle turns the rectangle counter-clockwise, in degrees.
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
