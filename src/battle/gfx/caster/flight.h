// Trajectories of flying effects.
#pragma once

#include "base/maths.h"
#include "config/tables/Constant.h"

namespace Client::GFXProcessor::GFXCaster {

// Positions and directions are in world space.
struct Flight {
    GameConfiguration::Constant::FlyTrailType trail;
    float speed;
    float acceleration;
    float turn;    // rotation of the curve about the straight line to the target, in degrees
    float height;  // of the curve above that line
    base::Vector3 start;

    // In this frame
    float time;  // seconds since the start
    float deltaTime;
    base::Vector3 position;
    base::Vector3 forward;
    std::optional<base::Vector3> target;  // may move; without a target, the effect flies straight on and never arrives
};

struct FlightStep {
    base::Vector3 position;
    bool hasArrived = false;
};

// Not for FlyTrailType::None: such an effect moves along with its caster.
FlightStep Fly(const Flight& flight);

}  // namespace Client::GFXProcessor::GFXCaster
