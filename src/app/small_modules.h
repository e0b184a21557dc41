// Modules that only pass calls on.
#pragma once

#include "bridges/distribution_manager.h"
#include "framework/module.h"
#include "framework/thread_safe_logger.h"

namespace Client {

// Writes the log lines that other threads have queued.
class LoggerAgent final : public Framework::IModule {
public:
    static LoggerAgent& Instance() { return engine::Current().Service<LoggerAgent>(); }

    void Tick() override { Framework::ThreadSafeLogger::Instance().Update(); }
};

}  // namespace Client

// Starts the distribution channel's SDK.
class DistributionAgent final : public Framework::IModule {
public:
    static DistributionAgent& Instance() { return engine::Current().Service<DistributionAgent>(); }

    void Init() override { DistributionManager::Instance().Init(); }
};
