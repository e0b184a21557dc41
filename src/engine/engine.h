// The engine: one at a time, made by the program or a test, reached by everything else through the functions of the
// other headers (Scene, Time, Input, ...).
#pragma once

#include <deque>

#include "base/callback.h"
#include "base/random.h"
#include "engine/host.h"

namespace engine {

class Engine {
public:
    explicit Engine(std::unique_ptr<Host> host);
    ~Engine();  // destroys the scene, then the services, the last made first
    Engine(const Engine&) = delete;

    // The frame, from its beginning to its end. What is made in one stage starts before the next.
    enum class Stage {
        Input,       // what the player does, and what other threads have ready
        Fixed,       // 50 times a second of scaled time
        Update,      // of components
        Animation,   // of models
        Routines,    // and delayed calls
        LateUpdate,  // of components
        Follow,      // everything has its place by now: particles, trails and scroll views follow it
        Layout,      // of canvases, and their meshes
        Gui,         // plain controls
        Draw,        // all cameras' pictures
        EndOfFrame,  // routines that wait for it, and sounds
        Removal,     // of destroyed objects
    };
    // What a room does in each frame; the steps of a stage run in the order in which they were added.
    void AddStep(Stage stage, std::function<void()> step);

    // One frame of the given unscaled length. An exception that escapes a callback is logged and the next callback
    // runs.
    void Step(double seconds);
    // One frame as long as has passed since the last on the host's clock, though never longer than LONGEST_FRAME. It
    // waits as long as the quality's frame rate asks for, and does nothing while the client is paused.
    void Step();
    static constexpr double LONGEST_FRAME = 1;
    // Shows the scene without playing it: nothing moves, and only what is Editable (graphics/gizmos.h) hears of it.
    void Show();

    // A phone calls these when the client leaves and regains the screen.
    void SetPaused(bool paused);
    bool IsPaused() const { return paused_; }
    base::Event<bool> OnPaused;

    Host& GetHost() const { return *host_; }
    // Shared by everybody; seeded from the host's clock.
    base::Random& GetRandom() { return random_; }

    // What a room keeps for as long as the engine lives: made at first use, as T() or T(Engine&).
    template <class T>
    T& Service() {
        const size_t index = SERVICE_INDEX<T>;
        if (index >= services_.size() || !services_[index]) MakeService<T>();
        return *static_cast<T*>(services_[index].get());
    }

private:
    template <class T>
    [[gnu::cold]] void MakeService() {
        if constexpr (std::is_constructible_v<T, Engine&>)
            AddService(SERVICE_INDEX<T>, std::make_shared<T>(*this));
        else
            AddService(SERVICE_INDEX<T>, std::make_shared<T>());
    }
    static size_t NextServiceIndex();
    template <class T>
    static inline const size_t SERVICE_INDEX = NextServiceIndex();
    void AddService(size_t index, std::shared_ptr<void> service);
    void Run(Stage stage);

    std::unique_ptr<Host> host_;
    base::Random random_;
    using Steps = std::deque<std::function<void()>>;  // they stay in place when one adds another
    std::array<Steps, size_t(Stage::Removal) + 1> steps_;
    std::vector<std::shared_ptr<void>> services_;  // by their index
    std::vector<size_t> servicesMade_;
    double lastFrame_ = 0;  // on the host's clock
    bool paused_ = false;
    bool stepping_ = false;
};

// The engine that runs. Fails when there is none.
Engine& Current();

}  // namespace engine
