/*
 * Queues reported input and applies it at the start of a frame, so that the answers to queries
 * about keys, touches and the pointer stay the same for the whole frame. Press, MoveTouch and
 * their like wrap a change in a function and append it through Add. State::BeginFrame, which runs
 * in the engine's Input stage, clears what belonged to the last frame and then applies changes
 * from the front of the queue until one refuses. That one and those behind it wait for the next
 * frame, which keeps their order. The cursor settings and SetHasTouchScreen bypass the queue and
 * take effect at once.
 */
#include "engine/input.h"

#include <deque>
#include <set>

#include "engine/engine.h"

namespace engine::Input {
namespace {

using namespace base;

using Keys = std::set<std::string, std::less<>>;

struct State {
    explicit State(Engine& engine) {
        engine.AddStep(Engine::Stage::Input, [this] { BeginFrame(); });
    }
    static State& Get() { return Current().Service<State>(); }

    // Applies a change to the state. Does nothing and returns false when the change has to wait for the next frame,
    // because this frame already shows another change of the same key, finger or pointer.
    using Change = std::function<bool(State&)>;
    // Press "a", release "a", press "b" takes two frames: the first shows "a" going down, the
    // second "a" going up and "b" going down. A change must test whether it has to wait before it
    // alters anything, because it is called again in the next frame.
    std::deque<Change> changes;

    Keys wentDown, down, wentUp;
    std::map<std::string, std::vector<std::string>, std::less<>> buttons{
        {"Fire1", {std::string(POINTER), "left ctrl"}},
        {"Jump", {"space"}},
    };
    Vector2 pointer;
    float wheel = 0;
    std::string text;
    std::vector<Touch> touches;
    std::optional<int> pointingFinger;
    bool hasTouchScreen = false;
    bool isCursorVisible = true;
    bool isCursorLocked = false;

    // `down` and `pointer` carry over from frame to frame. Ended touches are removed before new
    // changes are applied, so they were visible for one frame and their finger ids are free again.
    void BeginFrame() {
        wentDown.clear();
        wentUp.clear();
        wheel = 0;
        text.clear();
        std::erase_if(touches, &HasEnded);
        for (Touch& touch : touches) {
            touch.phase = TouchPhase::Stationary;
            touch.movement = {};
        }
        while (!changes.empty() && changes.front()(*this)) changes.pop_front();
    }

    // Button names are resolved one level deep: the keys of a button are looked up as plain keys,
    // not as further buttons. With two keys on a button, pressing the second while the first is
    // held counts as going down again.
    bool Has(const Keys& keys, std::string_view key) const {
        if (keys.contains(key)) return true;
        auto button = buttons.find(key);
        return button != buttons.end() && std::any_of(button->second.begin(), button->second.end(),
                                                      [&](auto& each) { return keys.contains(each); });
    }

    // In the frame in which a button is pressed or released, the pointer has to be where that happened. So it moves on
    // only in the next frame.
    bool MovePointer(const Vector2& position) {
        // A report of the same position passes, since it would change nothing that the frame
        // shows.
        for (const std::string_view button : {POINTER, SECOND_BUTTON, MIDDLE_BUTTON})
            if (position != pointer && (wentDown.contains(button) || wentUp.contains(button))) return false;
        pointer = position;
        return true;
    }
    bool Press(const std::string& key) {
        if (wentUp.contains(key)) return false;
        // Repeated presses of a held key are accepted without effect, so key repeat doesn't show
        // up as WentDown.
        if (down.insert(key).second) wentDown.insert(key);
        return true;
    }
    bool Release(const std::string& key) {
        if (wentDown.contains(key)) return false;
        if (down.erase(key)) wentUp.insert(key);
        return true;
    }

    // Text fields write what was typed in a frame before they look at keys. So what is typed after a key that edits the
    // text belongs to the next frame.
    bool Type(const std::string& typed) {
        // After typing "ab", backspace and "c", this frame has "ab" and the backspace, which
        // leaves "a"; "c" follows in the next frame. Together they would give "abc" and then "ab".
        for (const std::string_view key :
             {"backspace", "delete", "left", "right", "home", "end", "escape", "return", "keypad enter"})
            if (wentDown.contains(key)) return false;
        text += typed;
        return true;
    }

    // Relies on Ended and Cancelled being the last values of TouchPhase.
    static bool HasEnded(const Touch& touch) { return touch.phase >= TouchPhase::Ended; }
    Touch* FindTouch(int finger) {
        auto found = std::find_if(touches.begin(), touches.end(), [&](Touch& touch) { return touch.finger == finger; });
        return found == touches.end() ? nullptr : &*found;
    }

