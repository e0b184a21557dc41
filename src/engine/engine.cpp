/*
 * Owns the host, the services and the steps of each stage, and runs the frames. Step() measures
 * and limits the time, then Step(double) advances the clock and passes through the stages in
 * order. Services are made on first use and found by an index for each type.
 */
#include "engine/engine.h"

#include "base/memory.h"
#include "engine/clock.h"
#include "engine/device.h"
#include "engine/frame_loop.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/gizmos.h"
#include "engine/graphics/settings.h"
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

// The initialisers read host_, since host has been moved from by then. This relies on host_ being
// declared before the other members.
Engine::Engine(std::unique_ptr<Host> host)
    : host_(std::move(host)), random_(uint64_t(host_->UtcTicks())), lastFrame_(host_->SteadySeconds()) {
    if (current) throw std::logic_error("There is an engine already");
    current = this;
    base::KeepFreedMemory();
    Service<Clock>();
    Service<FrameLoop>();
    Service<World>();
    AddStep(Stage::Draw, &Graphics::DrawFrame);
}

Engine::~Engine() {
    // The scene goes first, while the services and Current() still work for callbacks of its
    // components.
    World::Get().Close();
    FrameLoop::Get().Free();
    while (!servicesMade_.empty()) {
        services_[servicesMade_.back()] = nullptr;
        servicesMade_.pop_back();
    }
    current = nullptr;
}

void Engine::Step() {
    if (paused_) return;
    double now = host_->SteadySeconds();
    if (const int rate = Service<QualitySettings>().targetFrameRate; rate > 0) {
        // A frame that is early by less than this many seconds doesn't wait. If the display refreshes at the target
        // rate, vertical sync already paces the frames, and a frame is early only by jitter.
        constexpr double SLACK = 0.001;
        // At 50 frames a second, with the last frame begun at 10.000 and now at 10.012, this is
        // 0.008, so the host waits 8 ms. At 10.0195 it is 0.0005, within SLACK, and the frame
        // starts at once.
        const double early = lastFrame_ + 1.0 / rate - now;
        if (early > SLACK) host_->Wait(early);
        now = host_->SteadySeconds();
    }
    Step(std::min(now - lastFrame_, LONGEST_FRAME));
    // This is the time when the frame began, so the time spent running it counts towards the next
    // one.
    lastFrame_ = now;
}

void Engine::Step(double seconds) {
    if (stepping_) throw std::logic_error("A frame can't be stepped inside another one");
    stepping_ = true;
    host_->Advance(seconds);
    Clock& clock = Service<Clock>();
    clock.Step(seconds);
    // StartNew runs before each stage, and before every single fixed step, so new components get
    // OnStart before the other work there.
    auto play = [&](Stage stage) {
        FrameLoop::Get().StartNew();
        Run(stage);
    };
    for (Stage stage = Stage::Input; stage <= Stage::Removal; stage = Stage(int(stage) + 1))
        stage == Stage::Fixed ? clock.RunFixedSteps([&] { play(stage); }) : play(stage);
    stepping_ = false;
}

void Engine::Show() {
    Device::Get().isPlaying = false;
    for (Component* component : Scene::FindAll<Component>()) {
        auto* editable = dynamic_cast<Editable*>(component);
        if (!editable || !component->IsActiveAndEnabled()) continue;
        Guarded(*component, "OnEdit", [&] { editable->OnEdit(); });
        Guarded(*component, "OnDrawGizmos", [&] { editable->OnDrawGizmos(); });
    }
    // Neither the clock nor StartNew is involved here, so no time passes and no OnStart comes.
    for (Stage stage : {Stage::Layout, Stage::Draw, Stage::EndOfFrame, Stage::Removal}) Run(stage);
}

void Engine::AddStep(Stage stage, std::function<void()> step) {
    steps_[size_t(stage)].push_back(std::move(step));
}

void Engine::Run(Stage stage) {
    Steps& steps = steps_[size_t(stage)];
    // Goes by index, since adding to a deque invalidates iterators but not references to its
    // elements. The size is read anew each time, so a step added to the running stage still runs
    // in this frame.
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
    // The next frame doesn't include the time of the pause.
    lastFrame_ = host_->SteadySeconds();
    FrameLoop::Get().Pause(paused);
    OnPaused(paused);
}

size_t Engine::NextServiceIndex() {
    // A local static is ready at its first use, even when SERVICE_INDEX is initialised before
    // main.
    static size_t count = 0;
    return count++;
}

void Engine::AddService(size_t index, std::shared_ptr<void> service) {
    // Index 7 in a vector of 3 makes it 8 long. The gaps are null, which Service takes as not made
    // yet.
    if (services_.size() <= index) services_.resize(index + 1);
    services_[index] = std::move(service);
    // A service is listed after its constructor has finished, so one that it requested there comes
    // earlier in the list and outlives it.
    servicesMade_.push_back(index);
}

}  // namespace engine
