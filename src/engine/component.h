// Components give a scene object its behaviour.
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
    const std::string& Name() const;                      // the name of its object
    const base::Type& GetType() const { return *type_; }  // the most derived class
    std::string ClassName() const;
    // Calls OnDisable and OnDestroy if they are due; from then on, every Ref to the component reads as nullptr.
    // Fails for a transform, which goes only with its object.
    void Destroy();

    // IsEnabled is the component's own switch. The component runs (IsActiveAndEnabled) while that is on and its object
    // is active in its tree.
    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const { return stage_ == Stage::Enabled || stage_ == Stage::Started; }

    // A routine runs to its first wait inside this call. It survives disabling of the component, and ends with the
    // component or when its object is deactivated.
    void StartRoutine(Routine routine);
    void StopRoutines();
    // Runs `call` after so many scaled seconds, never inside CallLater itself. Only CancelLater and destruction prevent
    // it.
    void CallLater(float seconds, base::Callback<void()> call);
    void CancelLater(const base::Callback<void()>& call);

protected:
    // Called when the component is added to its object, even an inactive one or a template: the place to add other
    // components that it needs. Clones don't get this call, as those components are cloned, too.
    virtual void OnAttach() {}

    // A class overrides the callbacks that it needs; the others cost nothing. None of them comes before the object is
    // active for the first time, and OnDestroy comes only after OnCreate.
    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}  // once, after OnEnable, before the next stage of the frame begins (Engine::Stage)
    virtual void OnUpdate() { Decline(UPDATE); }
    virtual void OnFixedUpdate() { Decline(FIXED_UPDATE); }
    virtual void OnLateUpdate() { Decline(LATE_UPDATE); }
    virtual void OnFollow() { Decline(FOLLOW); }  // by then, everything outside canvases is in its place
    virtual void OnGui() { Decline(GUI); }
    virtual void OnPause(bool paused) { (void)paused; }
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

private:
    friend class FrameLoop;
    friend class SceneObject;

    enum Pass { UPDATE, FIXED_UPDATE, LATE_UPDATE, FOLLOW, GUI, PASS_COUNT };
    // Takes the component off the pass's list for good. Called by the pass's callback unless a class overrides it.
    void Decline(Pass pass);

    // A component runs while it is Enabled or Started. Disabled means that OnStart has come before and won't come
    // again.
    enum class Stage : uint8_t { New, Created, Enabled, Started, Disabled, Ending, Ended };
    enum class Cause : uint8_t { ObjectIsActive, SwitchedOn, FrameBegins, SwitchedOff, End };
    struct Step;
    void Take(Cause cause);  // changes the stage and calls the matching callback, unless the cause changes nothing

    void FollowObject();                          // calls OnCreate, OnEnable and OnDisable if they are due
    std::unique_ptr<Component> MakeSame() const;  // a new component of the same class
    void Finish();                                // calls OnDisable and OnDestroy if they are due

    SceneObject* object_ = nullptr;
    const base::Type* type_ = nullptr;
    Stage stage_ = Stage::New;
    bool enabled_ = true;
    bool hasRoutines_ = false;
    uint8_t declined_ = 0;
    int places_[PASS_COUNT] = {-1, -1, -1, -1, -1};  // its indices in the lists of FrameLoop; -1: not listed
};

// Assigns a new value to a field and then calls `mark`, which marks what depends on the field as outdated. Does nothing
// when the value is the same or contains NaN.
template <class T, class Mark, class... Self>
void Change(T& part, std::type_identity_t<T> value, Mark mark, Self... self) {
    if (part == value || !base::IsNumber(value)) return;
    part = std::move(value);
    std::invoke(mark, self...);
}

// dynamic_cast with a cache for each class, because objects are searched for components all the time.
template <class T>
T* As(Component& component) {
    if constexpr (std::is_base_of_v<T, Component>) {
        return &component;
    } else {
        constexpr ptrdiff_t UNKNOWN = PTRDIFF_MAX, NONE = PTRDIFF_MIN;
        static std::vector<ptrdiff_t> offsets;  // of T within the component, by the id of the component's class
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
