#include "net/io/timer_task.h"

#include <condition_variable>
#include <thread>

namespace Vortel::Common {

int64_t WatchDog::GetTime() {
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::seconds>(now).count();
}

void Observable::addObserver(Observer* o) {
    if (!o) throw std::invalid_argument("o: Add null observer");
    std::lock_guard guard(olock_);
    if (std::ranges::find(obs_, o) == obs_.end()) obs_.push_back(o);
}

void Observable::deleteObserver(Observer* o) {
    std::lock_guard guard(olock_);
    std::erase(obs_, o);
}

void Observable::deleteObservers() {
    std::lock_guard guard(olock_);
    obs_.clear();
}

int32_t Observable::countObservers() const {
    std::lock_guard guard(olock_);
    return static_cast<int32_t>(obs_.size());
}

void Observable::setChanged() {
    std::lock_guard guard(olock_);
    changed_ = true;
}

bool Observable::hasChanged() const {
    std::lock_guard guard(olock_);
    return changed_;
}

void Observable::notifyObservers(void* arg) {
    std::vector<Observer*> observers;
    {
        std::lock_guard guard(olock_);
        if (!std::exchange(changed_, false)) return;
        observers = obs_;
    }
    for (size_t i = observers.size(); i-- > 0;) observers[i]->update(*this, arg);
}

struct TimerObserver::Timer {
    std::mutex lock;  // guards stopped
    std::condition_variable wake;
    bool stopped = false;
    std::thread thread;
};

// Never destroyed: its thread may outlast main().
TimerObserver& TimerObserver::GetInstance() {
    static auto& instance = *new TimerObserver;
    return instance;
}

TimerObserver::TimerObserver() : timer_(std::make_shared<Timer>()) {
    timer_->thread = std::thread([this, &timer = *timer_] {
        auto next = std::chrono::steady_clock::now();
        std::unique_lock guard(timer.lock);
        while (!timer.wake.wait_until(guard, next, [&] { return timer.stopped; })) {
            guard.unlock();
            setChanged();
            notifyObservers();
            next += std::chrono::seconds(1);
            guard.lock();
        }
    });
}

void TimerObserver::StopTimer() {
    {
        std::lock_guard guard(timer_->lock);
        if (std::exchange(timer_->stopped, true)) return;
    }
    timer_->wake.notify_all();
    timer_->thread.join();
}

TimerTask& TimerTask::GetInstance() {
    static auto& instance = *[] {
        auto task = new TimerTask;
        TimerObserver::GetInstance().addObserver(task);
        return task;
    }();
    return instance;
}

void TimerTask::AddTimerTask(std::shared_ptr<Runnable> task, int64_t waitsecds) {
    GetInstance().AddTask(std::move(task), waitsecds);
}

void TimerTask::AddTask(std::shared_ptr<Runnable> task, int64_t waitsecds) {
    std::lock_guard guard(ilock_);
    tasks_[elapse_ + waitsecds].push_back(std::move(task));
}

void TimerTask::update(Observable&, void*) {
    std::lock_guard guard(ilock_);
    ++elapse_;
    while (!tasks_.empty() && tasks_.begin()->first <= elapse_) {
        for (auto& task : tasks_.begin()->second) ThreadPool::AddTask(std::move(task));
        tasks_.erase(tasks_.begin());
    }
}

}  // namespace Vortel::Common
