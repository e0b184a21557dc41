// An engine for tests: its clocks move only as frames are stepped, and its random numbers are the same in every run.
//
//   engine::TestEngine engine;
//   engine.Step(0.1);
#pragma once

#include "engine/engine.h"

namespace engine {

class TestHost final : public Host {
public:
    double SteadySeconds() override { return steadySeconds; }
    int64_t UtcTicks() override { return utcTicks; }
    int LocalOffsetMinutes(int64_t) override { return localOffsetMinutes; }
    void Advance(double seconds) override;
    void Wait(double seconds) override {
        Host::Wait(seconds);
        Advance(seconds);
    }
    std::string DataFolder() override { return dataFolder; }
    std::string WritableFolder() override;  // a new, empty folder that is deleted with the host
    std::pair<std::string, int> FontWith(char32_t) override { return {systemFont, 0}; }

    ~TestHost() override;

    void CustomEvent(const std::string& name, const base::Json& parameters) override {
        customEvents.emplace_back(name, parameters);
    }

    std::vector<std::pair<std::string, base::Json>> customEvents;
    double steadySeconds = 0;
    int64_t utcTicks = 637134336000000000;  // the first of January 2020
    int localOffsetMinutes = 0;
    std::string dataFolder;
    std::string systemFont;
    std::vector<std::string> openedUrls;

private:
    void ShowUrl(const std::string& url) override { openedUrls.push_back(url); }
    std::string writableFolder_;
};

class TestEngine : public Engine {
public:
    TestEngine() : Engine(std::make_unique<TestHost>()) {}
    TestHost& GetHost() const { return static_cast<TestHost&>(Engine::GetHost()); }

    using Engine::Step;
    void StepFrames(int count, double seconds = 1.0 / 30) {
        while (count-- > 0) Step(seconds);
    }
};

}  // namespace engine
