/*
 * Hands made-up SDL events to PassOnInput and checks what Input reports after the next engine
 * step. SDL counts rows from the top and the engine from below, so the expected heights are turned
 * over. The resolution has to be set first, as positions are scaled to it.
 */
#include "engine/graphics/window_input.h"

#include <gtest/gtest.h>

#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/test_host.h"

namespace engine {
namespace {

using namespace base;

// Takes x and y as fractions of the window, as SDL gives them for touches. Type is the first field
// of each event in the union, so setting it here sets event.type as well.
SDL_Event Finger(uint32_t type, SDL_FingerID id, float x, float y) {
    SDL_Event event{};
    event.tfinger.type = type;
    event.tfinger.fingerId = id;
    event.tfinger.x = x;
    event.tfinger.y = y;
    return event;
}

TEST(WindowInput, TouchesAreNumberedAndCountFromBelow) {
    TestEngine engine;
    Screen::Get().SetResolution(200, 100);
    // A quarter of 100 from the top is 25, which is 75 from below.
    PassOnInput(Finger(SDL_FINGERDOWN, 900, 0.5f, 0.25f));
    PassOnInput(Finger(SDL_FINGERDOWN, 901, 0, 1));
    engine.Step(0.1);
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[0].finger, 0);
    EXPECT_EQ(Input::Touches()[0].position, Vector2(100, 75));
    EXPECT_EQ(Input::Touches()[1].finger, 1);
    EXPECT_EQ(Input::PointerPosition(), Vector2(100, 75));

    PassOnInput(Finger(SDL_FINGERUP, 900, 0.5f, 0.5f));
    // Arrives in the same step in which finger 900 is lifted. The ended touch is still reported
    // for that step, and the new one takes number 0 but stands behind 901 in the list.
    PassOnInput(Finger(SDL_FINGERDOWN, 950, 0, 0));
    engine.Step(0.1);
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Ended);
    EXPECT_EQ(Input::Touches()[0].position, Vector2(100, 50));
    engine.Step(0.1);
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[1].finger, 0) << "the number is free again";
}

TEST(WindowInput, MouseAndKeysGoByTheirNames) {
    TestEngine engine;
    Screen::Get().SetResolution(200, 100);
    SDL_Event button{};
    button.button.type = SDL_MOUSEBUTTONDOWN;
    button.button.button = SDL_BUTTON_LEFT;
    button.button.state = SDL_PRESSED;
    // y stays 0, the top row, which is row 99 of 100 counted from below.
    button.button.x = 20;
    PassOnInput(button);
    // The back key of Android is expected under the name "escape".
    for (SDL_Keycode code : {SDLK_F9, SDLK_LCTRL, SDLK_a, SDLK_AC_BACK}) {
        SDL_Event key{};
        key.type = SDL_KEYDOWN;
        key.key.keysym.sym = code;
        PassOnInput(key);
    }
    engine.Step(0.1);
    EXPECT_EQ(Input::PointerPosition(), Vector2(20, 99));
    for (const char* name : {"mouse 0", "f9", "left ctrl", "a", "escape"}) EXPECT_TRUE(Input::WentDown(name)) << name;
}

TEST(WindowInput, ThePictureFollowsItsDisplay) {
    TestEngine engine;
    Screen& screen = Screen::Get();
    screen.dpi = 400;
    screen.FollowDisplay(1000, 2000);
    EXPECT_EQ(screen.width, 1000);
    // The picture now has half the pixels of the display each way, a ratio that must survive the
    // turn below.
    screen.SetResolution(500, 1000);
    EXPECT_FLOAT_EQ(screen.TapSlack(), 12);
    // Fits only the upright picture; once turned, the old area must no longer narrow the width.
    screen.safeArea = Rect{0, 0, 500, 900};
    screen.FollowDisplay(2000, 1000);
    EXPECT_EQ(std::pair(screen.width, screen.height), std::pair(1000, 500)) << "turned, and as coarse as before";
    EXPECT_EQ(screen.SafeArea().width, 1000);

    SDL_Event event{};
    event.motion.type = SDL_MOUSEMOTION;
    // Mouse positions are in pixels of the display, here 2000 by 1000, and are halved for the
    // picture: 1000 becomes 500, and 998 becomes row 499 from the top, which is 0 from below.
    event.motion.x = 1000;
    event.motion.y = 998;
    PassOnInput(event);
    engine.Step(0.1);
    EXPECT_EQ(Input::PointerPosition(), Vector2(500, 0));
}

}  // namespace
}  // namespace engine
