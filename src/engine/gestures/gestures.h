// Recognizes gestures: drags, taps, pinches and long presses. The mouse counts as a finger, and turning its wheel as a
// pinch.
#pragma once

#include "base/callback.h"
#include "engine/input.h"

namespace engine {

class Engine;

enum class GesturePhase { Started, Updated, Ended };

// One finger moves over the screen, whatever the others do.
struct DragGesture {
    GesturePhase phase;
    int finger;
    base::Vector2 position;  // in pixels from the lower left corner
    base::Vector2 movement;  // since the last event
};
// One finger touched the screen for a moment, without another beside it.
struct TapGesture {
    int finger;
    base::Vector2 position;
};
// One finger rests on the screen. The event comes while it is still there.
struct LongPressGesture {
    int finger;
    base::Vector2 position;
};
// Two fingers move apart or towards each other.
struct PinchGesture {
    GesturePhase phase;
    base::Vector2 center;
    float delta;  // how much farther apart than at the last event, in pixels
};

class Gestures {
public:
    explicit Gestures(Engine& engine);
    static Gestures& Get();

    base::Event<const DragGesture&> OnDrag;
    base::Event<const TapGesture&> OnTap;
    base::Event<const LongPressGesture&> OnLongPress;
    base::Event<const PinchGesture&> OnPinch;

    // Called when a finger touches the screen or the wheel turns. If the result is false, that touch or turn causes no
    // gestures.
    std::function<bool(int finger, const base::Vector2& position)> filter;

    static constexpr double LONG_PRESS = 0.8;     // seconds; a shorter touch is a tap
    static constexpr float PIXELS_PER_STEP = 50;  // pinch distance for one step of the wheel
    static constexpr int MOUSE = -1;              // the finger number of the mouse

private:
    struct Finger {
        int id;
        base::Vector2 start, position;
        base::Vector2 reported;  // where it was at its last event
        double since, lastMoved;
        bool isFiltered;
        bool isResting = true;  // can still tap or press: hasn't moved, was alone, and isn't a second tap
        bool isDragging = false;
    };
    struct Pinch {
        int first, second;
        float distance;
        bool isStarted = false;
    };

    void Update();
    void Begin(int id, const base::Vector2& position);
    void Move(int id, const base::Vector2& position);
    void End(int id, bool isCancelled);
    void Follow(Finger& finger);
    void FollowPinch();
    const Finger* Find(int id) const;

    std::vector<Finger> fingers_;  // those on the screen, in the order in which they came
    std::optional<Pinch> pinch_;
};

}  // namespace engine
