// The engine. There is only one at a time, made by the program or a test. Current() returns it, but most code needs
// only the functions of the other headers (Scene, Time, Input, ...).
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

    // The stages of a frame in their order. Components that are created in one stage get OnStart before the next one.
    enum class Stage {
        Input,       // the player's input, and results from other threads
        Fixed,       // OnFixedUpdate of components, 50 times in each second of scaled time
        Update,      // OnUpdate of components
        Animation,   // animation clips
        Routines,    // and delayed calls (Component::CallLater)
        LateUpdate,  // OnLateUpdate of components
        Follow,      // OnFollow of components, such as particles that follow a moving object
        Layout,      // layout of canvases, and their meshes
        Gui,         // OnGui of components: controls of developers' tools
        Draw,        // the views of all cameras
        EndOfFrame,  // routines that wait for EndOfFrame, and sounds
        Removal,     // frees destroyed objects
    };
    // Adds work to a stage of each frame. The steps of a stage run in the order in which they were added.
    void AddStep(Stage stage, std::function<void()> step);

    // Runs one frame of this unscaled length. An exception that escapes a callback is logged, and the next callback
    // runs.
    void Step(double seconds);
    // Waits if QualitySettings::targetFrameRate asks for it, and runs one frame. Its length is the time that has passed
    // since the last frame, but at most LONGEST_FRAME seconds. Does nothing while the client is paused.
    void Step();
    static constexpr double LONGEST_FRAME = 1;
    // Draws the scene without playing it: nothing moves, and only Editable components (graphics/gizmos.h) are called.
    void Show();

    // The window calls this when the client leaves the screen and when it returns.
    void SetPaused(bool paused);
    bool IsPaused() const { return paused_; }
    base::Event<bool> OnPaused;

    Host& GetHost() const { return *host_; }
    // Random numbers for the whole client, seeded from the host's clock.
    base::Random& GetRandom() { return random_; }

    // The only T of this engine, which lives as long as the engine does. The first call makes it, as T(Engine&) if
    // there is such a constructor, otherwise as T().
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
    using Steps = std::deque<std::function<void()>>;  // a deque, because a running step may add another one
    std::array<Steps, size_t(Stage::Removal) + 1> steps_;
    std::vector<std::shared_ptr<void>> services_;  // by SERVICE_INDEX
    std::vector<size_t> servicesMade_;
    double lastFrame_ = 0;  // when the last frame began, on the host's clock
    bool paused_ = false;
    bool stepping_ = false;
};

// The current engine. Fails when there is none.
Engine& Current();

}  // namespace engine
