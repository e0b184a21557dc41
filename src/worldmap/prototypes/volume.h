// A rectangle of cells, without the column and row of `max`.
#pragma once

#include "base/geometry.h"
#include "worldmap/data/hex.h"

struct Volume {
    Point min, max;
    static const Volume identity;  // the cell at the origin

    bool HitVolume(const Volume& other) const;  // whether they share cells
    bool IncludeVolume(const Volume& child) const;
    bool IncludeVolumes(std::span<const Volume> volumes, const Point& offset = {}) const;  // `offset` moves the volumes
    bool IncludePoint(const Point& point) const;

    Point Center() const { return {(max.x - min.x) / 2, (max.y - min.y) / 2}; }  // relative to `min`
    Point Size() const { return max - min + Point::One; }  // counts the column and row of `max`, too
    base::Bounds ToBounds() const;                         // in columns and rows, like Point::ToVector
    std::string ToString() const;

    // These draw helper lines.
    void DrawGizmos(float scale = 1) const;
    static void DrawVolumes(const Point& offset, std::span<const Volume> volumes);

    Volume operator+(const Point& offset) const { return {min + offset, max + offset}; }
    bool operator==(const Volume&) const = default;
};
inline constexpr Volume Volume::identity{Point::Zero, Point::One};
