/*
 * Checks helpers for searching object trees, for objects that may be null, and for moving planes.
 * The trees are small and hold duplicate names or inactive branches, so that the order of a search
 * and its treatment of inactive objects become visible.
 */
#include "framework/helpers/extensions.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/scene_object.h"
#include "engine/test_host.h"
#include "framework/tween/tweens.h"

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
    // Now a direct child and a grandchild share the name. The direct child wins, although the
    // grandchild's branch comes first, since all children are compared before any of them is
    // entered.
    b.SetName("t");
    EXPECT_EQ(DeepFindEx(&father, "t"), &b.GetTransform());
    EXPECT_EQ(DeepFindEx(&father, "father"), &father);
    EXPECT_EQ(DeepFindEx(&father, "none"), nullptr);
    EXPECT_EQ(DeepFindEx(nullptr, "t"), nullptr);
}

TEST(GameObjectExtensions, MissingObjectsHaveNothing) {
    engine::TestEngine engine;
    using namespace ExtendedGameObject;
    SceneObject& root = SceneObject::Create("A");
    // The false creates B inactive, which also makes C and its tween inactive in the tree.
    SceneObject& off = SceneObject::Create("B", &root.GetTransform(), false);
    SceneObject& deep = SceneObject::Create("C", &off.GetTransform());
    deep.Add<TweenAlpha>();
    std::vector<SceneObject*> objects;
    GetAllChildGameObjects(root, objects);
    EXPECT_EQ(objects, (std::vector<SceneObject*>{&root, &off, &deep}));
    std::vector<engine::Component*> components;
    GetComponentsInChildrenEx(&root, "TweenAlpha", false, components);
    EXPECT_TRUE(components.empty());
    GetComponentsInChildrenEx(&root, "TweenAlpha", true, components);
    EXPECT_EQ(components.size(), 1);
    // Called on an object this search includes inactive ones, but called on a component it does
    // not.
    EXPECT_TRUE(GetComponentInChildrenEx<TweenAlpha>(&root));
    EXPECT_FALSE(ExtendedComponent::GetComponentInChildrenEx<TweenAlpha>(&root.GetTransform())) << "it is switched off";

    // This path leaves out the root, so the root's own path is empty. GetHierarchy below includes
    // it and separates with backslashes.
    EXPECT_EQ(ExtendedTransform::GetFindPathEx(&deep.GetTransform()), "B/C");
    EXPECT_EQ(ExtendedTransform::GetFindPathEx(&root.GetTransform()), "");
    EXPECT_EQ(BaseTweener::GetHierarchy(&deep), "A\\B\\C");
    EXPECT_EQ(CloneEx(&off)->Name(), "B");

    base::LogCapture log;
    // Each call has to return false for the next one to run, and both log checks depend on that.
    EXPECT_FALSE(GetActiveSelfEx(nullptr) || GetActiveInHierarchyEx(nullptr) || GetComponentEx<TweenAlpha>(nullptr));
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "[GameObject:GetActiveSelfEx()] go is null"));
    EXPECT_TRUE(log.Has(base::LogLevel::Error, "[GameObject:GetActiveInHierarchyEx()] go is null"));
}

TEST(TransformPlane, MovesAPlane) {
    const base::Plane plane{base::UP, -2};
    // Normal up and distance -2 describe the plane y = 2. Raised by 3 it is y = 5, so the distance
    // is -5, and the turn about y leaves the normal as it is.
    auto moved = MathUtility::TransformPlane(plane, base::TRS({0, 3, 0}, base::FromEuler(0, 90, 0), {1, 1, 1}));
    EXPECT_FLOAT_EQ(moved.normal.y, 1);
    EXPECT_FLOAT_EQ(moved.distance, -5);
    auto scaled = MathUtility::TransformPlane(plane, base::TRS({0, 0, 0}, {}, {2, 2, 2}));
    EXPECT_FLOAT_EQ(scaled.normal.y, 1);
    EXPECT_FLOAT_EQ(scaled.distance, -8);
}

}  // namespace
}  // namespace Framework
