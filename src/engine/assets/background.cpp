/*
 * Runs queued work on a few threads and hands the results back through a second queue that the
 * main thread empties. One mutex guards both queues, but neither work nor results run under it, so
 * they can queue more work.
 */
#include "engine/assets/background.h"

#include "base/log.h"

namespace engine {
namespace {

// Limit for the time that result callbacks take in each frame. At least one is called, even if it takes longer.
constexpr double SECONDS_A_FRAME = 0.004;

// A result that fails is logged, so that it stops neither the frame nor the results after it.
void Call(const Background::Result& result) {
    try {
        result();
    } catch (const std::exception& error) {
        base::log::Write(base::LogLevel::Exception, error.what());
    }
}

}  // namespace

Background::Background(Engine& engine) : host_(engine.GetHost()) {
    engine.AddStep(Engine::Stage::Input, [this] { CallResults(); });
}

Background::~Background() {
    {
        std::lock_guard guard(lock_);
        isEnding_ = true;
        work_.clear();
    }
    // All threads have to wake to see isEnding_. The lock is free by now, as they need it to
    // leave.
    hasWork_.notify_all();
    for (auto& thread : threads_) thread.join();
}

void Background::Run(std::function<Result()> work) {
    {
        std::lock_guard guard(lock_);
        // Threads start with the first work. The loop makes one fewer than the clamped number: 4
        // for 8 cores, 1 if the number is unknown (0).
        if (threads_.empty())
            for (unsigned i = std::clamp(std::thread::hardware_concurrency(), 2u, 5u); --i > 0;)
                threads_.emplace_back([this] { Work(); });
        work_.push_back(std::move(work));
    }
    hasWork_.notify_one();
}

void Background::Work() {
    for (std::unique_lock guard(lock_);;) {
        hasWork_.wait(guard, [this] { return isEnding_ || !work_.empty(); });
        if (isEnding_) return;
        auto work = std::move(work_.front());
        work_.pop_front();
        guard.unlock();
        Result result;
        try {
            result = work();
        } catch (const std::exception& error) {
            // Throws again on the main thread, where Call logs it.
            result = [text = std::string(error.what())] { throw std::runtime_error(text); };
        }
        // Frees what the work has captured before the lock is taken again.
        work = nullptr;
        guard.lock();
        if (!result) continue;
        results_.push_back(std::move(result));
        hasResult_.notify_one();
    }
}

void Background::CallResults() {
    const double end = host_.SteadySeconds() + SECONDS_A_FRAME;
    while (CallOne() && host_.SteadySeconds() < end) {
    }
}

bool Background::CallOne() {
    Result result;
    {
        std::lock_guard guard(lock_);
        if (results_.empty()) return false;
        result = std::move(results_.front());
        results_.pop_front();
    }
    Call(result);
    return true;
}

// Needs work that is still to give a result; otherwise the wait doesn't end.
void Background::CallNext() {
    {
        std::unique_lock guard(lock_);
        hasResult_.wait(guard, [this] { return !results_.empty(); });
    }
    CallOne();
}

}  // namespace engine
