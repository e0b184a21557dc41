// A prize wheel: it speeds up, turns for a while, and comes to rest on the chosen block.
#pragma once

#include "base/callback.h"
#include "engine/component.h"

class RouletteWheelController;

class RouletteWheelBaseState : public std::enable_shared_from_this<RouletteWheelBaseState> {
public:
    explicit RouletteWheelBaseState(RouletteWheelController& context) : context_(context) {}
    virtual ~RouletteWheelBaseState() = default;
    virtual void Enter() {}
    virtual void Update() {}
    virtual void End() {}

protected:
    RouletteWheelController& context_;
};
using RouletteWheelState = std::shared_ptr<RouletteWheelBaseState>;

class RouletteWheelController : public engine::Component {
public:
    int numOfBlocks = 6;
    int targetBlockIndex = 0;  // counts from 1
    float accelerateAngle = 360;
    float accelerateTime = 1;
    float constantSpeedTime = 2;
    float decelerateTime = 1;
    base::Event<> OnStop;  // calls only handlers that were added before the wheel's first frame

    // In degrees and seconds.
    float MaxSpeed = 0, CurSpeed = 0, CurAngle = 0, Accelerate = 0;

    void StartRotate();
    void SetDecelerateState() { ChangeState(decelerateState_); }
    void SetStationaryState() { ChangeState(stationaryState_); }
    void ChangeState(RouletteWheelState newState);
    void RotateWheel();  // turns the object to the current angle, clockwise
    void Reset() { CurAngle = 0; }
    void Clear();  // the wheel can't be turned afterwards
    void MeasureAcceleration();

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    base::Ref<engine::Transform> rouletteWheel_;
    RouletteWheelState curState_, stationaryState_, decelerateState_;
};
