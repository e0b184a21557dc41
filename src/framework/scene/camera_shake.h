// Shakes cameras through their view matrices. Their transforms stay as they are.
#pragma once

#include <list>

#include "engine/engine.h"
#include "engine/graphics/camera.h"
#include "engine/routine.h"

namespace Framework {

struct ShakeSettings {
    int numberOfShakes = 2;                 // cycles
    base::Vector3 shakeAmount{0, 1, 0};     // along the camera's axes, multiplied by distance
    base::Vector3 rotationAmount{0, 0, 0};  // degrees
    float distance = 0.1f;
    float speed = 50;             // radians per second of scaled time
    float decay = 0.2f;           // fraction of the strength that is lost with each cycle
    bool ignoreTimeScale = true;  // otherwise the strength is multiplied by the time scale at the shake's start
};

// Simultaneous shakes of one camera are averaged.
class MBCameraShake final : public engine::Component, public ShakeSettings {
public:
    // The component that was enabled last; null before the first one.
    static base::Ref<MBCameraShake>& instance() { return engine::Current().Service<base::Ref<MBCameraShake>>(); }

    // If empty, enabling the component adds the camera on its object, or else the main camera.
    std::vector<base::Ref<engine::Camera>> cameras;
    float startTime = 0;  // seconds from enabling the component to the shake

    base::Event<> cameraShakeStarted;        // when a shake starts and none was running
    base::Event<> allCameraShakesCompleted;  // each time a camera's last running shake ends
    // Raised for each camera when a shake with the component's own settings ends. Calls only the listeners that were
    // registered when the shake started.
    base::Event<> cameraShakeCompleteCallback;

    // Shakes with these settings, which the object's component keeps. The component is added if there is none.
    static MBCameraShake& Begin(engine::SceneObject& object, float startTime, const ShakeSettings& settings,
                                base::Callback<void()> callback = nullptr);

    void DoShake();
    void DoShake(const ShakeSettings& settings, base::Callback<void()> callback = nullptr);

    // Ends all shakes at once, or fades them out over `time` seconds. No event is raised. Both do nothing if no shake
    // is running or a fade-out has begun.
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
    using Offsets = std::list<Offset>;  // one for each shake of a camera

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
