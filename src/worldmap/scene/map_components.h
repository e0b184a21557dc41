// Small components that scenes of the world map carry.
#pragma once

#include "base/geometry.h"
#include "engine/component.h"

// Shows the cells around the map's corner one after the other: each time it is enabled, it stands on the next one of
// MapConstant::FixedHPoint.
class PointPosSetter final : public engine::Component {
public:
    int index = 0;

protected:
    void OnEnable() override;
    void OnDisable() override { index = int(int64_t(index) + 1); }
};

// Puts its object somewhere in a box around where it stood. Objects made in the same frame go the same way.
class RandomPosition final : public engine::Component {
public:
    base::Bounds randomBounds;
    void RandomPos();  // again, from where it stood at first

protected:
    void OnCreate() override { RandomPos(); }
};

// Marks a scene as one of the world map.
class WorldMapEntry final : public engine::Component {};
