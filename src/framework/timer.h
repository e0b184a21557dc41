// Calls back after a while, once or again and again.
#pragma once

#include <any>

#include "base/callback.h"
#include "framework/module.h"

namespace Framework {

// Runs on a clock that neither pauses nor changes its speed with the game. The manager keeps a timer until it is
// disposed of or released, so its maker may forget it.
class Timer : public std::enable_shared_from_this<Timer> {
public:
    static std::shared_ptr<Timer> Create(float interval = 0, base::Callback<void(const std::any&)> callback = nullptr);

    bool AutoReset = false;    // starts again each time it has fired
    bool AutoRelease = true;   // is disposed of after it has fired and doesn't start again
    bool Scalable = false;     // runs on the game's scaled time instead; set it before the start
    float Interval = 0;        // seconds
    std::any UserDefinedData;  // handed to the callback
    base::Callback<void(const std::any&)> Callback;

    void Start();  // from now, also when it is running
    void Stop();
    bool Enabled() const { return startTime_ != STOPPED; }
    void Dispose();

    // Fires when it is due, at most once a call: one that fell behind catches up call by call.
    // In a callback of a timer that fires once, Start has no effect.
    void Update();

private:
    static constexpr double STOPPED = std::numeric_limits<double>::max();
    double CurrentTime() const;
    void Finish();

    double startTime_ = STOPPED;
};

// Updates the timers every frame. What is attached or detached while it does so counts from the next frame on.
class TimerManager : public IModule {
public:
    static TimerManager& Instance();

    void Attach(std::shared_ptr<Timer> timer);
    void Detach(const std::shared_ptr<Timer>& timer);

    void Fini() override;    // forgets all timers
    void Update() override;  // logs the error of one and goes on to the next

private:
    using TimerList = std::vector<std::shared_ptr<Timer>>;
    TimerList timerList_;
    TimerList pendingAttachList_;
    TimerList pendingDetachList_;
};

}  // namespace Framework
