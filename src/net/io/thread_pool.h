// The background threads of the network library.
#pragma once

#include "base/common.h"

namespace Vortel::Common {

class Runnable {
public:
    virtual ~Runnable() = default;
    virtual void run() = 0;  // may add itself to the queue again
};

// Tasks run in the order in which they were queued. After each one its thread sleeps for 10 ms, which limits how often
// the network is polled. A task that throws is logged and dropped. The process has one pool, which any thread may use.
class ThreadPool {
public:
    static void AddTask(std::shared_ptr<Runnable> task);
    static void AddThread();
    static int32_t ThreadCount();
    static void RemoveThread();     // ends the next thread that finishes a task
    static void ShutDown();         // ends all threads, each when it finishes a task
    static void AbortAllThreads();  // ends all threads and waits for them; queued tasks stay. No task may call it
    static int64_t TaskTotal();     // tasks ever queued
    static int64_t TimeLastAdd();   // in whole seconds since 1970
};

}  // namespace Vortel::Common
