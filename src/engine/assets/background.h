// Work off the main thread, whose results come back to it.
#pragma once

#include <condition_variable>
#include <deque>
#include <thread>

#include "engine/engine.h"

namespace engine {

class Background {
public:
    explicit Background(Engine& engine);
    ~Background();  // waits for what has begun and drops the rest

    // Runs on another thread. What it returns is called on the main thread at the beginning of a later frame.
    using Result = std::function<void()>;
    void Run(std::function<Result()> work);
    // The same for a result that some other thread has; for any thread.
    void Return(Result result);

    // Calls the next result, and waits until there is one.
    void CallNext();
    // Calls one if there is any, or those that there are for a while.
    bool CallOne();
    void CallResults();

    static Background& Get() { return Current().Service<Background>(); }

private:
    void Work();

    Host& host_;
    std::mutex lock_;  // guards all below
    std::condition_variable hasWork_, hasResult_;
    std::deque<std::function<Result()>> work_;
    std::deque<Result> results_;
    bool isEnding_ = false;
    std::vector<std::thread> threads_;
};

}  // namespace engine
