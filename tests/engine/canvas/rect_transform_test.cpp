/*
 * Checks how a RectTransform works out place and size from its anchors, pivot, anchored position
 * and size delta, and how these follow when the parent or its size changes. The fixture supplies a
 * screen of 800 by 600 around the origin, so its edges lie at 400 and 300, with a panel in it. The
 * engine is never stepped here: a changed value has to show in the very next call that reads it.
 */
#include "engine/canvas/rect_transform.h"

#include <gtest/gtest.h>

#include "engine/scene_object.h"
#include "engine/scene_template.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

class RectTransformTest : public testing::Test {
protected:
    RectTransform& Make(const char* name, Transform* parent = nullptr) {
        return SceneObject::Create(name, parent).Add<RectTransform>();
    }
    RectTransformTest() { screen.SetSizeDelta({800, 600}); }

    TestEngine engine;
    // Members are initialised in the order of their declaration, so the screen exists before the
    // panel takes it as its parent.
    RectTransform& screen = Make("Screen");
    RectTransform& panel = Make("Panel", &screen);
};

TEST_F(RectTransformTest, StandsBetweenItsAnchors) {
    struct Case {
        const char* what;
        Vector2 anchorMin, anchorMax, pivot, position, delta;
        Vector2 size, localPosition, offsetMin, offsetMax;
    };
    const Vector2 MIDDLE(.5f, .5f), LOW(0, 0), HIGH(1, 1);
    // The "upper bar" has anchors that span the upper edge, so its size is 800 - 10 by 0 + 60. Its
    // pivot is its upper left corner, 5 to the right of (-400, 300).
    for (const Case& c : {
             Case{"middle", MIDDLE, MIDDLE, MIDDLE, {10, 20}, {100, 50}, {100, 50}, {10, 20}, {-40, -5}, {60, 45}},
             Case{"corner", HIGH, HIGH, HIGH, {-1, -2}, {100, 50}, {100, 50}, {399, 298}, {-101, -52}, {-1, -2}},
             Case{"all over", LOW, HIGH, MIDDLE, {0, 0}, {-20, -40}, {780, 560}, {0, 0}, {10, 20}, {-10, -20}},
             Case{"upper bar", {0, 1}, HIGH, {0, 1}, {5, 0}, {-10, 60}, {790, 60}, {-395, 300}, {5, -60}, {-5, 0}},
         }) {
        SCOPED_TRACE(c.what);
        panel.SetAnchorMin(c.anchorMin);
        panel.SetAnchorMax(c.anchorMax);
        panel.SetPivot(c.pivot);
        panel.SetSizeDelta(c.delta);
        panel.SetAnchoredPosition(c.position);
        EXPECT_EQ(panel.Size(), c.size);
        EXPECT_EQ(panel.LocalPosition(), Vector3(c.localPosition, 0));
        EXPECT_EQ(panel.OffsetMin(), c.offsetMin);
        EXPECT_EQ(panel.OffsetMax(), c.offsetMax);

        // Spoils position and size, so that the two offsets alone have to bring both back. For
        // "middle", -40 and 60 give a width of 100 and a pivot at 10.
        panel.SetAnchoredPosition({1, 2});
        panel.SetSizeDelta({3, 4});
        panel.SetOffsetMin(c.offsetMin);
        panel.SetOffsetMax(c.offsetMax);
        EXPECT_EQ(panel.AnchoredPosition(), c.position);
        EXPECT_EQ(panel.SizeDelta(), c.delta);
    }
}

TEST_F(RectTransformTest, FollowsItsParentsSizeAndPivot) {
    RectTransform& label = Make("Label", &panel);
    panel.SetAnchorMin({0, 0});
    panel.SetAnchorMax({1, 1});
    panel.SetSizeDelta({0, 0});
    label.SetAnchorMin({0, 0});
    label.SetAnchorMax({0, 0});
    EXPECT_EQ(label.Position(), Vector3(-400, -300, 0));
    screen.SetSizeDelta({400, 200});
    EXPECT_EQ(label.Position(), Vector3(-200, -100, 0));
    // The panel still fills the screen, but its origin moves to its lower left corner. The label
    // stays where it is in the world, while its local position becomes 0.
    panel.SetPivot({0, 0});
    EXPECT_EQ(label.Position(), Vector3(-200, -100, 0));
    EXPECT_EQ(label.LocalPosition(), Vector3(0, 0, 0));
}