    // A second beginning of a touch that is still going on is ignored. If the old touch with this
    // id has just ended, the new one waits until BeginFrame has removed it.
    bool BeginTouch(int finger, const Vector2& position) {
        if (Touch* touch = FindTouch(finger)) return !HasEnded(*touch);
        if (!pointingFinger) {
            if (!Press(std::string(POINTER))) return false;
            pointingFinger = finger;
            // Set directly, because MovePointer would refuse a new position now that the button
            // went down in this frame. When the pointing finger lifts, fingers already touching
            // don't take over; the next touch to begin does.
            pointer = position;
        }
        touches.push_back({finger, position, {}, TouchPhase::Began});
        return true;
    }
    bool MoveTouch(int finger, const Vector2& position) {
        Touch* touch = FindTouch(finger);
        // Returning true drops a report about an unknown or ended touch. With false, it could
        // block the queue for good.
        if (!touch || HasEnded(*touch) || position == touch->position) return true;
        if (touch->phase == TouchPhase::Began) return false;
        touch->phase = TouchPhase::Moved;
        // Several moves in one frame add up: from x = 0 to 3 and then to 5 gives a movement of 3 +
        // 2 = 5.
        touch->movement += position - touch->position;
        touch->position = position;
        if (pointingFinger == finger) pointer = position;
        return true;
    }
    bool EndTouch(int finger, TouchPhase end) {
        Touch* touch = FindTouch(finger);
        if (!touch || HasEnded(*touch)) return true;
        // A short tap thus shows Began in one frame and its end in the next.
        if (touch->phase == TouchPhase::Began) return false;
        if (pointingFinger == finger) {
            if (!Release(std::string(POINTER))) return false;
            pointingFinger.reset();
        }
        touch->phase = end;
        return true;
    }
};

void Add(State::Change change) {
    State::Get().changes.push_back(std::move(change));
}

}  // namespace

bool WentDown(std::string_view key) {
    return State::Get().Has(State::Get().wentDown, key);
}
bool IsDown(std::string_view key) {
    return State::Get().Has(State::Get().down, key);
}
bool WentUp(std::string_view key) {
    return State::Get().Has(State::Get().wentUp, key);
}
void NameButton(std::string name, std::vector<std::string> keys) {
    State::Get().buttons[std::move(name)] = std::move(keys);
}

Vector2 PointerPosition() {
    return State::Get().pointer;
}
float Wheel() {
    return State::Get().wheel;
}
// The reference shows the live list, which the next BeginFrame changes; copy what has to last
// longer.
const std::vector<Touch>& Touches() {
    return State::Get().touches;
}
bool HasTouchScreen() {
    return State::Get().hasTouchScreen;
}
const std::string& TypedText() {
    return State::Get().text;
}

bool IsCursorVisible() {
    return State::Get().isCursorVisible;
}
void SetCursorVisible(bool visible) {
    State::Get().isCursorVisible = visible;
}
bool IsCursorLocked() {
    return State::Get().isCursorLocked;
}
void SetCursorLocked(bool locked) {
    State::Get().isCursorLocked = locked;
}

void Press(std::string_view key) {
    // The key is copied into a string, because the caller's view may be gone when the change is
    // applied.
    Add([key = std::string(key)](State& state) { return state.Press(key); });
}
void Release(std::string_view key) {
    Add([key = std::string(key)](State& state) { return state.Release(key); });
}
void MovePointer(const Vector2& position) {
    Add([=](State& state) { return state.MovePointer(position); });
}
void TurnWheel(float steps) {
    Add([=](State& state) {
        state.wheel += steps;
        return true;
    });
}
void Type(std::string_view text) {
    Add([text = std::string(text)](State& state) { return state.Type(text); });
}
void BeginTouch(int finger, const Vector2& position) {
    Add([=](State& state) { return state.BeginTouch(finger, position); });
}
void MoveTouch(int finger, const Vector2& position) {
    Add([=](State& state) { return state.MoveTouch(finger, position); });
}
void EndTouch(int finger) {
    Add([=](State& state) { return state.EndTouch(finger, TouchPhase::Ended); });
}
// Cancelling the pointing finger's touch also releases POINTER, so to code that asks for keys it
// looks like a normal release.
void CancelTouch(int finger) {
    Add([=](State& state) { return state.EndTouch(finger, TouchPhase::Cancelled); });
}
void SetHasTouchScreen(bool has) {
    State::Get().hasTouchScreen = has;
}

}  // namespace engine::Input
