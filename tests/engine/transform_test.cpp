/*
 * Checks how an object's world placement follows from its own values and those of its ancestors,
 * and how reparenting, sibling order and lookup by path behave. The fixture holds the engine in
 * which the objects are made, and placements are read back straight after they are set, with no
 * engine step in between. Several tests use scales of zero, which cannot be divided out again, or
 * a tree at its greatest depth.
 */
#include "engine/transform.h"

#include <gmock/gmock.h>

#include "engine/scene.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using base::Vector3;

MATCHER_P(IsAt, expected, "") {
    *result_listener << arg.x << ", " << arg.y << ", " << arg.z;
    return glm::distance(arg, Vector3(expected)) < 1e-4f;
}
// Takes either three numbers or one ready vector, since both can construct a Vector3.
#define EXPECT_AT(value, ...) EXPECT_THAT(value, IsAt(Vector3(__VA_ARGS__)))

class TransformTest : public testing::Test {
protected:
    Transform& Make(const std::string& name, Transform* parent = nullptr) {
        return SceneObject::Create(name, parent).GetTransform();
    }
    TestEngine engine;
};

TEST_F(TransformTest, WorldPlacementFollowsTheTree) {
    Transform& parent = Make("parent");
    Transform& child = Make("child", &parent);
    child.SetLocalPosition({0, 0, 1});
    EXPECT_AT(child.Position(), 0, 0, 1);
    parent.SetPosition({10, 0, 0});
    // A turn of 90 degrees about y takes +z to +x, so the child's local (0, 0, 1), doubled by the
    // scale, lands at 10 + 2 = 12 on x.
    parent.SetEuler({0, 90, 0});
    parent.SetLocalScale({2, 2, 2});
    EXPECT_AT(child.Position(), 12, 0, 0);
    EXPECT_AT(child.Forward(), 1, 0, 0);
    EXPECT_AT(child.Scale(), 2, 2, 2);
    EXPECT_AT(child.TransformPoint({0, 0, 1}), 14, 0, 0);
    EXPECT_AT(child.InverseTransformPoint({14, 0, 0}), 0, 0, 1);
    child.SetPosition({10, 4, 0});
    EXPECT_AT(child.LocalPosition(), 0, 2, 0);
    // To stand unturned in the world the child must undo the parent's 90 degrees, and -90 reads
    // back as 270.
    child.SetRotation(base::Quaternion());
    EXPECT_AT(child.LocalEuler(), 0, 270, 0);
}

TEST_F(TransformTest, VersionTellsOfEveryMove) {
    Transform& parent = Make("parent");
    Transform& child = Make("child", &parent);
    const uint32_t before = child.Version();
    EXPECT_EQ(child.Version(), before);
    parent.SetPosition({1, 0, 0});
    const uint32_t after = child.Version();
    EXPECT_NE(after, before);
    // The version has been read since the first move, and a further move must still change it.
    // Only inequality is checked, so callers can't rely on an order of versions.
    parent.SetPosition({2, 0, 0});
    EXPECT_NE(child.Version(), after);
}

TEST_F(TransformTest, ANewParentKeepsTheWorldPlacementIfAsked) {
    Transform& parent = Make("parent");
    parent.SetPosition({1, 2, 3});
    parent.SetEuler({0, 90, 0});
    parent.SetLocalScale({2, 4, 2});
    Transform& child = Make("child");
    child.SetPosition({5, 5, 5});
    child.SetEuler({0, 90, 0});
    child.SetLocalScale({2, 2, 2});
    child.SetParent(&parent);
    EXPECT_AT(child.Position(), 5, 5, 5);
    EXPECT_AT(child.Euler(), 0, 90, 0);
    // The world scale is divided by the parent's for each axis: 2 / 2, 2 / 4, 2 / 2. This works
    // out exactly because both are turned alike.
    EXPECT_AT(child.LocalScale(), 1, 0.5f, 1);
    EXPECT_AT(child.Scale(), 2, 2, 2);
    child.SetParent(nullptr, false);
    EXPECT_AT(child.Position(), child.LocalPosition());
    EXPECT_AT(child.LocalScale(), 1, 0.5f, 1);
    // No local scale gives (2, 2, 2) or the like under a parent of scale zero, so the child's old
    // local scale is kept.
    parent.SetLocalScale({0, 0, 0});
    child.SetParent(&parent);
    EXPECT_AT(child.LocalScale(), 1, 0.5f, 1);
}

// The depth is limited, because functions that go through a tree are recursive.
TEST_F(TransformTest, TreesHaveADepth) {
    Transform& top = Make("top");
    Transform* bottom = &top;
    for (int i = 1; i < 900; ++i) bottom = &Make("below", bottom);
    Transform& other = Make("other");
    Transform* last = &other;
    for (int i = 1; i < 100; ++i) last = &Make("below", last);
    // Joins a chain of 900 objects and one of 100 into a tree of 1000 levels, the deepest that is
    // allowed. One more level is refused at either end.
    other.SetParent(bottom);
    EXPECT_EQ(&last->Root(), &top);
    const size_t count = Scene::Roots().size();
    EXPECT_THROW(Make("one more", last), std::length_error);
    EXPECT_THROW(bottom->GetObject().Clone(last), std::length_error);
    EXPECT_THROW(top.SetParent(&Make("above")), std::length_error);
    // The one new root is "above", made before SetParent threw. The refused creation and the
    // refused copy must leave no roots behind.
    EXPECT_EQ(Scene::Roots().size(), count + 1);
    top.GetObject().Clone().Destroy();
    top.GetObject().Destroy();
    engine.Step(0.1);
}

