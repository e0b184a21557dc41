/*
 * Draws figures with a simulated pointer and checks which gesture callbacks answer. Draw turns a
 * list of angles into pointer positions, and Frame hands each one first to the engine and then to
 * the gesture manager. The callbacks append a name and a direction to one list, which the test
 * compares and empties between drawings. The manager is a singleton, so figures stay registered
 * from one drawing to the next.
 */
#include "utils/sign_gesture.h"

#include <gmock/gmock.h>

#include "engine/input.h"
#include "engine/test_host.h"

namespace {

using base::Vector2;
using testing::ElementsAre;

class SignGestureTest : public testing::Test {
protected:
    SignGestureTest() { engine.Step(0.1); }
    void Frame() {
        engine.Step(0.1);
        SignGestureManager::Instance().Update();
    }
    // Draws lines of 200 pixels, each turned by the given degrees from the last; negative turns go clockwise. `steps`
    // is the number of steps of 40 pixels in the first line; all others have 5.
    void Draw(const std::vector<float>& turns, int steps = 5) {
        Vector2 position(300, 200);
        float heading = 0;
        engine::Input::MovePointer(position);
        engine::Input::Press(engine::Input::POINTER);
        Frame();
        for (float turn : turns) {
            heading += turn;
            const Vector2 step = Vector2(std::cos(glm::radians(heading)), std::sin(glm::radians(heading))) * 40.0f;
            // The exchange hands out `steps` once and leaves 5 behind, so just the first line can
            // have another length.
            for (int i = std::exchange(steps, 5); i > 0; --i) {
                position += step;
                engine::Input::MovePointer(position);
                Frame();
                engine::Input::MovePointer(position + Vector2(3, 3));  // a trembling finger
                Frame();
            }
        }
        // The frame after the release lets the manager see that the drawing has ended.
        engine::Input::Release(engine::Input::POINTER);
        Frame();
    }

    engine::TestEngine engine;
};

TEST_F(SignGestureTest, FiguresAreKnownByTheirLinesAndCorners) {
    std::vector<std::string> seen;
    auto& figures = SignGestureManager::Instance();
    auto tell = [&](const char* name) {
        return [&seen, name](bool clockwise) { seen.push_back(std::string(name) + (clockwise ? "+" : "-")); };
    };
    // The angle is the one inside a corner: 180 - 90 = 90 for the squares, 180 - 144 = 36 for the
    // stars. Eight lines go round a square twice.
    auto& squares = figures.Add(8, 90, tell("squares"));
    figures.Add(8, 90, tell("again"));
    figures.Add(15, 36, tell("stars"));

    const float right = -90, left = 90;
    Draw({0, right, right, right, right, right, right, right});
    EXPECT_THAT(std::exchange(seen, {}), ElementsAre("squares+", "again+"));
    Draw({0, left, left, left, left, left, left, left});
    EXPECT_THAT(std::exchange(seen, {}), ElementsAre("squares-", "again-"));
    // The first line is 40 pixels long instead of 200 and still counts as one of the eight.
    Draw({0, left, left, left, left, left, left, left}, 1);
    EXPECT_THAT(std::exchange(seen, {}), ElementsAre("squares-", "again-"));
    // `seen` isn't emptied between these four, so one check covers them together.
    Draw({0, right, right, right, right, right, right});                // a line too few
    Draw({0, right, right, right, right, right, right, right, right});  // one too many
    Draw({0, right, right, left, right, right, right, right});          // one the wrong way
    Draw({0, right, -120, right, right, right, right, right});          // a corner too sharp
    EXPECT_THAT(seen, ElementsAre());

    figures.Remove(squares);
    std::vector<float> star(15, -144);
    star[0] = 0;
    Draw(star);
    EXPECT_THAT(seen, ElementsAre("stars+"));
}

}  // namespace
