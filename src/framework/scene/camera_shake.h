// Shakes what cameras see. The cameras themselves stay where they are.
#pragma once

#include <list>

#include "engine/engine.h"
#include "engine/graphics/camera.h"
#include "engine/routine.h"

namespace Framework {

struct ShakeSettings {
    int numberOfShakes = 2;                 // cycles
    base::Vector3 shakeAmount{0, 1, 0};     // along the camera's axes, times the distance
    base::Vector3 rotationAmount{0, 0, 0};  // degrees
    float distance = 0.1f;
    float speed = 50;             // radians of scaled time's seconds
    float decay = 0.2f;           // part of its strength that it loses with each cycle
    bool ignoreTimeScale = true;  // otherwise a slow game shakes less
};

// Several shakes of one camera make one, their mean.
class MBCameraShake final : public engine::Component, public ShakeSettings {
public:
    // The one enabled last; there is none before the first.
    static base::Ref<MBCameraShake>& instance() { return engine::Current().Service<base::Ref<MBCameraShake>>(); }

    // The camera beside it, or else the main camera, when none are given.
    std::vector<base::Ref<engine::Camera>> cameras;
    float startTime = 0;  // seconds from enabling to the shake

    base::Event<> cameraShakeStarted;           // from rest
    base::Event<> allCameraShakesCompleted;     // of one camera
    base::Event<> cameraShakeCompleteCallback;  // of one shake; read when it starts

    // Shakes with these values, through the object's component.
    static MBCameraShake& Begin(engine::SceneObject& object, float startTime, const ShakeSettings& settings,
                                base::Callback<void()> callback = nullptr);

    void DoShake();
    void DoShake(const ShakeSettings& settings, base::Callback<void()> callback = nullptr);

    // At once, or back to rest over so many seconds. No event is raised. Both do nothing at rest.
    void DoCancelShake();
    void DoCancelShake(float time);
    static void CancelShake() { instance()->DoCancelShake(); }
    static void CancelShake(float time) { instance()->DoCancelShake(time); }

    bool IsShaking() const { return shaking_; }
    bool IsCancelling() const { return cancelling_; }
    static bool isShaking() { return instance()->IsShaking(); }
    static bool isCancelling() { return instance()->IsCancelling(); }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { Rest(); }

private:
    struct Offset {
        base::Vector3 position{0, 0, 0};
        base::Quaternion rotation;
    };
    using Offsets = std::list<Offset>;  // of the shakes of one camera

    void Start(const ShakeSettings& settings, const base::Event<>& completed);
    engine::Routine Shake(base::Ref<engine::Camera> camera, base::Vector3 signs, ShakeSettings settings,
                          base::Event<> completed);
    engine::Routine Calm(float time);
    void Rest();
    void Release();
    static Offset Mean(const Offsets& offsets);
    static void Apply(engine::Camera& camera, const Offset& offset);

    std::map<engine::Camera*, Offsets> offsets_;
    bool shaking_ = false;
    bool cancelling_ = false;
};

}  // namespace Framework
