#include "worldmap/data/map_location.h"

#include "base/describe.h"

using base::Vector2;

static glm::mat2 Turn(float degrees) {
    float cos = std::cos(glm::radians(degrees)), sin = std::sin(glm::radians(degrees));
    return {{cos, sin}, {-sin, cos}};
}

MapLocationUtil::MapLocationUtil(const Vector2& screenMin, const Vector2& screenMax, float angle,
                                 const base::Rect& mapRect)
    : screenMin_(screenMin),
      mapRect_(mapRect),
      turn_(Turn(angle)),
      fieldSize_(glm::transpose(turn_) * (screenMax - screenMin)) {}

Vector2 MapLocationUtil::GetMapPoint(const Vector2& screenPosition) const {
    Vector2 local = glm::transpose(turn_) * (screenPosition - screenMin_);
    return mapRect_.Position() + local / fieldSize_ * mapRect_.Size();
}

Vector2 MapLocationUtil::GetScreenPosition(const Vector2& mapPoint) const {
    Vector2 local = (mapPoint - mapRect_.Position()) / mapRect_.Size() * fieldSize_;
    return screenMin_ + turn_ * local;
}

DESCRIBE(MapLocationUtil, "MapLocationUtil") {
    type.constructor<const Vector2&, const Vector2&, float, const base::Rect&>();
    MEMBERS(GetMapPoint, GetScreenPosition);
}
