#include "net/io/thread_pool.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <thread>

#include "net/io/timer_task.h"
#include "net/logger.h"

namespace Vortel::Common {
namespace {

struct Task : Runnable {
    explicit Task(std::function<void()> work) : work(std::move(work)) {}
    void run() override { work(); }
    std::function<void()> work;
};

void Queue(std::function<void()> work) {
    ThreadPool::AddTask(std::make_shared<Task>(std::move(work)));
}

// What the tasks did, in order.
class Record {
public:
    void Add(int value) {
        std::lock_guard guard(lock_);
        values_.push_back(value);
        wake_.notify_all();
    }
    std::vector<int> Await(size_t count) {
        std::unique_lock guard(lock_);
        wake_.wait_for(guard, std::chrono::seconds(20), [&] { return values_.size() >= count; });
        return values_;
    }

private:
    std::mutex lock_;
    std::condition_variable wake_;
    std::vector<int> values_;
};

class Pool : public testing::Test {
protected:
    void TearDown() override { ThreadPool::AbortAllThreads(); }
    Record record;
};

TEST_F(Pool, RunsTasksInOrderAndOutlivesTheirErrors) {
    Queue([&] {
        record.Add(1);
        Queue([&] { record.Add(4); });
    });
    Queue([&] {
        record.Add(2);
        throw std::runtime_error("broken");
    });
    Queue([&] { record.Add(3); });
    ThreadPool::AddThread();
    EXPECT_EQ(ThreadPool::ThreadCount(), 1);
    EXPECT_EQ(record.Await(4), (std::vector{1, 2, 3, 4}));
}

TEST_F(Pool, RetiresAThreadAfterItsNextTask) {
    ThreadPool::AddThread();
    ThreadPool::RemoveThread();
    ThreadPool::RemoveThread();
    EXPECT_EQ(ThreadPool::ThreadCount(), 1);
    Queue([&] { record.Add(1); });
    record.Await(1);
    while (ThreadPool::ThreadCount() > 0) std::this_thread::yield();

    Queue([&] { record.Add(2); });
    ThreadPool::AddThread();
    EXPECT_EQ(record.Await(2), (std::vector{1, 2}));
}

TEST_F(Pool, TakesTheTasksOfItsOwnLog) {
    struct Lines : ILoggerSpi {
        void Log(std::string_view, fmt::format_args) override {
            Queue([] {});
        }
        void Error(std::string_view, fmt::format_args) override {}
    };
    Logger::Init(std::make_shared<Lines>());
    ThreadPool::AddThread();
    Logger::Init(nullptr);
    EXPECT_EQ(ThreadPool::ThreadCount(), 1);
}

TEST_F(Pool, TimerTasksWaitForTheirTick) {
    ThreadPool::AddThread();
    TimerTask timer;
    Observable clock;
    clock.addObserver(&timer);
    clock.addObserver(&timer);
    EXPECT_EQ(clock.countObservers(), 1);
    auto tick = [&] {
        clock.setChanged();
        clock.notifyObservers();
        clock.notifyObservers();  // unchanged: notifies nobody
    };
    timer.AddTask(std::make_shared<Task>([&] { record.Add(3); }), 3);
    timer.AddTask(std::make_shared<Task>([&] { record.Add(30); }), 3);
    timer.AddTask(std::make_shared<Task>([&] { record.Add(0); }), 0);
    int64_t before = ThreadPool::TaskTotal();
    tick();
    EXPECT_EQ(ThreadPool::TaskTotal(), before + 1);
    tick();
    EXPECT_EQ(ThreadPool::TaskTotal(), before + 1);
    tick();
    EXPECT_EQ(record.Await(3), (std::vector{0, 3, 30}));
    EXPECT_THROW(clock.addObserver(nullptr), std::invalid_argument);
}

TEST_F(Pool, TheTickerTicks) {
    ThreadPool::AddThread();
    TimerTask::AddTimerTask(std::make_shared<Task>([&] { record.Add(1); }), 1);
    EXPECT_EQ(record.Await(1), std::vector{1});
    TimerObserver::GetInstance().StopTimer();
}

}  // namespace
}  // namespace Vortel::Common
