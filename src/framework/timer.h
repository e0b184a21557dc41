// Timers that run a callback after an interval, once or repeatedly.
#pragma once

#include <any>

#include "base/callback.h"
#include "framework/module.h"

namespace Framework {

// Runs in real time, whatever the game's speed, unless it is Scalable. The manager owns the timer until it is disposed
// of, so the caller needn't keep a pointer.
class Timer : public std::enable_shared_from_this<Timer> {
public:
    static std::shared_ptr<Timer> Create(float interval = 0, base::Callback<void(const std::any&)> callback = nullptr);

    bool AutoReset = false;    // starts again each time after firing
    bool AutoRelease = true;   // is disposed of after firing, unless AutoReset is set
    bool Scalable = false;     // runs on the game's scaled time; set it before Start
    float Interval = 0;        // seconds
    std::any UserDefinedData;  // handed to the callback
    base::Callback<void(const std::any&)> Callback;

    void Start();  // a running timer starts over
    void Stop();
    bool Enabled() const { return startTime_ != STOPPED; }
    void Dispose();

    // Fires if the timer is due, at most once per call: a repeating timer that has fallen behind catches up call by
    // call. Start has no effect in the callback of a timer that fires once.
    void Update();

private:
    static constexpr double STOPPED = std::numeric_limits<double>::max();
    double CurrentTime() const;
    void Finish();

    double startTime_ = STOPPED;
};

// Updates the timers every frame. Attaching and detaching take effect at the next update.
class TimerManager : public IModule {
public:
    static TimerManager& Instance();

    void Attach(std::shared_ptr<Timer> timer);
    void Detach(const std::shared_ptr<Timer>& timer);

    void Fini() override;    // removes all timers
    void Update() override;  // logs a timer's exception and goes on to the next one

private:
    using TimerList = std::vector<std::shared_ptr<Timer>>;
    TimerList timerList_;
    TimerList pendingAttachList_;
    TimerList pendingDetachList_;
};

}  // namespace Framework
