// Base of the wrappers through which scripts use controls. A wrapper has its own listeners, and state that the control
// itself lacks.
#pragma once

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "engine/scene_object.h"

namespace XUI {

// A wrapper that listens to its control is owned by the control's events: it works until it is released or the control
// is destroyed, even if the script drops it. A derived class names what it wraps (KIND), adds its listeners to the
// control (Listen), removes all listeners from the control (RemoveListeners), and drops what scripts have set (Forget).
template <class Self, class Control>
class Wrapper : public std::enable_shared_from_this<Self> {
public:
    // Null, with a warning, if there is no control.
    static std::shared_ptr<Self> Create(Control* control) {
        if (!control) {
            base::log::Warning(base::Format("XUIWarning: Create {0} using null!", Self::KIND));
            return nullptr;
        }
        auto wrapper = std::make_shared<Self>();
        wrapper->Init(control);
        return wrapper;
    }
    // Removes all listeners from the wrapper and from the control.
    static void Release(const std::shared_ptr<Self>& wrapper) {
        if (wrapper) wrapper->Fini();
    }

    void Init(Control* control) {
        if (control && control == control_.Get()) return;
        Fini();
        control_ = control;
        if (control) Own().Listen(*control);
    }
    void Fini() {
        if (const base::Ref<Control> control = std::exchange(control_, nullptr)) Own().RemoveListeners(*control);
        Own().Forget();
    }
    const base::Ref<Control>& Get() const { return control_; }

    static void Describe(base::TypeBuilder<Self>& type) {
        type.function("Create", &Self::Create).function("Release", &Self::Release);
        type.property("gameObject", [](const Self& self) { return self.Get() ? &self.Get()->GetObject() : nullptr; });
        type.property("transform", [](const Self& self) { return self.Get() ? &self.Get()->GetTransform() : nullptr; });
    }

protected:
    void RemoveListeners(Control&) {}
    void Forget() {}

    // Returns the wrapper as the owner of the callbacks that it adds to the control. When the last callback is gone,
    // the wrapper drops the script's functions: they usually refer to the wrapper, and the cycle would keep both alive.
    std::shared_ptr<Self> Held() {
        std::shared_ptr<Self> held(&Own(), [self = this->shared_from_this()](Self*) mutable {
            // `held_`, though weak, keeps this deleter in memory: a `self` left in it would keep the wrapper alive.
            const auto last = std::move(self);
            if (last->held_.expired()) last->Forget();  // otherwise it listens to another control already
        });
        held_ = held;
        return held;
    }

private:
    Self& Own() { return static_cast<Self&>(*this); }

    base::Ref<Control> control_;
    std::weak_ptr<Self> held_;
};

}  // namespace XUI
