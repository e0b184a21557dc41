// What a script uses a control through: it has listeners of its own and knows what the control doesn't.
#pragma once

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "engine/scene_object.h"

namespace XUI {

// The control's own events hold it: it serves until it is released or the control goes, even when the script has
// forgotten it. A class derived from this says what it wraps (KIND), listens to the control (Listen), has all others
// stop listening to that (Silence), and lets go of what scripts have given it (Forget).
template <class Self, class Control>
class Wrapper : public std::enable_shared_from_this<Self> {
public:
    // None, with a warning, without a control.
    static std::shared_ptr<Self> Create(Control* control) {
        if (!control) {
            base::log::Warning(base::Format("XUIWarning: Create {0} using null!", Self::KIND));
            return nullptr;
        }
        auto wrapper = std::make_shared<Self>();
        wrapper->Init(control);
        return wrapper;
    }
    // Nobody listens any more, neither to it nor to the control.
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
        if (const base::Ref<Control> control = std::exchange(control_, nullptr)) Own().Silence(*control);
        Own().Forget();
    }
    const base::Ref<Control>& Get() const { return control_; }

    static void Describe(base::TypeBuilder<Self>& type) {
        type.function("Create", &Self::Create).function("Release", &Self::Release);
        type.property("gameObject", [](const Self& self) { return self.Get() ? &self.Get()->GetObject() : nullptr; });
        type.property("transform", [](const Self& self) { return self.Get() ? &self.Get()->GetTransform() : nullptr; });
    }

protected:
    void Silence(Control&) {}
    void Forget() {}

    // For the callbacks that it gives to the control: with the last of them it forgets the script's functions, which
    // mostly know the wrapper themselves, so that neither would ever go.
    std::shared_ptr<Self> Held() {
        std::shared_ptr<Self> held(&Own(), [self = this->shared_from_this()](Self*) mutable {
            const auto last = std::move(self);          // `held_` would keep it
            if (last->held_.expired()) last->Forget();  // otherwise it listens again already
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
