/*
 * Spins a wheel in phases: it speeds up, holds its speed, then slows down onto the target block
 * and reports the stop. Each phase is a state object whose Update works on the controller's shared
 * angle and speed and hands over to the next state when done. Angles are in degrees and grow
 * during a spin, while RotateWheel applies them negated to the transform.
 */
#include "utils/roulette_wheel.h"

#include "base/describe.h"
#include "engine/time.h"
#include "engine/transform.h"

namespace {

using Wheel = RouletteWheelController;

float Step() {
    return engine::Time::Delta();
}

class RouletteWheelConstantSpeedState final : public RouletteWheelBaseState {
public:
    explicit RouletteWheelConstantSpeedState(Wheel& wheel)
        : RouletteWheelBaseState(wheel), endAngle_(wheel.CurAngle + wheel.CurSpeed * wheel.constantSpeedTime) {}
    void Update() override {
        // The result is endAngle_ itself once that is reached, so the equality test below is
        // exact.
        context_.CurAngle = std::min(context_.CurAngle + context_.CurSpeed * Step(), endAngle_);
        context_.RotateWheel();
        if (context_.CurAngle == endAngle_) context_.SetDecelerateState();
    }

private:
    float endAngle_;
};

class RouletteWheelAccelerateState final : public RouletteWheelBaseState {
public:
    using RouletteWheelBaseState::RouletteWheelBaseState;
    void Enter() override {
        context_.CurSpeed = 0;
        context_.MeasureAcceleration();
    }
    void Update() override {
        context_.CurSpeed += context_.Accelerate * Step();
        const bool isFull = context_.CurSpeed >= context_.MaxSpeed;
        if (isFull) context_.CurSpeed = context_.MaxSpeed;
        // Summed steps miss the exact distance by an amount that depends on the frame rate, so the
        // phase's last step sets it outright.
        context_.CurAngle = isFull ? context_.accelerateAngle : context_.CurAngle + context_.CurSpeed * Step();
        context_.RotateWheel();
        if (isFull) context_.ChangeState(std::make_shared<RouletteWheelConstantSpeedState>(context_));
    }
};

class RouletteWheelDecelerateState final : public RouletteWheelBaseState {
public:
    RouletteWheelDecelerateState(Wheel& wheel, const base::Event<>& onStop)
        : RouletteWheelBaseState(wheel), onStop_(onStop) {}
    void Enter() override {
        const int anglePerBlock = context_.numOfBlocks > 0 ? 360 / context_.numOfBlocks : 0;
        // With 6 blocks of 60 degrees, block 1 gives 360 and block 3 gives 240.
        targetAngle_ = float(360 - anglePerBlock * (context_.targetBlockIndex - 1));
        // At least one more full turn.
        const float angle = std::fmod(context_.CurAngle, 360.0f);
        float distance = targetAngle_ - angle;
        // From angle 280, a target of 240 lies at -40 and becomes 680; a target of 300 lies at 20
        // and becomes 380.
        if (distance >= 0)
            distance += 360;
        else
            distance += 720;
        // Slowing evenly to zero covers half of speed times time, so 720 degrees in 4 seconds need
        // 360 per second at the start and an acceleration of -90. The speed held before is
        // replaced.
        context_.CurSpeed = 2 * distance / context_.decelerateTime;
        context_.Accelerate = -context_.CurSpeed / context_.decelerateTime;
    }
    void Update() override {
        context_.CurSpeed += context_.Accelerate * Step();
        if (context_.CurSpeed > 0) {
            context_.CurAngle += context_.CurSpeed * Step();
            return context_.RotateWheel();
        }
        context_.CurSpeed = 0;
        context_.CurAngle = targetAngle_;
        context_.RotateWheel();
        const base::Event<> onStop = onStop_;
        // Precedes the callbacks, so that a StartRotate called by one of them is not undone by the
        // change to the stationary state.
        context_.SetStationaryState();
        onStop();
    }
    void End() override {
        context_.CurSpeed = 0;
        context_.Accelerate = 0;
    }

private:
    base::Event<> onStop_;
    float targetAngle_ = 0;
};

}  // namespace

void RouletteWheelController::OnCreate() {
    numOfBlocks = 6;
    CurSpeed = CurAngle = 0;
    MeasureAcceleration();
    rouletteWheel_ = &GetTransform();
    stationaryState_ = std::make_shared<RouletteWheelBaseState>(*this);
    SetStationaryState();
}

void RouletteWheelController::OnStart() {
    // Kept for later spins, which works because its Enter computes the target and speeds anew.
    if (rouletteWheel_) decelerateState_ = std::make_shared<RouletteWheelDecelerateState>(*this, OnStop);
}

void RouletteWheelController::OnUpdate() {
    // The local pointer keeps the state alive while its Update replaces curState_.
    if (const RouletteWheelState state = curState_) state->Update();
}

void RouletteWheelController::MeasureAcceleration() {
    // Even acceleration covers half of top speed times time: 360 degrees in 2 seconds give a
    // MaxSpeed of 360 and an Accelerate of 180. accelerateTime must not be zero.
    MaxSpeed = 2 * accelerateAngle / accelerateTime;
    Accelerate = MaxSpeed / accelerateTime;
}

void RouletteWheelController::StartRotate() {
    ChangeState(std::make_shared<RouletteWheelAccelerateState>(*this));
}

void RouletteWheelController::ChangeState(RouletteWheelState newState) {
    if (!newState) return;
    if (const RouletteWheelState old = curState_) old->End();
    // Runs after the old state's End, which may zero the speed that Enter sets. curState_ changes
    // last, so a ChangeState called within Enter would be overwritten.
    newState->Enter();
    curState_ = std::move(newState);
}

void RouletteWheelController::RotateWheel() {
    if (!rouletteWheel_) return;
    const base::Vector3 euler = rouletteWheel_->Euler();
    rouletteWheel_->SetEuler({euler.x, euler.y, -CurAngle});
}

void RouletteWheelController::Clear() {
    OnStop.Clear();
    rouletteWheel_ = nullptr;
    curState_ = stationaryState_ = decelerateState_ = nullptr;
}

DESCRIBE(RouletteWheelBaseState, "RouletteWheelBaseState") {}

DESCRIBE(RouletteWheelController, "RouletteWheelController") {
    type.base<engine::Component>();
    type.field("numOfBlocks", &Wheel::numOfBlocks).field("targetBlockIndex", &Wheel::targetBlockIndex);
    type.field("accelerateAngle", &Wheel::accelerateAngle).field("accelerateTime", &Wheel::accelerateTime);
    type.field("constantSpeedTime", &Wheel::constantSpeedTime).field("decelerateTime", &Wheel::decelerateTime);
    // Writes the same field as accelerateAngle; MaxSpeed follows at the next MeasureAcceleration.
    type.property(
        "AccelerateAngle", [](Wheel& wheel) { return wheel.accelerateAngle; },
        [](Wheel& wheel, float angle) { wheel.accelerateAngle = angle; });
    type.field("MaxSpeed", &Wheel::MaxSpeed).field("CurSpeed", &Wheel::CurSpeed).field("CurAngle", &Wheel::CurAngle);
    type.field("Accelerate", &Wheel::Accelerate).event("OnStop", &Wheel::OnStop);
    type.method("StartRotate", &Wheel::StartRotate).method("SetDecelerateState", &Wheel::SetDecelerateState);
    type.method("SetStationaryState", &Wheel::SetStationaryState).method("ChangeState", &Wheel::ChangeState);
    type.method("RotateWheel", &Wheel::RotateWheel).method("Reset", &Wheel::Reset).method("Clear", &Wheel::Clear);
}