TEST_F(RectTransformTest, PositionsSetInTheWorldShowInTheAnchoredOne) {
    panel.SetAnchorMin({0, 0});
    panel.SetAnchorMax({0, 0});
    panel.SetPosition({100, 50, 7});
    // Counted from the anchor at (-400, -300): 100 + 400 and 50 + 300. The z has no anchor and
    // stays 7.
    EXPECT_EQ(panel.AnchoredPosition3D(), Vector3(500, 350, 7));
    EXPECT_EQ(panel.WorldCorners()[2], Vector3(150, 100, 7));
    screen.SetSizeDelta({1000, 600});
    // The anchor moves to x = -500 and the anchored 500 is kept, which gives 0.
    EXPECT_EQ(panel.Position(), Vector3(0, 50, 7));
}

TEST_F(RectTransformTest, KeepsPlaceAndSizeBelowAnotherParentOrWhatItIsTiedTo) {
    panel.SetAnchorMin({0, 0});
    panel.SetAnchorMax({1, 1});
    panel.SetSizeDelta({0, 0});
    panel.SetAnchoredPosition({10, 0});
    RectTransform& other = Make("Other");
    other.SetPosition({1000, 0, 0});

    panel.SetParent(&other);
    // A new parent changes neither size nor place in the world, so the anchored position is worked
    // out anew: 10 - 1000 = -990.
    EXPECT_EQ(panel.Size(), Vector2(800, 600));
    EXPECT_EQ(panel.Position(), Vector3(10, 0, 0));
    EXPECT_EQ(panel.AnchoredPosition(), Vector2(-990, 0));

    panel.SetAnchoredPosition({10, 0});
    panel.SetSizeDelta({0, 0});
    // With false, the anchored values are kept instead, and size and place follow from the new
    // parent.
    panel.SetParent(&screen, false);
    EXPECT_EQ(panel.Size(), Vector2(800, 600));
    EXPECT_EQ(panel.Position(), Vector3(10, 0, 0));
}

TEST_F(RectTransformTest, TemplatesAndClonesFitWhereverTheyComeTo) {
    SceneObject& button = BuildTemplate(ParseJson(R"({
        "name": "Button",
        "components": [{"type": "RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 0], "pivot": [0, 0],
                        "sizeDelta": [-20, 40], "anchoredPosition": [10, 5]}],
        "children": [{"name": "Label", "components": [{"type": "RectTransform", "anchorMin": [0, 0],
                      "anchorMax": [1, 1], "sizeDelta": [0, 0]}]}]})",
                                                  "button"),
                                        "button");
    Transform& copy = button.Clone(&screen).GetTransform();
    auto& label = dynamic_cast<RectTransform&>(copy.Child(0));
    // The template's values meet the size of a real parent here: -400 + 10 and -300 + 5, with a
    // width of 800 - 20.
    EXPECT_EQ(copy.LocalPosition(), Vector3(-390, -295, 0));
    EXPECT_EQ(label.Size(), Vector2(780, 40));
    EXPECT_EQ(label.WorldCorners()[0], Vector3(-390, -295, 0));
}

TEST_F(RectTransformTest, ReplacesATransformInItsPlace) {
    SceneObject& object = SceneObject::Create("Late", &screen);
    object.GetTransform().SetLocalPosition({7, 8, 9});
    RectTransform& child = Make("Child", &object.GetTransform());
    child.SetAnchorMin({0, 0});
    child.SetAnchorMax({0, 0});
    auto& rect = object.Add<RectTransform>();
    EXPECT_EQ(rect.AnchoredPosition3D(), Vector3(7, 8, 9));
    // The new rectangle measures 100 by 100 by default, so the child's anchor moves to the corner
    // at (-50, -50).
    EXPECT_EQ(child.LocalPosition(), Vector3(-50, -50, 0));
    // Asking for a plain Transform returns the rectangle that is there and doesn't replace it.
    EXPECT_EQ(&object.Add("Transform"), &rect);
    EXPECT_EQ(&object.GetTransform(), &rect);
}

}  // namespace
}  // namespace engine
