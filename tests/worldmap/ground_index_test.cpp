/*
 * Compares the index of things on the ground with a plain test of each box against the camera's
 * planes, over a hundred random looks. Between looks, things are put, moved or removed, and two
 * sets keep track of what the index holds and what was last in sight. The changes that Look
 * reports are applied to the second set, which must then equal the result of the plain test.
 */
#include "worldmap/scene/ground_index.h"

#include <gtest/gtest.h>

#include "engine/graphics/camera.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace Worldmap {

struct Thing : GroundIndex::Item {
    base::Bounds box;
};

// Things are added, moved and removed while the camera flies about.
TEST(GroundIndex, FindsWhatALookAtEachThingFinds) {
    engine::TestEngine engine;
    auto& camera = engine::SceneObject::Create("Eye").Add<engine::Camera>();
    auto any = [&](float from, float to) {
        return from + (to - from) * float(engine.GetRandom().Int(0, 10000)) / 10000;
    };
    GroundIndex index;
    // The vector never grows, so pointers to its elements stay valid in the index and in the sets.
    std::vector<Thing> things(1000);
    std::set<GroundIndex::Item*> there, seen;
    for (int look = 0; look < 100; ++look) {
        for (auto& thing : things) {
            // The first look puts everything in. Later about one thing in ten is touched, and
            // about a fifth of those present are then removed.
            if (look && any(0, 1) < 0.9f) continue;
            if (there.contains(&thing) && any(0, 1) < 0.2f) {
                index.Remove(thing);
                there.erase(&thing);
                // A removed thing must not be reported as having left at the next look: the erase
                // there would find nothing and fail.
                seen.erase(&thing);
                continue;
            }
            thing.box = {{any(-60, 60), any(0, 1), any(-60, 60)}, {any(0, 4), any(0, 1), any(0, 12)}};
            // Put returns true for a new thing and false for one that merely moves, just as insert
            // does.
            EXPECT_EQ(index.Put(thing, thing.box), there.insert(&thing).second);
        }
        camera.GetTransform().SetPosition({any(-40, 40), any(3, 20), any(-40, 40)});
        camera.GetTransform().SetRotation(base::FromEuler(any(30, 90), any(0, 360), 0));
        const auto planes = camera.FrustumPlanes();
        const auto& changes = index.Look(planes, [](auto&) { return true; });
        // The order matters: what stayed is checked before the newcomers join the set.
        for (auto* item : changes.left) EXPECT_EQ(seen.erase(item), 1u);
        for (auto* item : changes.stayed) EXPECT_TRUE(seen.contains(item));
        for (auto* item : changes.came) EXPECT_TRUE(seen.insert(item).second);
        std::set<GroundIndex::Item*> expected;
        for (auto& thing : things)
            if (there.contains(&thing) && base::TestPlanes(planes, thing.box)) expected.insert(&thing);
        // Stops at the first difference, because later looks build on the same sets and would fail
        // as well.
        ASSERT_EQ(seen, expected) << look;
    }
}

}  // namespace Worldmap
