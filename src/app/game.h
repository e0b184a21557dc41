// The client's modules and the loop that drives them.
#pragma once

#include "engine/engine.h"
#include "framework/module.h"

namespace Client {

// Brings the modules up strictly one after the other, and from then on gives them their part of every frame. An error
// in one costs the others nothing.
class Game {
public:
    using IsObject = void;
    static Game& Instance() { return engine::Current().Service<Game>(); }
    static constexpr double TICK_INTERVAL = 0.1;  // seconds of scaled game time

    Game() { Register(); }
    explicit Game(std::vector<Framework::IModule*> modules) : moduleList_(std::move(modules)) {}
    void RegisterModule(Framework::IModule& module) { moduleList_.push_back(&module); }

    void Init();      // from here on, IsInited brings up what isn't
    bool IsInited();  // one step further, at most one module; true when all are up
    void Fini();      // ends them, the last one first
    int GetModuleCount() const { return int(moduleList_.size()); }
    int GetInitedModuleCount() const { return int(initedModuleCount_); }

    void Update();  // a frame, with a tick when one is due
    void Tick();
    void LateUpdate();

private:
    class Change;
    void Register();
    void InitModule(size_t index);
    void ForEachRunning(const char* step, void (Framework::IModule::*call)());
    void Try(const Framework::IModule* module, const char* step, base::FunctionRef<void()> run);
    void TellPlayer() const;

    std::vector<Framework::IModule*> moduleList_;
    size_t initedModuleCount_ = 0;
    bool isLoadBegin_ = false;
    bool isLoadEnd_ = false;
    bool isChanging_ = false;
    double isLateAt_ = 0;  // the module that is coming up
    double tickTimer_ = std::numeric_limits<float>::lowest();

    struct Trouble {
        std::string error;
        int times = 0;
    };
    using Step = std::pair<const Framework::IModule*, std::string_view>;  // without a module, the game state's
    std::map<Step, Trouble> troubles_;                                    // of those that failed the last time
};

}  // namespace Client
