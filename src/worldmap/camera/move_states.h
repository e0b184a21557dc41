// The states of the world map's camera: one for each way in which it moves. One state is active at a time.
#pragma once

#include "engine/transform.h"
#include "worldmap/camera/zooming.h"

namespace Client {

class WorldMapCameraState {
public:
    using Vector2 = base::Vector2;
    using Vector3 = base::Vector3;

    explicit WorldMapCameraState(WorldMapCameraZooming& context) : context_(&context) {}
    virtual ~WorldMapCameraState() = default;

    virtual void Start() { isFinished_ = false; }
    virtual void Update() {}  // every frame, unless a battle has the camera
    virtual void Stop();
    bool IsStopped() const { return isFinished_; }
    virtual bool Zooms() const { return false; }

    base::Event<> OnFinish;  // called once, when the state stops

protected:
    WorldMapCameraZooming& Context() const { return *context_; }
    const Vector3& Target() const { return context_->GetTransform().Position(); }
    void Finish();  // stops and returns to the normal state

private:
    base::Ref<WorldMapCameraZooming> context_;
    bool isFinished_ = false;
};

// Leaves the camera where it is.
class WorldMapCameraNormal final : public WorldMapCameraState {
public:
    using WorldMapCameraState::WorldMapCameraState;
};

// Places the camera anew in every frame, because the zoom value may change at any time.
class WorldMapCameraFollowTarget final : public WorldMapCameraState {
public:
    using WorldMapCameraState::WorldMapCameraState;
    void Start() override;
    void Update() override { Context().AdjustCamera(); }
};

class WorldMapCameraMoveImmediately final : public WorldMapCameraState {
public:
    WorldMapCameraMoveImmediately(WorldMapCameraZooming& context, const Vector3& targetPos)
        : WorldMapCameraState(context), targetPos_(targetPos) {}
    void Start() override;

private:
    Vector3 targetPos_;
};

class WorldMapCameraMoveLerp final : public WorldMapCameraState {
public:
    WorldMapCameraMoveLerp(WorldMapCameraZooming& context, const Vector3& pos, float totalTime)
        : WorldMapCameraState(context), oldPos_(Target()), targetPos_(pos), totalTime_(totalTime) {}
    void Update() override;

private:
    Vector3 oldPos_, targetPos_;
    float totalTime_, usedTime_ = 0;
};

class WorldMapCameraMoveAccelerate final : public WorldMapCameraState {
public:
    WorldMapCameraMoveAccelerate(WorldMapCameraZooming& context, const Vector3& targetPos, float beginSpeed,
                                 float endSpeed, float accelerate)
        : WorldMapCameraState(context),
          targetPos_(targetPos),
          beginSpeed_(beginSpeed),
          endSpeed_(endSpeed),
          accelerate_(accelerate) {}
    void Start() override;
    void Update() override;

private:
    Vector3 targetPos_, moveDirection_{0, 0, 0};
    float beginSpeed_, endSpeed_, accelerate_;
    float currentSpeed_ = 0;
};

// Lets the camera glide on after a drag until its speed has died away.
class WorldMapCameraMoveBuffer final : public WorldMapCameraState {
public:
    WorldMapCameraMoveBuffer(WorldMapCameraZooming& context, const Vector3& moveDirection, float speed,
                             float dampFactor)
        : WorldMapCameraState(context), moveDirection_(moveDirection), currentSpeed_(speed), dampFactor_(dampFactor) {}
    void Update() override;

private:
    Vector3 moveDirection_;
    float currentSpeed_, dampFactor_;
};

// Zooms in and shows a point of the world at a given place of the viewport. Remembers where the camera was.
class WorldMapCameraFeature final : public WorldMapCameraState {
public:
    static constexpr float LerpRate = 4;
    WorldMapCameraFeature(WorldMapCameraZooming& context, const Vector3& featurePosition, const Vector3& viewPortOffset)
        : WorldMapCameraState(context), featurePosition_(featurePosition), viewPortOffset_(viewPortOffset) {}
    void Start() override;
    void Update() override;
    bool Zooms() const override { return true; }

    float ReturnValue() const { return returnValue_; }
    const Vector3& ReturnPosition() const { return returnPosition_; }

private:
    Vector3 featurePosition_, viewPortOffset_;
    float returnValue_ = 0;
    Vector3 returnPosition_{0, 0, 0};
};

// Returns the camera to where it was before WorldMapCameraFeature. If this state is stopped on the way, the camera
// jumps there.
class WorldMapCameraUnFeature final : public WorldMapCameraState {
public:
    static constexpr float LerpRate = 6;
    WorldMapCameraUnFeature(WorldMapCameraZooming& context, float targetValue, const Vector3& targetPosition)
        : WorldMapCameraState(context), targetValue_(targetValue), targetPosition_(targetPosition) {}
    void Start() override;
    void Update() override;
    void Stop() override;
    bool Zooms() const override { return true; }

private:
    float targetValue_;
    Vector3 targetPosition_;
};

}  // namespace Client
