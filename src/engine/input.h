// The player's input: pointer, touches, keys. It only changes between frames.
#pragma once

#include "base/maths.h"

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
    int finger;  // an id that stays the same from the beginning of the touch to its end
    base::Vector2 position;
    base::Vector2 movement;  // since the last frame
    TouchPhase phase;
};

namespace Input {

// Keys go by the names that stand on them, in lower case: "a", "escape", "f9", "left ctrl". The pointer's buttons are
// keys, too; the first touching finger is the pointer with its first button pressed.
inline constexpr std::string_view POINTER = "mouse 0";
inline constexpr std::string_view SECOND_BUTTON = "mouse 1";
inline constexpr std::string_view MIDDLE_BUTTON = "mouse 2";

bool WentDown(std::string_view key);  // in this frame
bool IsDown(std::string_view key);
bool WentUp(std::string_view key);  // in this frame
// Gives several keys a common name ("Fire1", "Jump"), by which they can be asked for like a key.
void NameButton(std::string name, std::vector<std::string> keys);

base::Vector2 PointerPosition();      // in pixels from the lower left corner
float Wheel();                        // steps in this frame; positive when turned away from the player
const std::vector<Touch>& Touches();  // in the order in which they began; a touch that has ended stays for one frame
bool HasTouchScreen();
const std::string& TypedText();  // in this frame

// The window follows these settings of the mouse cursor. A locked cursor stays where it is.
bool IsCursorVisible();
void SetCursorVisible(bool visible);
bool IsCursorLocked();
void SetCursorLocked(bool locked);

// The window or a test reports input with these functions, in the order in which it happens. It takes effect from the
// next frame on. A key that is pressed and released between two frames is down for one frame.
void Press(std::string_view key);
void Release(std::string_view key);
void MovePointer(const base::Vector2& position);
void TurnWheel(float steps);
void Type(std::string_view text);
void BeginTouch(int finger, const base::Vector2& position);
void MoveTouch(int finger, const base::Vector2& position);
void EndTouch(int finger);
void CancelTouch(int finger);
void SetHasTouchScreen(bool has);

}  // namespace Input
}  // namespace engine
