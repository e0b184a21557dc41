#include "net/io/thread_pool.h"

#include <condition_variable>
#include <deque>
#include <thread>

#include "net/io/timer_task.h"
#include "net/logger.h"

namespace Vortel::Common {
namespace {

struct Pool {
    std::mutex lock;  // guards all that follows
    std::condition_variable wake;
    std::deque<std::shared_ptr<Runnable>> tasks;
    std::unordered_map<std::thread::id, std::thread> threads;
    int32_t count = 0;        // threads that run or are about to
    int32_t removeCount = 0;  // threads that were asked to end
    bool aborting = false;
    int64_t taskTotal = 0;
    int64_t timeLastAdd = 0;
};

// Never destroyed: the threads may outlast main().
Pool& ThePool() {
    static auto& pool = *new Pool;
    return pool;
}

// Waits for the next task. Returns null if the thread is to end.
std::shared_ptr<Runnable> NextTask(Pool& pool) {
    std::unique_lock guard(pool.lock);
    pool.wake.wait(guard, [&] { return !pool.tasks.empty() || pool.aborting; });
    if (pool.aborting) return nullptr;
    auto task = std::move(pool.tasks.front());
    pool.tasks.pop_front();
    return task;
}

bool Retires(Pool& pool) {
    std::lock_guard guard(pool.lock);
    if (pool.removeCount == 0) return false;
    --pool.removeCount;
    --pool.count;
    auto self = pool.threads.extract(std::this_thread::get_id());
    if (self) self.mapped().detach();
    return true;
}

void RunThread(Pool& pool) {
    while (auto task = NextTask(pool)) {
        try {
            task->run();
        } catch (const std::exception& error) {
            Logger::Error("ThreadPool.run: {0}", error.what());
        }
        task.reset();
        if (Retires(pool)) return;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}

}  // namespace

void ThreadPool::AddTask(std::shared_ptr<Runnable> task) {
    Pool& pool = ThePool();
    {
        std::lock_guard guard(pool.lock);
        pool.tasks.push_back(std::move(task));
        ++pool.taskTotal;
        pool.timeLastAdd = WatchDog::GetTime();
    }
    pool.wake.notify_one();
}

void ThreadPool::AddThread() {
    Logger::Log("Start thread{0}", ThreadCount() + 1);
    Pool& pool = ThePool();
    std::lock_guard guard(pool.lock);
    std::thread thread(RunThread, std::ref(pool));
    pool.threads.emplace(thread.get_id(), std::move(thread));
    ++pool.count;
}

int32_t ThreadPool::ThreadCount() {
    std::lock_guard guard(ThePool().lock);
    return ThePool().count;
}

void ThreadPool::RemoveThread() {
    std::lock_guard guard(ThePool().lock);
    if (ThePool().count > ThePool().removeCount) ++ThePool().removeCount;
}

void ThreadPool::ShutDown() {
    std::lock_guard guard(ThePool().lock);
    ThePool().removeCount = ThePool().count;
}

void ThreadPool::AbortAllThreads() {
    Pool& pool = ThePool();
    std::unordered_map<std::thread::id, std::thread> threads;
    {
        std::lock_guard guard(pool.lock);
        threads.swap(pool.threads);
        pool.aborting = true;
    }
    pool.wake.notify_all();
    for (auto& [id, thread] : threads) thread.join();
    std::lock_guard guard(pool.lock);
    pool.aborting = false;
    pool.count = pool.removeCount = 0;
}

int64_t ThreadPool::TaskTotal() {
    std::lock_guard guard(ThePool().lock);
    return ThePool().taskTotal;
}

int64_t ThreadPool::TimeLastAdd() {
    std::lock_guard guard(ThePool().lock);
    return ThePool().timeLastAdd;
}

}  // namespace Vortel::Common
