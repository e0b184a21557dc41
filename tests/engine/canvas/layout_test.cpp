/*
 * Checks where layout groups and fitters put rectangles and how large they make them. MakeGroup
 * places a group on the canvas, Add gives it children with preferred sizes, and Places steps the
 * engine and writes the rounded rectangles as text to compare. Tests often change one group
 * several times, so a later expectation rests on the settings made before it.
 */
#include "canvas_fixture.h"
#include "engine/canvas/layout_group.h"

namespace engine {
namespace {

using namespace base;

class LayoutTest : public CanvasFixture {
protected:
    template <class Group>
    Group& MakeGroup(const Rect& place) {
        auto& group = SceneObject::Create("Group", &root).Add<Group>();
        auto& rect = group.GetObject().template GetOrAdd<RectTransform>();
        rect.SetSizeDelta(place.Size());
        rect.SetPosition({place.Center(), 0});
        return group;
    }
    LayoutElement& Add(Component& group, const Vector2& preferred) {
        auto& element = Area("Child", group.GetTransform(), {0, 0, 10, 10}).GetObject().Add<LayoutElement>();
        element.preferredWidth = preferred.x;
        element.preferredHeight = preferred.y;
        return element;
    }
    // "x y width height" of each child, from the lower left corner of the screen.
    std::string Places(const Component& group) {
        // The step lets the layout run before the places are read. Children that the layout
        // ignores are listed too.
        engine.Step(0.1);
        std::string places;
        for (Transform* child : group.GetTransform().Children()) {
            auto& rect = dynamic_cast<RectTransform&>(*child);
            const Vector3 corner = rect.WorldCorners()[0];
            for (float each : {corner.x, corner.y, rect.Size().x, rect.Size().y})
                places += std::to_string(int(std::lround(each))) + " ";
            places += "| ";
        }
        return places;
    }
};

TEST_F(LayoutTest, ARowSharesItsRoom) {
    auto& row = MakeGroup<HorizontalLayoutGroup>({0, 0, 200, 100});
    row.padding = RectOffset{10, 10, 5, 5};
    row.spacing = 10;
    row.childForceExpandWidth = false;
    row.childForceExpandHeight = false;
    LayoutElement& first = Add(row, {50, 20});
    LayoutElement& second = Add(row, {40, 30});
    // Padding puts the first child at 10, and the second follows at 10 + 50 + 10 = 70. Children
    // hang from the top: 100 - 5 - 20 = 75.
    EXPECT_EQ(Places(row), "10 75 50 20 | 70 65 40 30 | ");
    row.childAlignment = TextAnchor::LowerRight;
    // The children need 50 + 10 + 40 = 100 units, so they start at 200 - 10 - 100 = 90.
    EXPECT_EQ(Places(row), "90 5 50 20 | 150 5 40 30 | ");
    second.flexibleWidth = 1;
    // The flexible child takes the 80 units left over on top of its 40. Nothing remains to align,
    // so the row starts at 10 again.
    EXPECT_EQ(Places(row), "10 5 50 20 | 70 5 120 30 | ");
    row.childForceExpandHeight = true;
    EXPECT_EQ(Places(row), "10 5 50 90 | 70 5 120 90 | ");
    // Without enough room, all shrink towards their minimum sizes.
    first.minWidth = 50;
    first.preferredWidth = 150;
    second.flexibleWidth = 0;
    second.preferredWidth = 80;
    // Spacing leaves 170 units. The minimum sizes take 50, and the other 120 meet a wish for 180
    // more, so each child gets two thirds of its wish: 50 + 100 * 2/3 = 117 and 80 * 2/3 = 53.
    EXPECT_EQ(Places(row), "10 5 117 90 | 137 5 53 90 | ");
    first.ignoreLayout = true;
    first.GetTransform().SetPosition({0, 0, 0});
    // The ignored child still comes first in the text, so just the end is compared. The other one
    // is alone in the row, at 200 - 10 - 80 = 110.
    EXPECT_TRUE(Places(row).ends_with("110 5 80 90 | "));
    row.childControlWidth = false;
    second.GetTransform().GetObject().Get<RectTransform>()->SetSize({30, 30});
    EXPECT_TRUE(Places(row).ends_with("160 5 30 90 | "));
}

TEST_F(LayoutTest, AColumnGrowsWithWhatIsInIt) {
    auto& column = MakeGroup<VerticalLayoutGroup>({0, 0, 100, 10});
    auto& rect = *column.GetObject().Get<RectTransform>();
    // With its lower left corner fixed at the origin, the column grows upwards, and its height
    // equals the y of its top edge. The last check relies on that.
    rect.SetPivot({0, 0});
    rect.SetPosition({0, 0, 0});
    column.GetObject().Add<ContentSizeFitter>().verticalFit = ContentSizeFitter::FitMode::PreferredSize;
    Add(column, {10, 30});
    auto& text = SceneObject::Create("Text", &column.GetTransform()).Add<Text>();
    text.SetFont(&LoadFont());
    text.SetText("some words that need more than one line of a hundred units");
    engine.Step(0.1);
    const float height = text.PreferredHeight(100);
    EXPECT_GT(height, 30);
    EXPECT_FLOAT_EQ(rect.Size().y, 30 + height);
    text.SetText("few");
    Layout::Update();  // without waiting for the next frame
    EXPECT_LT(rect.Size().y, 50);
    column.GetTransform().Child(0).GetObject().SetActive(false);
    engine.Step(0.1);
    // An inactive child takes no room, so the 30 units of the first one are gone.
    EXPECT_FLOAT_EQ(rect.Size().y, text.PreferredHeight());
    column.GetTransform().Child(0).GetObject().SetActive(true);
    text.GetTransform().SetSiblingIndex(0);
    engine.Step(0.1);
    EXPECT_FLOAT_EQ(text.GetRectTransform().WorldCorners()[1].y, rect.Size().y);
}

// The row and the child's own fitter both set the child's width.
TEST_F(LayoutTest, TwoWhoNeverAgreeHoldNobodyUp) {
    auto& row = MakeGroup<HorizontalLayoutGroup>({0, 0, 100, 100});
    row.childControlWidth = true;
    auto& child = Add(row, {30, 50}).GetObject();
    child.Add<ContentSizeFitter>().horizontalFit = ContentSizeFitter::FitMode::MinSize;
    Add(row, {30, 50});
    // These steps must come to an end although the two widths contradict each other. The second
    // child still gets its share: 30 plus half of the 40 left over.
    engine.StepFrames(3, 0.1);
    EXPECT_EQ(row.GetTransform().Child(1).GetObject().Get<RectTransform>()->Size().x, 50);
}

TEST_F(LayoutTest, GridsFillTheirCells) {
    auto& grid = MakeGroup<GridLayoutGroup>({0, 0, 100, 100});
    grid.cellSize = Vector2(30, 20);
    grid.spacing = Vector2(5, 5);
    for (int i = 0; i < 4; ++i) Add(grid, {});
    // Three columns just fit: 3 * 30 + 2 * 5 = 100. The cell size counts, not the children's
    // preferred sizes, which are 0.
    EXPECT_EQ(Places(grid), "0 80 30 20 | 35 80 30 20 | 70 80 30 20 | 0 55 30 20 | ");
    grid.constraint = GridLayoutGroup::Constraint::FixedColumnCount;
    EXPECT_EQ(Places(grid), "0 80 30 20 | 35 80 30 20 | 0 55 30 20 | 35 55 30 20 | ");
    grid.startAxis = Axis::Vertical;
    grid.startCorner = GridLayoutGroup::Corner::LowerRight;
    grid.childAlignment = TextAnchor::MiddleCenter;
    // The cells take 65 by 45 units, so centred they start at 17.5 and 27.5. The first goes to the
    // lower right, at 17.5 + 35 = 52.5, rounded to 53, and the second above it.
    EXPECT_EQ(Places(grid), "53 28 30 20 | 53 53 30 20 | 18 28 30 20 | 18 53 30 20 | ");
    EXPECT_EQ(grid.PreferredSize(Axis::Horizontal), 65);
}

TEST_F(LayoutTest, RectanglesKeepTheirShape) {
    auto& area = Area("Area", Area("Frame", root, {0, 0, 100, 50}).GetTransform(), {0, 0, 10, 10});
    auto& fitter = area.GetObject().Add<AspectRatioFitter>();
    fitter.aspectRatio = 1;
    // The frame is 100 by 50: the largest square inside it has sides of 50, the smallest one
    // around it sides of 100.
    for (auto [mode, size] : {std::pair(AspectRatioFitter::AspectMode::FitInParent, Vector2(50)),
                              {AspectRatioFitter::AspectMode::EnvelopeParent, Vector2(100)}}) {
        fitter.aspectMode = mode;
        engine.Step(0.1);
        EXPECT_EQ(area.GetRectTransform().Size(), size);
        EXPECT_EQ(Vector2(area.GetTransform().Position()), Vector2(50, 25));
    }
}

}  // namespace
}  // namespace engine
