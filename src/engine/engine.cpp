#include "engine/engine.h"

#include "engine/clock.h"
#include "engine/frame_loop.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/gizmos.h"
#include "engine/scene.h"
#include "engine/world.h"

namespace engine {
namespace {

Engine* current = nullptr;

}  // namespace

Engine& Current() {
    if (current) return *current;
    throw std::logic_error("There is no engine yet, or no longer");
}

Engine::Engine(std::unique_ptr<Host> host)
    : host_(std::move(host)), random_(uint64_t(host_->UtcTicks())), lastFrame_(host_->SteadySeconds()) {
    if (current) throw std::logic_error("There is an engine already");
    current = this;
    Service<Clock>();
    Service<FrameLoop>();
    Service<World>();
    AddStep(Stage::Draw, &Graphics::DrawFrame);
}

Engine::~Engine() {
    World::Get().Close();
    FrameLoop::Get().Free();
    while (!servicesMade_.empty()) {
        services_[servicesMade_.back()] = nullptr;
        servicesMade_.pop_back();
    }
    current = nullptr;
}

void Engine::Step() {
    const double now = host_->SteadySeconds();
    Step(now - lastFrame_);
    lastFrame_ = now;
}

void Engine::Step(double seconds) {
    if (stepping_) throw std::logic_error("A frame can't be stepped inside another one");
    stepping_ = true;
    host_->Advance(seconds);
    Clock& clock = Service<Clock>();
    clock.Step(seconds);
    FrameLoop& loop = Service<FrameLoop>();

    Run(Stage::Input);
    loop.StartNew();
    clock.RunFixedSteps([&] {
        loop.FixedUpdate();
        Run(Stage::Fixed);
    });
    loop.StartNew();
    loop.Update();
    Run(Stage::Animation);
    loop.RunRoutines(false);
    loop.RunDueCalls();
    loop.LateUpdate();
    Run(Stage::Layout);
    loop.Gui();
    Run(Stage::Draw);
    loop.RunRoutines(true);
    Run(Stage::EndOfFrame);
    loop.Free();
    stepping_ = false;
}

void Engine::Show() {
    for (Component* component : Scene::FindAll<Component>()) {
        auto* editable = dynamic_cast<Editable*>(component);
        if (!editable || !component->IsActiveAndEnabled()) continue;
        Guarded(*component, "OnEdit", [&] { editable->OnEdit(); });
        Guarded(*component, "OnDrawGizmos", [&] { editable->OnDrawGizmos(); });
    }
    Run(Stage::Layout);
    Run(Stage::Draw);
    Run(Stage::EndOfFrame);
    FrameLoop::Get().Free();
}

void Engine::AddStep(Stage stage, std::function<void()> step) {
    steps_[stage].push_back(std::move(step));
}

void Engine::Run(Stage stage) {
    auto& steps = steps_[stage];
    for (size_t i = 0; i < steps.size(); ++i) {
        try {
            steps[i]();
        } catch (...) {
            LogEscaped("a step of the frame");
        }
    }
}

void Engine::SetPaused(bool paused) {
    if (paused == paused_) return;
    paused_ = paused;
    // The time away is no frame.
    lastFrame_ = host_->SteadySeconds();
    FrameLoop::Get().Pause(paused);
    OnPaused(paused);
}

size_t Engine::NextServiceIndex() {
    static size_t count = 0;
    return count++;
}

void Engine::AddService(size_t index, std::shared_ptr<void> service) {
    if (services_.size() <= index) services_.resize(index + 1);
    services_[index] = std::move(service);
    servicesMade_.push_back(index);
}

}  // namespace engine
