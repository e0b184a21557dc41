/*
 * Translates SDL's mouse, key, text and touch events into calls of Input. Positions are turned
 * into coordinates with y going up, keys into names in small letters, and fingers into small
 * numbers that stay the same from touch to release. ShowCursorAsWanted goes the other way and
 * makes SDL's cursor follow what Input asks for.
 */
#include "engine/graphics/window_input.h"

#include <SDL.h>

#include "base/text.h"
#include "engine/engine.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"

namespace engine {

using namespace base;

namespace {

// The system identifies fingers by arbitrary numbers. Here each finger gets the lowest free number.
struct Fingers {
    // The index is the finger's number; an empty entry is a free number.
    std::vector<std::optional<SDL_FingerID>> touching;

    int NumberOf(SDL_FingerID id) {
        // Fingers A and B get 0 and 1. When A lifts and C touches, C gets 0 while B keeps 1.
        auto found = std::find(touching.begin(), touching.end(), id);
        if (found == touching.end()) found = std::find(touching.begin(), touching.end(), std::nullopt);
        // Without a free entry, found is the end, so this appends one.
        if (found == touching.end()) found = touching.emplace(found);
        *found = id;
        return int(found - touching.begin());
    }
    // Only empties the entry: erasing it would shift the numbers of the fingers behind it.
    void Free(int number) { touching[number].reset(); }
};

std::string KeyName(SDL_Keycode key) {
    // Gives names such as "left" or "backspace", which the GUI's text field asks for.
    return key == SDLK_AC_BACK ? "escape" : ToLower(SDL_GetKeyName(key));
}

// Windows measure y from their upper edge, Input from the lower one.
Vector2 PointerAt(int x, int y) {
    const Vector2 place = Screen::Get().FromDisplay({float(x), float(y)});
    // With a height of 600, a y of 0 becomes 599, and 599 becomes 0.
    return {place.x, float(Screen::Get().height - 1) - place.y};
}
Vector2 FingerAt(const SDL_TouchFingerEvent& finger) {
    // SDL gives fingers as fractions of the window: a y of 0.25 at a height of 800 becomes 600.
    return {finger.x * float(Screen::Get().width), (1 - finger.y) * float(Screen::Get().height)};
}

void PassOnTouch(const SDL_TouchFingerEvent& finger) {
    Fingers& fingers = Current().Service<Fingers>();
    const int number = fingers.NumberOf(finger.fingerId);
    Input::SetHasTouchScreen(true);
    if (finger.type == SDL_FINGERDOWN) return Input::BeginTouch(number, FingerAt(finger));
    // A lifted finger is moved first, too, so that the touch ends at its last place.
    Input::MoveTouch(number, FingerAt(finger));
    if (finger.type == SDL_FINGERMOTION) return;
    Input::EndTouch(number);
    fingers.Free(number);
}

void PassOnButton(const SDL_MouseButtonEvent& button) {
    static const std::map<int, std::string_view> NAMES = {{SDL_BUTTON_LEFT, Input::POINTER},
                                                          {SDL_BUTTON_RIGHT, Input::SECOND_BUTTON},
                                                          {SDL_BUTTON_MIDDLE, Input::MIDDLE_BUTTON}};
    auto name = NAMES.find(button.button);
    if (name == NAMES.end()) return;
    Input::MovePointer(PointerAt(button.x, button.y));
    button.state == SDL_PRESSED ? Input::Press(name->second) : Input::Release(name->second);
}

}  // namespace

void PassOnInput(const SDL_Event& event) {
    // Mouse events that repeat touches are ignored, because Input moves the mouse by itself when a finger moves.
    switch (event.type) {
        case SDL_MOUSEMOTION:
            if (event.motion.which != SDL_TOUCH_MOUSEID && !Input::IsCursorLocked())
                Input::MovePointer(PointerAt(event.motion.x, event.motion.y));
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.which != SDL_TOUCH_MOUSEID) PassOnButton(event.button);
            break;
        case SDL_MOUSEWHEEL:
            Input::TurnWheel(event.wheel.preciseY);
            break;
        case SDL_KEYDOWN:
            Input::Press(KeyName(event.key.keysym.sym));
            break;
        case SDL_KEYUP:
            Input::Release(KeyName(event.key.keysym.sym));
            break;
        case SDL_TEXTINPUT:
            Input::Type(event.text.text);
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            PassOnTouch(event.tfinger);
            break;
        default:
            break;
    }
}

void ShowCursorAsWanted() {
    if ((SDL_ShowCursor(SDL_QUERY) == SDL_ENABLE) != Input::IsCursorVisible())
        SDL_ShowCursor(Input::IsCursorVisible() ? SDL_ENABLE : SDL_DISABLE);
    if ((SDL_GetRelativeMouseMode() == SDL_TRUE) != Input::IsCursorLocked())
        SDL_SetRelativeMouseMode(Input::IsCursorLocked() ? SDL_TRUE : SDL_FALSE);
}

}  // namespace engine
