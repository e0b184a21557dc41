/*
 * Drives the life of a component through a table of transitions. Changes of its switch, its object
 * or the frame arrive as causes in Take, which moves the stage on, keeps FrameLoop's lists in step
 * and calls the matching callback. A cause without a transition from the present stage does
 * nothing, so callers may report the same state repeatedly.
 */
#include "engine/component.h"

#include "base/class_name.h"
#include "engine/frame_loop.h"

namespace engine {

DESCRIBE(Component, "Component") {
    MEMBERS(Destroy);
    type.property("enabled", &Component::IsEnabled, &Component::SetEnabled);
    type.property("isActiveAndEnabled", &Component::IsActiveAndEnabled);
    type.property("name", &Component::Name).property("object", &Component::GetObject);
    type.property("transform", &Component::GetTransform);
}

Transform& Component::GetTransform() const {
    return object_->GetTransform();
}
const std::string& Component::Name() const {
    return object_->Name();
}

std::string Component::ClassName() const {
    // A class without a description is named after its C++ runtime type instead.
    if (type_->IsDescribed()) return type_->Name();
    return base::ClassName(typeid(*this));
}

std::unique_ptr<Component> Component::MakeSame() const {
    if (!type_->make) throw std::logic_error(ClassName() + " is not described, so it can't be cloned");
    return std::unique_ptr<Component>(static_cast<Component*>(type_->make()));
}

// A transition in the life of a component: in the stage `from`, `cause` leads to the stage `to` and calls `callback`.
struct Component::Step {
    Stage from;
    Cause cause;
    Stage to;
    const char* name;
    void (Component::*callback)();
};

void Component::Take(Cause cause) {
    using enum Stage;
    using enum Cause;
    // A component that is switched off before its first OnStart goes back to Created, so OnStart
    // is still due when it is switched on again. After OnStart it alternates between Started and
    // Disabled, and OnStart isn't repeated.
    static constexpr Step STEPS[] = {
        {New, ObjectIsActive, Created, "OnCreate", &Component::OnCreate},
        {Created, SwitchedOn, Enabled, "OnEnable", &Component::OnEnable},
        {Enabled, FrameBegins, Started, "OnStart", &Component::OnStart},
        {Enabled, SwitchedOff, Created, "OnDisable", &Component::OnDisable},
        {Started, SwitchedOff, Disabled, "OnDisable", &Component::OnDisable},
        {Disabled, SwitchedOn, Started, "OnEnable", &Component::OnEnable},
        {Enabled, End, Ending, "OnDisable", &Component::OnDisable},
        {Started, End, Ending, "OnDisable", &Component::OnDisable},
        {Created, End, Ended, "OnDestroy", &Component::OnDestroy},
        {Disabled, End, Ended, "OnDestroy", &Component::OnDestroy},
        {Ending, End, Ended, "OnDestroy", &Component::OnDestroy},
    };
    // An index by stage and cause saves a search: components are created and destroyed by the thousand.
    static constexpr auto FOUND = [] {
        // There are 7 stages and 5 causes, so 35 entries. Pairs that STEPS doesn't name stay null,
        // such as Created with SwitchedOff. The sizes rely on End and Ended being the last
        // enumerators.
        std::array<std::array<const Step*, size_t(End) + 1>, size_t(Ended) + 1> found{};
        for (const Step& step : STEPS) found[size_t(step.from)][size_t(step.cause)] = &step;
        return found;
    }();
    const Step* step = FOUND[size_t(stage_)][size_t(cause)];
    if (!step) return;
    const bool ran = IsActiveAndEnabled();
    // The stage changes before the callback runs, so a callback that switches or destroys its own
    // component starts from the new stage and isn't called twice for one cause.
    stage_ = step->to;
    // Only steps that cross the border between running and not running touch the lists. Enabled to
    // Started is running on both sides, so neither call is made.
    if (ran && !IsActiveAndEnabled()) FrameLoop::Get().Leave(*this);
    if (!ran && IsActiveAndEnabled()) FrameLoop::Get().Join(*this);
    Guarded(*this, step->name, [&] { (this->*step->callback)(); });
}

void Component::SetEnabled(bool enabled) {
    enabled_ = enabled;
    FollowObject();
}

void Component::FollowObject() {
    // OnCreate needs only an active object: a component whose own switch is off gets it, too, but
    // not OnEnable.
    if (object_->IsActiveInTree()) Take(Cause::ObjectIsActive);
    // OnCreate may have switched the component or its object on or off. Then the nested call of this function has done
    // the rest already, and there is no step left.
    Take(enabled_ && object_->IsActiveInTree() ? Cause::SwitchedOn : Cause::SwitchedOff);
    if (hasRoutines_ && !object_->IsActiveInTree()) StopRoutines();
}

void Component::Finish() {
    if (stage_ >= Stage::Ending) return;
    // A running component takes two steps: Started to Ending with OnDisable, then Ending to Ended
    // with OnDestroy below. One in Created or Disabled skips this line and goes straight to Ended.
    if (IsActiveAndEnabled()) Take(Cause::End);
    if (hasRoutines_) StopRoutines();
    Take(Cause::End);
    stage_ = Stage::Ended;  // Take has no step for components that were never created
}

void Component::Destroy() {
    if (stage_ >= Stage::Ending || !IsAlive()) return;
    if (this == &GetTransform()) throw std::logic_error("The transform of " + Name() + " goes only with its object");
    // The callbacks run before EndLife, while Refs to the component still work. It isn't deleted
    // here but left to FrameLoop, so a component can destroy itself inside its own callback.
    Finish();
    EndLife();
    FrameLoop::Get().FreeDeadComponentsLater(*object_);
}

void Component::StartRoutine(Routine routine) {
    if (object_->IsActiveInTree() && stage_ < Stage::Ending)
        return FrameLoop::Get().StartRoutine(*this, std::move(routine));
    base::log::Error("A routine of " + ClassName() + " can't start: " + GetTransform().Path() + " is inactive");
}

void Component::StopRoutines() {
    if (std::exchange(hasRoutines_, false)) FrameLoop::Get().StopRoutines(*this);
}

void Component::CallLater(float seconds, base::Callback<void()> call) {
    FrameLoop::Get().CallLater(*this, seconds, std::move(call));
}
void Component::CancelLater(const base::Callback<void()>& call) {
    FrameLoop::Get().CancelLater(*this, call);
}

void Component::Decline(Pass pass) {
    // One bit for each pass: FOLLOW is 3, so it sets 1 << 3 = 8.
    declined_ |= 1 << pass;
    FrameLoop::Get().Drop(*this, pass);
}

}  // namespace engine
