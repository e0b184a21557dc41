// The engine: one at a time, made by the program or a test, reached by everything else through the functions of the
// other headers (Scene, Time, Input, ...).
#pragma once

#include "engine/host.h"

namespace engine {

class Engine {
public:
    explicit Engine(std::unique_ptr<Host> host);
    ~Engine();  // destroys the scene, then the services
    Engine(const Engine&) = delete;

    // One frame of the given unscaled length, in this order: input and pointer events, first-frame and update
    // callbacks, animation, routines and due delayed calls, late updates, layout and canvas meshes, drawing,
    // end-of-frame routines, removal of destroyed objects. An exception that escapes a callback is logged and the
    // next callback runs.
    void Step(double seconds);
    // One frame as long as has passed since the last on the host's clock.
    void Step();

    // A phone calls these when the client leaves and regains the screen.
    void SetPaused(bool paused);

    Host& GetHost() const { return *host_; }

    // Rooms with work of their own in each frame add it here; steps of one stage run in the order of their names' rank.
    enum class Stage { Input, Animation, Layout, Draw };
    void AddStep(Stage stage, std::function<void()> step);

private:
    std::unique_ptr<Host> host_;
    std::map<Stage, std::vector<std::function<void()>>> steps_;
};

// The engine that runs. Fails when there is none.
Engine& Current();

// A host for tests: its clocks move only as frames are stepped.
class TestHost;

}  // namespace engine
