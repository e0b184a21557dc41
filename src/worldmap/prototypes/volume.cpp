/*
 * Compares rectangles of cells and shows them as boxes, with `min` inside and `max` just outside,
 * so that neighbours can share an edge without overlapping.
 */
#include "worldmap/prototypes/volume.h"

#include "base/format.h"
#include "engine/graphics/gizmos.h"

bool Volume::HitVolume(const Volume& other) const {
    // Strict comparisons keep touching volumes apart: columns 0 to 2 and 2 to 4 share no cell.
    return min.x < other.max.x && max.x > other.min.x && min.y < other.max.y && max.y > other.min.y;
}

bool Volume::IncludeVolume(const Volume& child) const {
    return child.min.x >= min.x && child.min.y >= min.y && child.max.x <= max.x && child.max.y <= max.y;
}

bool Volume::IncludeVolumes(std::span<const Volume> volumes, const Point& offset) const {
    // An empty list counts as included.
    return std::all_of(volumes.begin(), volumes.end(),
                       [&](const Volume& volume) { return IncludeVolume(volume + offset); });
}

bool Volume::IncludePoint(const Point& point) const {
    return point.x >= min.x && point.x < max.x && point.y >= min.y && point.y < max.y;
}

base::Bounds Volume::ToBounds() const {
    // The centre of a cell lies on its whole coordinates, so the box of the cell at 0 reaches from
    // -0.5 to 0.5.
    const base::Vector3 half(0.5f);
    return base::Bounds::FromMinMax(min.ToVector() - half, max.ToVector() - half);
}

std::string Volume::ToString() const {
    return base::Format("[min:{0},max:{1}]", min, max);
}

void Volume::DrawGizmos(float scale) const {
    const base::Bounds box = ToBounds();
    engine::Gizmos::WireBox({box.center, box.extents * scale});
}
void Volume::DrawVolumes(const Point& offset, std::span<const Volume> volumes) {
    for (const Volume& volume : volumes) (volume + offset).DrawGizmos();
}
