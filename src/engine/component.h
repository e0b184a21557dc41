// What gives a scene object its behaviour.
#pragma once

#include "base/describe.h"
#include "base/log.h"
#include "base/maths.h"

namespace engine {

using base::Ref;

class SceneObject;
class Transform;
class Routine;

class Component : public base::Living {
public:
    SceneObject& GetObject() const { return *object_; }
    Transform& GetTransform() const;
    const std::string& Name() const;                      // its object's
    const base::Type& GetType() const { return *type_; }  // as what it was added
    std::string ClassName() const;
    // Disables it, tells it, and every reference reads as missing. A transform goes only with its object.
    void Destroy();

    // The component's own switch, and whether it really runs: switched on, on an object that is active in its tree.
    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const { return stage_ == Stage::Enabled || stage_ == Stage::Started; }

    // Routines run to their first wait inside this call, survive disabling of the component, and end with the
    // component or when its object is deactivated.
    void StartRoutine(Routine routine);
    void StopRoutines();
    // Calls after so many scaled seconds, never inside this call. Only CancelLater and destruction prevent it.
    void CallLater(float seconds, base::Callback<void()> call);
    void CancelLater(const base::Callback<void()>& call);

protected:
    // As soon as it stands on its object, be it a template's or inactive: the place to add components that it needs.
    virtual void OnAttach() {}

    // In the order in which they come. A class overrides those that it needs; the others cost nothing. The first four
    // wait until the object is active; OnDestroy comes only where OnCreate came.
    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}  // before the next stage of the frame (engine/engine.h)
    virtual void OnUpdate() { Decline(UPDATE); }
    virtual void OnFixedUpdate() { Decline(FIXED_UPDATE); }
    virtual void OnLateUpdate() { Decline(LATE_UPDATE); }
    virtual void OnFollow() { Decline(FOLLOW); }  // everything else has its place by then
    virtual void OnGui() { Decline(GUI); }
    virtual void OnPause(bool paused) { (void)paused; }
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

private:
    friend class FrameLoop;
    friend class SceneObject;

    enum Pass { UPDATE, FIXED_UPDATE, LATE_UPDATE, FOLLOW, GUI, PASS_COUNT };
    // The base versions take the component off the list of those that are called.
    void Decline(Pass pass);

    // It runs while it is enabled or started. Disabled means that it has started before.
    enum class Stage : uint8_t { New, Created, Enabled, Started, Disabled, Ending, Ended };
    enum class Cause : uint8_t { ObjectIsActive, SwitchedOn, FrameBegins, SwitchedOff, End };
    struct Step;
    void Take(Cause cause);  // the step from its stage, if there is one, and its callback

    void FollowObject();                          // creates, enables or disables it as its object and its switch say
    std::unique_ptr<Component> MakeSame() const;  // of the same class
    void Finish();                                // disables it and tells it of its end, once

    SceneObject* object_ = nullptr;
    const base::Type* type_ = nullptr;
    Stage stage_ = Stage::New;
    bool enabled_ = true;
    bool hasRoutines_ = false;
    uint8_t declined_ = 0;
    int places_[PASS_COUNT] = {-1, -1, -1, -1, -1};  // in the lists of those that are called
};

// Sets part of something. When it is another value now, `mark` is called for what depends on it. What is no number
// changes nothing.
template <class T, class Mark, class... Self>
void Change(T& part, std::type_identity_t<T> value, Mark mark, Self... self) {
    if (part == value || !base::IsNumber(value)) return;
    part = std::move(value);
    std::invoke(mark, self...);
}

// What dynamic_cast says, remembered for each class: objects are asked for their components all the time.
template <class T>
T* As(Component& component) {
    if constexpr (std::is_base_of_v<T, Component>) {
        return &component;
    } else {
        constexpr ptrdiff_t UNKNOWN = PTRDIFF_MAX, NONE = PTRDIFF_MIN;
        static std::vector<ptrdiff_t> offsets;  // of T in the component, by the number of its class
        const size_t id = component.GetType().Id();
        if (id >= offsets.size()) offsets.resize(id + 1, UNKNOWN);
        char* const address = reinterpret_cast<char*>(&component);
        if (offsets[id] == UNKNOWN) {
            auto* found = dynamic_cast<T*>(&component);
            offsets[id] = found ? const_cast<char*>(reinterpret_cast<const char*>(found)) - address : NONE;
        }
        return offsets[id] == NONE ? nullptr : reinterpret_cast<T*>(address + offsets[id]);
    }
}

}  // namespace engine
