/*
 * Checks a viewer that works in two steps: Cull finds which leaves a set of planes touches, and
 * Update sends the changes as messages. The fixture turns each message into a line such as
 * "+10,10", a sign and the leaf's place, and News() runs Update and takes the lines. Lists of
 * lines are compared in order. The last test holds the quadtree against a plain loop over the
 * leaves.
 */
#include "framework/scene/scene_viewer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Framework {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// The frustum planes of a camera that looks straight down.
std::array<base::Plane, 4> View(float left, float right, float lower, float upper) {
    // A plane is a normal and a distance, and a point is inside where dot(normal, point) +
    // distance >= 0. With left = 10.1 that means x >= 10.1. Nothing limits y.
    return {{{{1, 0, 0}, -left}, {{-1, 0, 0}, right}, {{0, 0, 1}, -lower}, {{0, 0, -1}, upper}}};
}

class SceneViewerTest : public testing::Test {
protected:
    SceneViewerTest() {
        bus.Register<SceneNodeVisible>([this](Message& m) { Note('+', m); });
        bus.Register<SceneNodeInvisible>([this](Message& m) { Note('-', m); });
    }
    void Note(char sign, Message& message) {
        const base::Bounds& box = static_cast<SceneNodeMessageBase&>(message).SceneNodeAABB;
        EXPECT_EQ(box.extents, base::Vector3(1.5f));
        EXPECT_EQ(box.center.y, 0.5f);
        // The centre lies 0.5 past the leaf's even coordinate, and int() cuts that off: 10.5
        // becomes 10.
        news.push_back(sign + std::to_string(int(box.center.x)) + "," + std::to_string(int(box.center.z)));
        // Runs after the line is stored, so the line stays even if react throws.
        if (react) react();
    }
    std::vector<std::string> News(bool defered = false) {
        viewer.Update(defered);
        return std::exchange(news, {});
    }

    MessageManager bus;
    // The deleter does nothing because bus is a member of the fixture. It is declared before the
    // viewer and so outlives it.
    SceneViewer viewer{std::shared_ptr<MessageManager>(&bus, [](auto) {})};
    std::vector<std::string> news;
    std::function<void()> react;
};

TEST_F(SceneViewerTest, TellsWhatCameAndWent) {
    // Boxes are 3 wide on a grid of 2, so neighbours overlap: leaf 10 covers 9 to 12 and leaf 12
    // covers 11 to 14, and both touch 10.1 to 11.9.
    viewer.Cull(View(10.1f, 11.9f, 10.1f, 10.9f));
    EXPECT_THAT(News(), ElementsAre("+10,10", "+12,10"));
    viewer.Cull(View(10.1f, 11.9f, 10.1f, 10.9f));
    EXPECT_THAT(News(), IsEmpty());
    viewer.Cull(View(12.1f, 13.9f, 10.1f, 10.9f));
    EXPECT_THAT(News(), ElementsAre("-10,10", "+14,10"));
    // An ordered comparison with NaN is false, so a test that only looks for boxes outside a plane
    // would let them all in.
    viewer.Cull(View(NAN, NAN, 10.1f, 10.9f));
    EXPECT_THAT(News(), ElementsAre("-14,10", "-12,10")) << "a camera that is nowhere sees nothing";
    viewer.Cull(View(12.1f, 13.9f, 10.1f, 10.9f));
    EXPECT_THAT(News(), ElementsAre("+14,10", "+12,10"));
    viewer.Clear();
    EXPECT_THAT(News(), ElementsAre("-14,10", "-12,10"));
}

TEST_F(SceneViewerTest, DeferredNewsComeOneOfEachKindAtATime) {
    viewer.Cull(View(10.1f, 11.9f, 10.1f, 10.9f));
    News();
    // Two leaves go and two come. A deferred Update sends one of each kind, so two of them are
    // enough.
    viewer.Cull(View(20.1f, 21.9f, 10.1f, 10.9f));
    EXPECT_EQ(News(true).size(), 2u);
    EXPECT_EQ(News(true).size(), 2u);
    EXPECT_THAT(News(true), IsEmpty());
}

TEST_F(SceneViewerTest, WhatNobodyHeardOfIsNoNews) {
    viewer.Cull(View(10.1f, 11.9f, 10.1f, 10.9f));
    // No leaf lies at negative z, so the first view is undone before an Update has told of it.
    viewer.Cull(View(500, 501, -50, -20));
    EXPECT_THAT(News(), IsEmpty());
    viewer.Cull(View(10.1f, 11.9f, 10.1f, 10.9f));
    viewer.Clear();
    EXPECT_THAT(News(), IsEmpty());
}

TEST_F(SceneViewerTest, AListenerMayFailOrClearTheView) {
    react = [&] { throw std::runtime_error("broken"); };
    viewer.Cull(View(10.1f, 11.9f, 10.1f, 10.9f));
    EXPECT_THROW(viewer.Update(false), std::runtime_error);
    react = nullptr;
    // Leaf 10 was told before the exception and isn't told again, while leaf 12 was still waiting.
    EXPECT_THAT(News(), ElementsAre("+10,10", "+12,10"));

    react = [&] {
        react = nullptr;
        viewer.Clear();
    };
    // This view holds 8 and 10. It is cleared during the message about 12, so 8 is never mentioned
    // and 10 is reported gone.
    viewer.Cull(View(8.1f, 9.9f, 10.1f, 10.9f));
    EXPECT_THAT(News(), ElementsAre("-12,10", "-10,10"));
}

// Compares culling with the quadtree to a test of every leaf.
TEST_F(SceneViewerTest, AgreesWithEveryLeafAsTheViewMoves) {
    std::set<std::string> seen;
    for (int step = 0; step < 40; ++step) {
        const float turn = step * 0.4f;
        const base::Vector3 eye(200 + step * 7, 40, 300 - step * 5);
        auto planes = base::FrustumPlanes(base::Perspective(50, 1.6f, 0.3f, 200) *
                                          base::ViewMatrix(eye, base::FromEuler(50, base::Repeat(turn * 57, 360), 0)));
        viewer.Cull(planes);
        // The set carries over from step to step and changes through messages alone. The results
        // of insert and erase also catch a leaf that comes twice or goes without having come.
        for (auto& line : News())
            EXPECT_TRUE(line[0] == '+' ? seen.insert(line.substr(1)).second : seen.erase(line.substr(1)) == 1);

        std::set<std::string> expected;
        // The field is 2048 wide in steps of 2, so the loop tests 1024 * 1024 leaves with the same
        // planes and boxes.
        for (int x = 0; x < 2048; x += 2)
            for (int z = 0; z < 2048; z += 2)
                if (base::TestPlanes(planes, {{x + 0.5f, 0.5f, z + 0.5f}, base::Vector3(1.5f)}))
                    expected.insert(std::to_string(x) + "," + std::to_string(z));
        ASSERT_EQ(seen, expected) << "at step " << step;
        ASSERT_EQ(size_t(viewer.VisibleCount()), expected.size());
    }
}

}  // namespace
}  // namespace Framework
