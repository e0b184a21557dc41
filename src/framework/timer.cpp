/*
 * Fires timers by comparing their start time with the clock in every frame, without threads.
 * Create hands a timer to the manager but doesn't start it, so its fields can be set before Start.
 * The manager applies pending changes to its list first and then updates each timer, which
 * reschedules, stops or disposes of itself.
 */
#include "framework/timer.h"

#include "base/log.h"
#include "engine/engine.h"
#include "engine/time.h"

namespace Framework {

std::shared_ptr<Timer> Timer::Create(float interval, base::Callback<void(const std::any&)> callback) {
    auto timer = std::make_shared<Timer>();
    timer->Interval = interval;
    timer->Callback = std::move(callback);
    TimerManager::Instance().Attach(timer);
    return timer;
}

double Timer::CurrentTime() const {
    return Scalable ? engine::Time::Now() : engine::Time::RealNow();
}

void Timer::Start() {
    startTime_ = CurrentTime();
}

void Timer::Stop() {
    startTime_ = STOPPED;
}

void Timer::Dispose() {
    TimerManager::Instance().Detach(shared_from_this());
}

void Timer::Update() {
    // A stopped timer needs no check of its own, because STOPPED is greater than any time on the
    // clock.
    if (!(startTime_ <= CurrentTime() - Interval)) return;
    try {
        Callback(UserDefinedData);
    } catch (...) {
        Finish();  // otherwise it would fail again in every frame
        throw;
    }
    Finish();
}

void Timer::Finish() {
    // With a start of 10 and an Interval of 1, an update at 12.5 fires and moves the start to 11,
    // so the next update fires again.
    if (AutoReset) {
        startTime_ += Interval;  // from when it was due, not from now
        return;
    }
    Stop();
    if (AutoRelease) Dispose();
}

TimerManager& TimerManager::Instance() {
    return engine::Current().Service<TimerManager>();
}

void TimerManager::Attach(std::shared_ptr<Timer> timer) {
    pendingAttachList_.push_back(std::move(timer));
}

void TimerManager::Detach(const std::shared_ptr<Timer>& timer) {
    // A timer that is still waiting to be attached is simply taken off that list.
    if (std::erase(pendingAttachList_, timer) == 0) pendingDetachList_.push_back(timer);
}

void TimerManager::Fini() {
    timerList_.clear();
    pendingAttachList_.clear();
    pendingDetachList_.clear();
}

void TimerManager::Update() {
    // Detaching comes first, so a timer that was disposed of and then attached again stays in the
    // list, and only once.
    for (auto& timer : std::exchange(pendingDetachList_, {})) std::erase(timerList_, timer);
    for (auto& timer : std::exchange(pendingAttachList_, {})) timerList_.push_back(std::move(timer));

    for (size_t i = 0; i < timerList_.size(); ++i)  // by index: a callback may reset the game, which clears the list
        base::LogErrors([timer = timerList_[i]] { timer->Update(); });
}

}  // namespace Framework
