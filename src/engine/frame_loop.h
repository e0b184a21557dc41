// Calls the components in each frame, runs their routines and delayed calls, and frees what was destroyed. For the
// engine itself: others use Component and SceneObject, and from here only LogEscaped.
#pragma once

#include "engine/engine.h"
#include "engine/routine.h"
#include "engine/scene_object.h"

namespace engine {

// To be called in a catch block: logs the text of the exception, and where it comes from.
void LogEscaped(const std::string& origin);
void LogEscaped(const Component& component, const char* callback);

template <class Call>
void Guarded(const Component& component, const char* callback, Call&& call) {
    try {
        call();
    } catch (...) {
        LogEscaped(component, callback);
    }
}

class FrameLoop {
public:
    explicit FrameLoop(Engine& engine);
    static FrameLoop& Get();

    // Join is called when a component begins to run, and Leave when it stops: in between, each frame calls its
    // callbacks. Drop ends the calls of a single callback, such as OnUpdate.
    void Join(Component& component);
    void Leave(Component& component);
    void Drop(Component& component, Component::Pass pass);

    void StartNew();
    void Pause(bool paused);

    void StartRoutine(Component& component, Routine routine);
    void StopRoutines(const Component& component);

    void CallLater(Component& component, float seconds, base::Callback<void()> call);
    void CancelLater(const Component& component, const base::Callback<void()>& call);

    // Destroyed objects may be in the middle of a callback, so their memory stays until the frame ends.
    void FreeLater(SceneObject& object) { deadObjects_.emplace_back(&object); }
    void FreeLater(std::unique_ptr<Component> component) { deadComponents_.push_back(std::move(component)); }
    void FreeDeadComponentsLater(SceneObject& object) { withDeadComponents_.push_back(&object); }
    void Free();

private:
    struct CallList {
        std::vector<Component*> components;  // nullptr in place of those that left
        size_t gaps = 0;
    };
    struct Running {
        Component* component;
        Routine routine;
        bool stopped = false;
    };
    struct Later {
        Component* component;
        double due;
        base::Callback<void()> call;
        uint64_t number;  // grows with each CallLater; orders calls that are due at the same time
    };

    // Calls the components in the order in which they joined. Those that join during a pass wait for the next one.
    template <class Call>
    void Run(Component::Pass pass, const char* callback, Call call);
    template <class Call>
    void Run(Running& running, Call resume);
    void RunRoutines(bool atEndOfFrame);
    void RunDueCalls();

    std::vector<Component*> new_;  // waiting for OnStart; those that were disabled meanwhile are skipped
    CallList lists_[Component::PASS_COUNT];
    std::vector<std::unique_ptr<Running>> routines_;
    std::vector<Later> calls_;
    uint64_t lastCall_ = 0;
    std::vector<SceneObject*> withDeadComponents_;
    std::vector<std::unique_ptr<Component>> deadComponents_;
    std::vector<std::unique_ptr<SceneObject>> deadObjects_;
};

}  // namespace engine
