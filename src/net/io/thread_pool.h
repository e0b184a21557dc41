// The threads on which the network library does what may wait.
#pragma once

#include "base/common.h"

namespace Vortel::Common {

class Runnable {
public:
    virtual ~Runnable() = default;
    virtual void run() = 0;  // may queue its task again
};

// Tasks run in the order in which they were queued; after each its thread pauses for 10 ms, which paces the network.
// A task that throws is logged and dropped. All threads of the process share one pool; any thread may call it.
class ThreadPool {
public:
    static void AddTask(std::shared_ptr<Runnable> task);
    static void AddThread();
    static int32_t ThreadCount();
    static void RemoveThread();     // retires one thread after its next task
    static void ShutDown();         // retires all of them so
    static void AbortAllThreads();  // ends all of them and waits; what is queued stays. Not for a task to call
    static int64_t TaskTotal();     // tasks ever queued
    static int64_t TimeLastAdd();   // in whole seconds since 1970
};

}  // namespace Vortel::Common
