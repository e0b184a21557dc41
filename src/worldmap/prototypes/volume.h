// Rectangles of cells. The cells of the upper corner's column and row don't belong to them.
#pragma once

#include "base/geometry.h"
#include "worldmap/data/hex.h"

struct Volume {
    Point min, max;
    static const Volume identity;  // the cell at the origin

    bool HitVolume(const Volume& other) const;  // they share cells
    bool IncludeVolume(const Volume& child) const;
    bool IncludeVolumes(std::span<const Volume> volumes, const Point& offset = {}) const;  // all, moved by the offset
    bool IncludePoint(const Point& point) const;

    Point Center() const { return {(max.x - min.x) / 2, (max.y - min.y) / 2}; }  // seen from the lower corner
    Point Size() const { return max - min + Point::One; }                        // with both corners
    base::Bounds ToBounds() const;                                               // in the plane of Point::ToVector
    std::string ToString() const;

    // As helper lines
    void DrawGizmos(float scale = 1) const;
    static void DrawVolumes(const Point& offset, std::span<const Volume> volumes);

    Volume operator+(const Point& offset) const { return {min + offset, max + offset}; }
    bool operator==(const Volume&) const = default;
};
inline constexpr Volume Volume::identity{Point::Zero, Point::One};
