// The paths on which effects fly.
#pragma once

#include "base/maths.h"
#include "config/tables/Constant.h"

namespace Client::GFXProcessor::GFXCaster {

// All places and directions are the world's.
struct Flight {
    GameConfiguration::Constant::FlyTrailType trail;
    float speed;
    float acceleration;
    float turn;    // of the curve about the straight line, in degrees
    float height;  // of the curve
    base::Vector3 start;

    // Now
    float time;  // since the start
    float deltaTime;
    base::Vector3 position;
    base::Vector3 forward;
    std::optional<base::Vector3> target;  // may move; without one it flies straight on and never arrives
};

struct FlightStep {
    base::Vector3 position;
    bool hasArrived = false;
};

// For all trails but None, which stays with the one who casts.
FlightStep Fly(const Flight& flight);

}  // namespace Client::GFXProcessor::GFXCaster