TEST_F(TransformTest, BelowWhatIsFlatThingsStandWhereTheyArePut) {
    Transform& page = Make("page");
    page.SetPosition({10, 0, 0});
    page.SetLocalScale({0.5f, 0.5f, 0});
    Transform& child = Make("child", &page);
    // On the axes that can be divided the local position is (2 / 0.5, 3 / 0.5) = (4, 6). The flat
    // z axis can't be divided and must not spoil the other two.
    child.SetPosition({12, 3, 0});
    EXPECT_AT(child.Position(), 12, 3, 0);
    EXPECT_AT(page.InverseTransformPoint({12, 3, 0}), 4, 6, 0);
    Transform& guest = Make("guest");
    guest.SetPosition({14, 5, 0});
    guest.SetLocalScale({2, 2, 2});
    guest.SetParent(&page);
    EXPECT_AT(guest.Position(), 14, 5, 0);
    // x and y become 2 / 0.5 = 4, while z keeps its 2 because the page's z scale is zero.
    EXPECT_AT(guest.LocalScale(), 4, 4, 2);

    // Common ancestors have no effect on LocalTo.
    Transform& screen = Make("screen");
    screen.SetLocalScale({0, 0, 0});
    page.SetParent(&screen, false);
    child.SetLocalPosition({4, 6, 0});
    guest.SetLocalPosition({8, 10, 0});
    guest.SetLocalScale({2, 2, 2});
    // In the page's space the point is (1, 1) * 2 + (8, 10) = (10, 12), and less the child's (4,
    // 6) that is (6, 6). A way through world space would fail here, as the screen's zero scale
    // flattens everything.
    EXPECT_AT(base::TransformPoint(guest.LocalTo(child), {1, 1, 0}), 6, 6, 0);
    EXPECT_AT(base::TransformPoint(child.LocalTo(guest), {6, 6, 0}), 1, 1, 0);
    EXPECT_AT(base::TransformPoint(child.LocalTo(page), {0, 0, 0}), 4, 6, 0);
}

TEST_F(TransformTest, TurningForHoursSqueezesNothing) {
    Transform& parent = Make("parent");
    Transform& wheel = Make("wheel", &parent);
    // Each pass builds on the rotation of the last, so rounding errors would add up and show as a
    // changed scale if the rotations drifted from unit length.
    for (int i = 0; i < 200000; ++i) {
        wheel.Rotate({0.3f, 0.7f, 0.1f});
        parent.SetRotation(parent.Rotation() * base::FromEuler(0.1f, 0.3f, 0.7f));  // scripts may do this
    }
    EXPECT_AT(wheel.Scale(), 1, 1, 1);
}

TEST_F(TransformTest, ARotationReadsBackAsItWasSet) {
    Transform& wheel = Make("wheel");
    // Declared outside the loop because the second half expects the last rotation set in it to
    // survive.
    base::Quaternion turned;
    for (float degrees = 0; degrees < 360; ++degrees) {
        turned = base::FromEuler(degrees, 2 * degrees, 3 * degrees);
        wheel.SetLocalRotation(turned);
        // Compares exactly, without a tolerance: the stored rotation must not be altered on its
        // way in or out.
        ASSERT_EQ(wheel.LocalRotation(), turned) << degrees;
    }
    const float endless = std::numeric_limits<float>::infinity();
    for (const base::Quaternion& none : {base::Quaternion(endless, 0, 0, 0), {endless, endless, endless, endless}}) {
        wheel.SetLocalRotation(none);
        EXPECT_EQ(wheel.LocalRotation(), turned);
    }
}

TEST_F(TransformTest, TheTreeHasNoCircles) {
    Transform& top = Make("top");
    Transform& below = Make("below", &top);
    EXPECT_THROW(top.SetParent(&top), std::invalid_argument);
    EXPECT_THROW(top.SetParent(&below), std::invalid_argument);
    // A refused parent leaves the tree as it was.
    EXPECT_EQ(below.Parent(), &top);
    EXPECT_THROW(top.Child(1), std::out_of_range);
}

TEST_F(TransformTest, ChildrenStandInOrderAndAreFoundByPath) {
    Transform& root = Make("root");
    Transform& a = Make("a", &root);
    Transform& b = Make("b", &root);
    Transform& deep = Make("deep", &b);
    Transform& secondA = Make("a", &root);
    Transform& inSecond = Make("inside", &secondA);
    EXPECT_EQ(b.SiblingIndex(), 1);
    b.SetSiblingIndex(0);
    EXPECT_EQ(root.Children(), (std::vector<Transform*>{&b, &a, &secondA}));
    // An index past the end is cut to the last place, here 2.
    a.SetSiblingIndex(99);
    EXPECT_EQ(a.SiblingIndex(), 2);
    a.SetSiblingIndex(1);
    b.GetObject().SetActive(false);
    EXPECT_EQ(root.Find("b/deep"), &deep);
    EXPECT_EQ(root.Find("a"), &a);
    // The first "a" has no child "inside", so the search must go on to the next sibling of that
    // name.
    EXPECT_EQ(root.Find("a/inside"), &inSecond);
    EXPECT_EQ(root.Find("deep"), nullptr);
    EXPECT_EQ(root.FindDeep("deep"), &deep);
    EXPECT_EQ(deep.Path(), "root/b/deep");
    // A search of the scene passes over "deep" because its parent is inactive, while the searches
    // from a transform above still find it.
    EXPECT_EQ(Scene::Find("deep"), nullptr);
    EXPECT_EQ(Scene::Find("root/a/inside"), &inSecond.GetObject());
    EXPECT_EQ(Scene::Find("inside"), &inSecond.GetObject());
}

}  // namespace
}  // namespace engine
