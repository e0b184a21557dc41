// Small components for scenes of the world map.
#pragma once

#include "base/geometry.h"
#include "engine/component.h"

// Each time it is enabled, moves its object to the next cell of MapConstant::FixedHPoint, around the map's origin.
class PointPosSetter final : public engine::Component {
public:
    int index = 0;

protected:
    void OnEnable() override;
    void OnDisable() override { index = int(int64_t(index) + 1); }
};

// Moves its object to a random place in a box, which is relative to where the object was created. Objects that are
// created in the same frame get the same random numbers.
class RandomPosition final : public engine::Component {
public:
    base::Bounds randomBounds;
    void RandomPos();  // chooses another place in the same box

protected:
    void OnCreate() override { RandomPos(); }
};

// Marks a scene as one of the world map.
class WorldMapEntry final : public engine::Component {};
