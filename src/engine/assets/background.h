// Runs work on other threads and passes the results to the main thread.
#pragma once

#include <condition_variable>
#include <deque>
#include <thread>

#include "engine/engine.h"

namespace engine {

class Background {
public:
    explicit Background(Engine& engine);
    ~Background();  // waits for work that has begun and drops the rest

    // Runs `work` on another thread. The function that it returns is called on the main thread: at the beginning of a
    // later frame, or earlier by one of the Call functions below.
    using Result = std::function<void()>;
    void Run(std::function<Result()> work);

    // Waits until there is a result and calls it.
    void CallNext();
    // CallOne calls the next result, if there is one. CallResults goes on until none is left or the frame's time for
    // them is up.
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
