// What gives a scene object its behaviour.
#pragma once

#include "base/describe.h"

namespace engine {

using base::Ref;

class SceneObject;
class Transform;
class Routine;

class Component : public base::Living {
public:
    SceneObject& GetObject() const { return *object_; }
    Transform& GetTransform() const;
    const std::string& Name() const;

    // The component's own switch, and whether it really runs: switched on, on an object that is active in its tree.
    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;

    // Routines run to their first wait inside this call, survive disabling of the component, and end with the
    // component or when its object is deactivated.
    void StartRoutine(Routine routine);
    void StopRoutines();
    // Calls after so many scaled seconds, never inside this call.
    void CallLater(float seconds, base::Callback<void()> call);
    void CancelLater(const base::Callback<void()>& call);

protected:
    // In the order in which they come. A class overrides those that it needs; the others cost nothing.
    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}  // before the first update
    virtual void OnUpdate() { Decline(UPDATE); }
    virtual void OnFixedUpdate() { Decline(FIXED_UPDATE); }
    virtual void OnLateUpdate() { Decline(LATE_UPDATE); }
    virtual void OnGui() { Decline(GUI); }
    virtual void OnPause(bool paused) { (void)paused; }
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

private:
    friend class SceneObject;
    friend class FrameLoop;
    enum Callback : uint8_t { UPDATE = 1, FIXED_UPDATE = 2, LATE_UPDATE = 4, GUI = 8 };
    // The base versions take the component off the list of those that are called.
    void Decline(Callback callback) { declined_ |= callback; }

    SceneObject* object_ = nullptr;
    bool enabled_ = true;
    bool running_ = false;  // between OnEnable and OnDisable
    bool created_ = false;
    bool started_ = false;
    uint8_t declined_ = 0;
};

}  // namespace engine
