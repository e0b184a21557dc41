// Tasks delayed by whole seconds, and the ticker that drives them.
#pragma once

#include "net/io/thread_pool.h"

namespace Vortel::Common {

// A stopwatch in whole seconds.
class WatchDog {
public:
    static int64_t GetTime();  // since 1970-01-01 00:00:00 UTC
    int64_t Elapse() const { return GetTime() - t_; }
    void Reset() { t_ = GetTime(); }

private:
    int64_t t_ = GetTime();
};

class Observable;

class Observer {
public:
    virtual ~Observer() = default;
    virtual void update(Observable& observable, void* arg) = 0;
};

// Notifies its observers, the latest first, if it was marked as changed. Any thread may call it.
class Observable {
public:
    virtual ~Observable() = default;
    void addObserver(Observer* o);  // adds it only once; throws std::invalid_argument for null
    void deleteObserver(Observer* o);
    void deleteObservers();
    int32_t countObservers() const;
    void setChanged();
    bool hasChanged() const;
    void notifyObservers(void* arg = nullptr);

private:
    mutable std::mutex olock_;  // guards what follows
    std::vector<Observer*> obs_;
    bool changed_ = false;
};

// Notifies its observers once a second, from its creation on, on a thread of its own.
class TimerObserver : public Observable {
public:
    static TimerObserver& GetInstance();
    void StopTimer();  // ends the thread and waits for it. No observer may call it

private:
    TimerObserver();
    struct Timer;
    std::shared_ptr<Timer> timer_;
};

// Adds each task to the thread pool at the tick at which it is due.
class TimerTask : public Observer {
public:
    static TimerTask& GetInstance();  // ticks once a second
    static void AddTimerTask(std::shared_ptr<Runnable> task, int64_t waitsecds);

    void AddTask(std::shared_ptr<Runnable> task, int64_t waitsecds);
    void update(Observable& observable, void* arg) override;  // one tick

private:
    std::mutex ilock_;                                                 // guards what follows
    std::map<int64_t, std::vector<std::shared_ptr<Runnable>>> tasks_;  // by the tick at which they are due
    int64_t elapse_ = 0;                                               // ticks seen
};

}  // namespace Vortel::Common
