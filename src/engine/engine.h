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

    // One frame of the given unscaled length, in this order: input and pointer events, fixed-rate steps, first-frame
    // and update callbacks, animation, routines and due delayed calls, late updates, layout and canvas meshes, GUI
    // pass, drawing, end-of-frame routines, removal of destroyed objects. An exception that escapes a callback is
    // logged and the next callback runs.
    void Step(double seconds);
    // One frame as long as has passed since the last on the host's clock.
    void Step();
    // Shows the scene without playing it: nothing moves, and only what is Editable (graphics/gizmos.h) hears of it.
    void Show();

    // A phone calls these when the client leaves and regains the screen.
    void SetPaused(bool paused);
    bool IsPaused() const { return paused_; }
    base::Event<bool> OnPaused;

    Host& GetHost() const { return *host_; }
    // Shared by everybody; seeded from the host's clock.
    base::Random& GetRandom() { return random_; }

    // What a room does in each frame; the steps of a stage run in the order in which they were added. Fixed steps run
    // 50 times a second of scaled time.
    enum class Stage { Input, Fixed, Animation, Layout, Draw, EndOfFrame };
    void AddStep(Stage stage, std::function<void()> step);

    // What a room keeps for as long as the engine lives: made at first use, as T() or T(Engine&).
    template <class T>
    T& Service() {
        size_t index = ServiceIndex<T>();
        if (index >= services_.size() || !services_[index]) AddService(index, MakeService<T>());
        return *static_cast<T*>(services_[index].get());
    }

private:
    template <class T>
    std::shared_ptr<void> MakeService() {
        if constexpr (std::is_constructible_v<T, Engine&>)
            return std::make_shared<T>(*this);
        else
            return std::make_shared<T>();
    }
    template <class T>
    static size_t ServiceIndex() {
        static const size_t index = NextServiceIndex();
        return index;
    }
    static size_t NextServiceIndex();
    void AddService(size_t index, std::shared_ptr<void> service);
    void Run(Stage stage);

    std::unique_ptr<Host> host_;
    base::Random random_;
    std::map<Stage, std::deque<std::function<void()>>> steps_;  // they stay in place when one adds another
    std::vector<std::shared_ptr<void>> services_;               // by their index
    std::vector<size_t> servicesMade_;
    double lastFrame_ = 0;  // on the host's clock
    bool paused_ = false;
    bool stepping_ = false;
};

// The engine that runs. Fails when there is none.
Engine& Current();

}  // namespace engine
