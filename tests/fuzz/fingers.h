// The fingers on the screen, by number. Impossible events are ignored: a finger that is down can't touch again, and
// only one that is down can move, lift or be cancelled.
#pragma once

#include <set>

#include "engine/input.h"

namespace fuzz {

class Fingers {
public:
    void Touch(int finger, base::Vector2 place) {
        if (down_.insert(finger).second) engine::Input::BeginTouch(finger, place);
    }
    void Move(int finger, base::Vector2 place) {
        if (down_.contains(finger)) engine::Input::MoveTouch(finger, place);
    }
    void Lift(int finger) {
        if (down_.erase(finger)) engine::Input::EndTouch(finger);
    }
    void Cancel(int finger) {
        if (down_.erase(finger)) engine::Input::CancelTouch(finger);
    }
    void LiftAll() {
        while (!down_.empty()) Lift(*down_.begin());
    }

private:
    std::set<int> down_;
};

}  // namespace fuzz
