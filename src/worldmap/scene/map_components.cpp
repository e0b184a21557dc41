/*
 * Places objects through their transforms: at a cell from a fixed list, or at a random offset
 * within a box.
 */
#include "worldmap/scene/map_components.h"

#include "base/random.h"
#include "engine/time.h"
#include "engine/transform.h"
#include "worldmap/data/hex.h"

void PointPosSetter::OnEnable() {
    // `at` throws for an index past the end, and for a negative one, which the cast makes huge.
    const base::Vector3 cell = MapConstant::FixedHPoint.at(size_t(index)).ToVector();
    GetTransform().SetPosition({cell.x, 0, cell.y});
}

void RandomPosition::RandomPos() {
    base::Random random{uint64_t(engine::Time::FrameCount())};
    const base::Vector3& reach = randomBounds.extents;
    base::Vector3 way;
    for (int axis = 0; axis < 3; ++axis) way[axis] = random.Float(-reach[axis], reach[axis]);
    GetTransform().Translate(randomBounds.center + way, true);
    // With centre 5 and offsets 1, then -2, the object moves by 6, then by -1 - 2 = -3, and ends
    // at 3 = 5 - 2.
    randomBounds.center = -way;  // the next call takes this offset back
}

DESCRIBE(PointPosSetter, "PointPosSetter") {
    type.base<engine::Component>();
    MEMBERS(index);
}
DESCRIBE(RandomPosition, "RandomPosition") {
    type.base<engine::Component>();
    MEMBERS(randomBounds, RandomPos);
}
DESCRIBE(WorldMapEntry, "WorldMapEntry") {
    type.base<engine::Component>();
}
