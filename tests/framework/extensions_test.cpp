#include "framework/helpers/extensions.h"

#include <gtest/gtest.h>

#include "engine/scene_object.h"
#include "engine/test_host.h"

namespace Framework {
namespace {

using engine::SceneObject;

TEST(DeepFindEx, ChildrenComeBeforeTheirOwn) {
    engine::TestEngine engine;
    auto& father = SceneObject::Create("father").GetTransform();
    auto& a = SceneObject::Create("a", &father).GetTransform();
    auto& deep = SceneObject::Create("t", &a).GetTransform();
    auto& b = SceneObject::Create("b", &father);
    SceneObject::Create("t", &b.GetTransform());
    using ExtendedTransform::DeepFindEx;
    EXPECT_EQ(DeepFindEx(&father, "t"), &deep);
    b.SetName("t");
    EXPECT_EQ(DeepFindEx(&father, "t"), &b.GetTransform());
    EXPECT_EQ(DeepFindEx(&father, "father"), &father);
    EXPECT_EQ(DeepFindEx(&father, "none"), nullptr);
    EXPECT_EQ(DeepFindEx(nullptr, "t"), nullptr);
}

TEST(TransformPlane, MovesAPlane) {
    const base::Plane plane{base::UP, -2};
    auto moved = MathUtility::TransformPlane(plane, base::TRS({0, 3, 0}, base::FromEuler(0, 90, 0), {1, 1, 1}));
    EXPECT_FLOAT_EQ(moved.normal.y, 1);
    EXPECT_FLOAT_EQ(moved.distance, -5);
    auto scaled = MathUtility::TransformPlane(plane, base::TRS({0, 0, 0}, {}, {2, 2, 2}));
    EXPECT_FLOAT_EQ(scaled.normal.y, 1);
    EXPECT_FLOAT_EQ(scaled.distance, -8);
}

}  // namespace
}  // namespace Framework
