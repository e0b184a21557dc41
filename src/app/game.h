// The client's modules and the loop that drives them.
#pragma once

#include "engine/engine.h"
#include "framework/module.h"

namespace Client {

// Initializes the modules strictly one after the other, and updates each in every frame once it is ready. An error in
// one module's update doesn't stop the others.
class Game {
public:
    using IsObject = void;
    static Game& Instance() { return engine::Current().Service<Game>(); }
    static constexpr double TICK_INTERVAL = 0.1;  // seconds of scaled game time

    Game() { Register(); }
    explicit Game(std::vector<Framework::IModule*> modules) : moduleList_(std::move(modules)) {}
    void RegisterModule(Framework::IModule& module) { moduleList_.push_back(&module); }

    void Init();      // call this first; IsInited then initializes the modules
    bool IsInited();  // initializes at most one module; true when all are ready
    void Fini();      // ends the modules in reverse order
    int GetModuleCount() const { return int(moduleList_.size()); }
    int GetInitedModuleCount() const { return int(initedModuleCount_); }

    void Update();  // once per frame; includes a Tick when one is due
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
    double warnAt_ = 0;  // when to log that the module being initialized is slow
    double tickTimer_ = std::numeric_limits<float>::lowest();

    struct Trouble {
        std::string error;
        int times = 0;
    };
    using Step = std::pair<const Framework::IModule*, std::string_view>;  // a null module stands for GameStateManager
    std::map<Step, Trouble> troubles_;                                    // steps whose last run failed
};

}  // namespace Client
