/*
 * Runs the components' callbacks, routines and delayed calls as steps that the constructor adds to
 * the engine's frame. A new component waits in new_ until StartNew starts it; then Join gives it a
 * place in the list of each callback, and Leave or Drop empties that place. Callbacks can change
 * these lists while they are being run, so components and routines are first blanked or marked and
 * erased later. An exception from a pass, a routine or a delayed call is logged and doesn't keep
 * the others from running. Free comes in the removal step and releases what was destroyed.
 */
#include "engine/frame_loop.h"

#include "engine/scene.h"
#include "engine/time.h"

namespace engine {

void LogEscaped(const std::string& origin) {
    std::string text = "unknown exception";
    try {
        // Throws the current exception again to find out its type. Outside a catch block there is
        // none, and this would end the program.
        throw;
    } catch (const std::exception& error) {
        text = error.what();
    } catch (...) {
    }
    base::log::Write(base::LogLevel::Exception, text + " (" + origin + ")");
}

void LogEscaped(const Component& component, const char* callback) {
    LogEscaped(callback + (" of " + component.ClassName()) + " on " + component.GetTransform().Path());
}

FrameLoop& FrameLoop::Get() {
    return Current().Service<FrameLoop>();
}

FrameLoop::FrameLoop(Engine& engine) {
    using Stage = Engine::Stage;
    auto call = [&](Stage stage, Component::Pass pass, const char* callback, void (Component::*method)()) {
        // The steps run long after the constructor has returned, so they hold copies of its
        // arguments rather than references.
        engine.AddStep(stage, [=, this] { Run(pass, callback, [=](Component& component) { (component.*method)(); }); });
    };
    call(Stage::Fixed, Component::FIXED_UPDATE, "OnFixedUpdate", &Component::OnFixedUpdate);
    call(Stage::Update, Component::UPDATE, "OnUpdate", &Component::OnUpdate);
    engine.AddStep(Stage::Routines, [this] {
        RunRoutines(false);
        RunDueCalls();
    });
    call(Stage::LateUpdate, Component::LATE_UPDATE, "OnLateUpdate", &Component::OnLateUpdate);
    call(Stage::Follow, Component::FOLLOW, "OnFollow", &Component::OnFollow);
    call(Stage::Gui, Component::GUI, "OnGui", &Component::OnGui);
    engine.AddStep(Stage::EndOfFrame, [this] { RunRoutines(true); });
    engine.AddStep(Stage::Removal, [this] { Free(); });
}

void FrameLoop::Join(Component& component) {
    // A component that is still Enabled is only queued. StartNew calls Join again after starting
    // it, and then it gets its places in the lists.
    if (component.stage_ == Component::Stage::Enabled) return new_.push_back(&component);
    for (int pass = 0; pass < Component::PASS_COUNT; ++pass) {
        // Skips callbacks that already have a place, so joining twice does no harm, and those
        // whose bit is set in declined_: pass 2 is tested with the bit of value 4.
        if (component.places_[pass] >= 0 || component.declined_ & 1 << pass) continue;
        component.places_[pass] = int(lists_[pass].components.size());
        lists_[pass].components.push_back(&component);
    }
}

void FrameLoop::Leave(Component& component) {
    for (int pass = 0; pass < Component::PASS_COUNT; ++pass) Drop(component, Component::Pass(pass));
}

void FrameLoop::Drop(Component& component, Component::Pass pass) {
    // Resetting the place makes a second Drop return at once, so no gap is counted twice.
    int place = std::exchange(component.places_[pass], -1);
    if (place < 0) return;
    // The entry is blanked, not erased, because the places of all later components and the
    // position of a running pass depend on the indices.
    lists_[pass].components[place] = nullptr;
    ++lists_[pass].gaps;
}

void FrameLoop::StartNew() {
    // The list grows when OnStart creates components: they start right here, too.
    for (size_t i = 0; i < new_.size(); ++i) {
        // This refers to the component, not to the element of new_, which may move when the list
        // grows.
        Component& component = *new_[i];
        if (component.stage_ != Component::Stage::Enabled) continue;
        component.Take(Component::Cause::FrameBegins);
        // Starting may have disabled or destroyed the component, so its state is asked again.
        if (component.IsActiveAndEnabled()) Join(component);
    }
    new_.clear();
}

template <class Call>
void FrameLoop::Run(Component::Pass pass, const char* callback, Call call) {
    CallList& list = lists_[pass];
    // Closes the gaps once they exceed a quarter of the list: among 100 entries, 25 gaps stay and
    // 26 are removed. This must come before the loop, which relies on fixed indices.
    if (list.gaps > list.components.size() / 4) {
        std::erase(list.components, nullptr);
        // Drop uses these places as indices, so they have to follow the moved entries.
        for (size_t i = 0; i < list.components.size(); ++i) list.components[i]->places_[pass] = int(i);
        list.gaps = 0;
    }
    // When a component throws, the outer loop goes on with the next one.
    const size_t count = list.components.size();
    // Declared outside the try block so that the handler can tell which component threw. As next
    // is advanced before the call, the loop resumes behind that component.
    Component* component = nullptr;
    for (size_t next = 0; next < count;) {
        try {
            while (next < count)
                if ((component = list.components[next++])) call(*component);
        } catch (...) {
            LogEscaped(*component, callback);
        }
    }
}

void FrameLoop::Pause(bool paused) {
    for (Component* component : Scene::FindAll<Component>())
        if (component->IsAlive()) Guarded(*component, "OnPause", [&] { component->OnPause(paused); });
}

template <class Call>
void FrameLoop::Run(Running& running, Call resume) {
    // Stays false if resume throws, so a routine that fails is stopped as well.
    bool goesOn = false;
    Guarded(*running.component, "a routine", [&] { goesOn = resume(); });
    // The mark is set but never cleared here: a routine that stops itself during its step remains
    // stopped even if it would go on.
    if (!goesOn) running.stopped = true;
}

void FrameLoop::StartRoutine(Component& component, Routine routine) {
    // The routine is listed before it starts, because its first step may already stop it.
    Running& running = *routines_.emplace_back(new Running{&component, std::move(routine)});
    component.hasRoutines_ = true;
    Run(running, [&] { return running.routine.Start(); });
}

void FrameLoop::StopRoutines(const Component& component) {
    // Routines are only marked here, since one of them may be running.
    for (auto& running : routines_)
        if (running->component == &component) running->stopped = true;
}

void FrameLoop::RunRoutines(bool atEndOfFrame) {
    // The count is taken beforehand: routines started during this loop have already made their
    // first step and wait for the next round.
    for (size_t i = 0, count = routines_.size(); i < count; ++i) {
        Running& running = *routines_[i];
        if (!running.stopped) Run(running, [&] { return running.routine.Resume(atEndOfFrame); });
    }
    std::erase_if(routines_, [](auto& running) { return running->stopped; });
}

void FrameLoop::CallLater(Component& component, float seconds, base::Callback<void()> call) {
    // Negative delays count as 0.
    calls_.push_back({&component, Time::Now() + std::max(seconds, 0.0f), std::move(call), ++lastCall_});
}

void FrameLoop::CancelLater(const Component& component, const base::Callback<void()>& call) {
    std::erase_if(calls_, [&](Later& later) { return later.component == &component && later.call == call; });
}

void FrameLoop::RunDueCalls() {
    // Due calls run one at a time, the earliest first: each may cancel others and add new ones, which wait for the next
    // frame.
    auto isEarlier = [](const Later& a, const Later& b) {
        // Calls due at the same time run in the order they were added: with equal times, number 7
        // comes before number 8.
        return std::tie(a.due, a.number) < std::tie(b.due, b.number);
    };
    // Calls with a number above this one were added during the loop. Without this limit, a call
    // that adds itself again with no delay would keep the loop from ending.
    for (uint64_t last = lastCall_;;) {
        auto next = calls_.end();
        for (auto at = calls_.begin(); at != calls_.end(); ++at)
            if (at->number <= last && Time::HasCome(at->due) && (next == calls_.end() || isEarlier(*at, *next)))
                next = at;
        if (next == calls_.end()) return;
        // The call is taken out of the list before it runs, since it may add or cancel calls,
        // which would invalidate the iterator.
        Later later = std::move(*next);
        calls_.erase(next);
        if (later.component->IsAlive()) Guarded(*later.component, "a delayed call", later.call);
    }
}

void FrameLoop::Free() {
    // Pointers to dead components have to leave these lists before the components are freed below.
    // Routines go by their mark alone, so those of a dying component must have been stopped by
    // then.
    std::erase_if(new_, [](Component* component) { return !component->IsAlive(); });
    std::erase_if(routines_, [](auto& running) { return running->stopped; });
    std::erase_if(calls_, [](Later& later) { return !later.component->IsAlive(); });
    for (SceneObject* object : std::exchange(withDeadComponents_, {})) object->DropDeadComponents();
    // Objects that are destroyed in a destructor here are freed at the end of the next frame.
    std::exchange(deadComponents_, {}).clear();
    std::exchange(deadObjects_, {}).clear();
}

}  // namespace engine
