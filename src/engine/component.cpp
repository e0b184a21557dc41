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
    if (type_->IsDescribed()) return type_->Name();
    return base::ClassName(typeid(*this));
}

std::unique_ptr<Component> Component::MakeSame() const {
    if (!type_->make) throw std::logic_error(ClassName() + " is not described, so it can't be cloned");
    return std::unique_ptr<Component>(static_cast<Component*>(type_->make()));
}

void Component::SetEnabled(bool enabled) {
    enabled_ = enabled;
    FollowObject();
}

void Component::FollowObject() {
    auto isActive = [this] { return object_->IsActiveInTree() && !finished_; };
    if (isActive() && !created_) {
        created_ = true;
        Guarded(*this, "OnCreate", [this] { OnCreate(); });
    }
    // Each of these callbacks may change the switches again, and has then already been followed by the other.
    const bool runs = enabled_ && isActive();
    if (runs && !running_) {
        running_ = true;
        FrameLoop::Get().Join(*this);
        Guarded(*this, "OnEnable", [this] { OnEnable(); });
    } else if (!runs && running_) {
        running_ = false;
        FrameLoop::Get().Leave(*this);
        Guarded(*this, "OnDisable", [this] { OnDisable(); });
    }
    if (hasRoutines_ && !isActive()) StopRoutines();
}

void Component::Finish() {
    if (std::exchange(finished_, true)) return;
    FollowObject();
    if (created_) Guarded(*this, "OnDestroy", [this] { OnDestroy(); });
}

void Component::Destroy() {
    if (finished_ || !IsAlive()) return;
    if (this == &GetTransform()) throw std::logic_error("The transform of " + Name() + " goes only with its object");
    Finish();
    EndLife();
    FrameLoop::Get().FreeDeadComponentsLater(*object_);
}

void Component::StartRoutine(Routine routine) {
    if (object_->IsActiveInTree() && !finished_) return FrameLoop::Get().StartRoutine(*this, std::move(routine));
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
    declined_ |= 1 << pass;
    FrameLoop::Get().Drop(*this, pass);
}

}  // namespace engine
