/*
 * Checks rectangles, planes, boxes and view frustums against points and rays, and colours against
 * their byte form. Boxes are given by their centre and half their size, so {1, 1, 1} as extents
 * makes a box 2 wide. Distances along a ray count in steps of its direction, which needn't have
 * length 1.
 */
#include "base/geometry.h"

#include <gtest/gtest.h>

#include "base/color.h"

namespace base {
namespace {

TEST(Rect, KeepsItsRightAndUpperEdgeOut) {
    // Spans x from 1 to 4 and y from 2 to 6.
    Rect rect{1, 2, 3, 4};
    EXPECT_TRUE(rect.Contains({1, 2}));
    EXPECT_FALSE(rect.Contains({4, 3}));
    EXPECT_FALSE(rect.Contains({2, 6}));
}

TEST(Plane, IsMetByRaysFromBothSides) {
    // A point and a normal: the plane y = 3. The normal of length 2 has to be shortened to 1, or
    // the distance of y = 5 would come out as 4. Rays that point away from the plane or run along
    // it don't meet it.
    Plane plane = Plane::Through({0, 3, 0}, {0, 2, 0});
    EXPECT_EQ(plane.DistanceTo({7, 5, 7}), 2);
    EXPECT_EQ(plane.Intersect({{0, 10, 0}, -UP}), 7);
    EXPECT_EQ(plane.Intersect({{0, 1, 0}, UP}), 2);
    EXPECT_EQ(plane.Intersect({{0, 10, 0}, UP}), std::nullopt);
    EXPECT_EQ(plane.Intersect({{0, 10, 0}, RIGHT}), std::nullopt);
}

TEST(Bounds, GrowsAndHolds) {
    Bounds bounds{{1, 1, 1}, {1, 1, 1}};
    EXPECT_TRUE(bounds.Contains({2, 0, 1}));
    EXPECT_FALSE(bounds.Contains({2.1f, 0, 1}));
    // x ran from 0 to 2 and now runs to 4, so both the centre and the extent become 2.
    bounds.Encapsulate(Vector3(4, 1, 1));
    EXPECT_EQ(bounds, (Bounds{{2, 1, 1}, {2, 1, 1}}));
    bounds.Encapsulate(Bounds{{0, 0, 0}, {1, 1, 1}});
    EXPECT_EQ(bounds, Bounds::FromMinMax({-1, -1, -1}, {4, 2, 2}));
}

TEST(Bounds, IsMetByRays) {
    // Reaches from 3 to 7 in z and from -1 to 1 in x and y. A ray that starts inside has distance
    // 0. The ray from (-3, -3) enters after 2 steps of (1, 1, 0); the one from (-3, 0) has left
    // the range of y after 1 step, before it enters that of x at 2.
    Bounds box{{0, 0, 5}, {1, 1, 2}};
    struct Case {
        Ray ray;
        std::optional<float> distance;
    };
    for (auto& [ray, distance] : {Case{{{0, 0, 0}, FORWARD}, 3.0f}, Case{{{0, 0, 10}, -FORWARD}, 3.0f},
                                  Case{{{0, 0, 5}, UP}, 0.0f}, Case{{{0, 0, 10}, FORWARD}, std::nullopt},
                                  Case{{{2, 0, 0}, FORWARD}, std::nullopt}, Case{{{1, 1, 0}, FORWARD}, 3.0f},
                                  Case{{{-3, -3, 5}, {1, 1, 0}}, 2.0f}, Case{{{-3, 0, 5}, {1, 1, 0}}, std::nullopt}})
        EXPECT_EQ(box.Intersect(ray), distance);
}

TEST(Bounds, StaysAroundItselfWhenTransformed) {
    // The extents are scaled to (1, 2, 6), and the quarter turn about y swaps x and z. The
    // negative scale must not make an extent negative.
    Bounds turned = Bounds{{1, 0, 0}, {1, 2, 3}}.Transformed(TRS({0, 10, 0}, FromEuler(0, 90, 0), {1, 1, -2}));
    EXPECT_LE(glm::distance(turned.center, {0, 10, -1}), 1e-5f);
    EXPECT_LE(glm::distance(turned.extents, {6, 2, 1}), 1e-5f);
}

TEST(Frustum, HidesOnlyWhatIsWhollyOutside) {
    // The camera stands at z = -10 and looks along z: at distance d it sees d to each side, from z = -9 to 90.
    auto planes = FrustumPlanes(Perspective(90, 1, 1, 100) * ViewMatrix({0, 0, -10}, Quaternion()));
    struct Case {
        Vector3 center;
        bool seen;
    };
    // At z = 0 the boxes reach 1 to each side. The one at 12.5 begins at 11.5, while its far face,
    // 11 from the camera, is seen up to 11. The one at 11.5 begins at 10.5 and is seen.
    for (auto& [center, seen] :
         {Case{{0, 0, 0}, true}, Case{{-12.5f, 0, 0}, false}, Case{{12.5f, 0, 0}, false}, Case{{0, -12.5f, 0}, false},
          Case{{0, 12.5f, 0}, false}, Case{{11.5f, 0, 0}, true}, Case{{0, 0, -10.5f}, false}, Case{{0, 0, -9.5f}, true},
          Case{{0, 0, 90.5f}, true}, Case{{0, 0, 91.5f}, false}})
        EXPECT_EQ(TestPlanes(planes, {center, Vector3(center.z == 0 ? 1.0f : 0.9f)}), seen)
            << center.x << ' ' << center.y << ' ' << center.z;

    Vector3 inward[] = {RIGHT, -RIGHT, UP, -UP, FORWARD, -FORWARD};
    // The order is left, right, lower, upper, near, far, with the normals pointing inward. The
    // side planes lean by 45 degrees, which makes their product about 0.707.
    for (int i = 0; i < 6; ++i) EXPECT_GT(glm::dot(planes[i].normal, inward[i]), 0.7f) << i;
    EXPECT_NEAR(planes[5].DistanceTo({0, 0, 80}), 10, 1e-2);
}

TEST(Color, TurnsIntoBytesAndBack) {
    // Parts are held between 0 and 1 first, and 127.5 is rounded up to 128.
    EXPECT_EQ(ToColor32({0, 0.5f, 2, -1}), (Color32{0, 128, 255, 0}));
    for (int part = 0; part < 256; ++part) {
        Color32 color{uint8_t(part), 0, 0, 255};
        EXPECT_EQ(ToColor32(ToColor(color)), color);
    }
    EXPECT_EQ(Lerp(Color::BLACK, Color::WHITE, 0.25f), Color(0.25f, 0.25f, 0.25f));
    EXPECT_TRUE(Approximately(Color(1, 0, 0), Color(1.0000002f, 0, 0)));
    EXPECT_FALSE(Approximately(Color(1, 0, 0), Color(1, 0, 0, 0.99f)));
}

}  // namespace
}  // namespace base
