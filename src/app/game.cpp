/*
 * Brings up the client's modules one at a time, drives them in each frame and ends them in
 * reverse. The first initedModuleCount_ entries of moduleList_ are the running ones, and the entry
 * at that index is the one coming up. Init prepares the start, repeated calls of IsInited move the
 * count up, and Fini takes it back to 0. Update, Tick and LateUpdate reach the running modules
 * through Try, which catches their errors and counts them in troubles_.
 */
#include "app/game.h"

#include "app/small_modules.h"
#include "app/startup/loading_state.h"
#include "app/voice_message_agent.h"
#include "audio/audio_clip_manager.h"
#include "audio/audio_source_manager.h"
#include "audio/setting_game_manager.h"
#include "base/class_name.h"
#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "battle/battle_manager.h"
#include "battle/gfx/gfx_action.h"
#include "battle/gfx/sub_caster.h"
#include "battle/units/hit_effects.h"
#include "cinema/cinema_manager.h"
#include "config/versioned_data.h"
#include "console/debug_manager.h"
#include "core/game_state.h"
#include "core/net/net_message_manager.h"
#include "core/net_data_manager.h"
#include "core/world_picture.h"
#include "core/xui_logic.h"
#include "engine/time.h"
#include "framework/scene/scene_manager.h"
#include "framework/timer.h"
#include "lua/lua_manager.h"
#include "lua/script_logic_manager.h"
#include "lua/support_modules.h"
#include "resources/resource_modules.h"
#include "resources/web_loader.h"
#include "scene/input/input_manager.h"
#include "scene/scene_render_manager.h"
#include "ui/damage_numbers.h"
#include "ui/fight_boards.h"
#include "ui/guide_manager.h"
#include "ui/manager.h"
#include "ui/material_manager.h"
#include "ui/message_manager.h"
#include "ui/sprite_manager.h"
#include "ui/text/localization_manager.h"
#include "ui/text/words_filter.h"
#include "ui/world_logic.h"
#include "utils/sign_gesture.h"
#include "worldmap/camera/world_map_camera.h"
#include "worldmap/scene/attack_routes.h"
#include "worldmap/scene/events.h"
#include "worldmap/scene/model_manager.h"
#include "worldmap/scene/territory_edges.h"

namespace Client {

using Framework::IModule, Framework::SceneManager, Framework::TimerManager, Framework::WWWLoader;

// The order matters: a module's Init may use the modules that are registered before it.
void Game::Register() {
    // RegisterModule keeps only the address, so a module must outlive the Game. Fini goes through
    // this list backwards, so a module ends before those that it may use.
    RegisterModule(LoggerAgent::Instance());
    RegisterModule(DistributionAgent::Instance());
    RegisterModule(TimerManager::Instance());
    RegisterModule(SignGestureManager::Instance());
    RegisterModule(ResourceAgent::Instance());
    RegisterModule(ResourceDiskCachePreLoader::Instance());
    RegisterModule(ResourceMemoryHoldPreLoader::Instance());
    RegisterModule(OptionalResourceAgent::Instance());
    RegisterModule(WWWLoader::Instance());
    RegisterModule(NetDataManager::Instance());
    RegisterModule(Input::InputManager::Instance());
    RegisterModule(SceneManager::Instance());
    RegisterModule(Worldmap::ModelManager::Instance());
    RegisterModule(Worldmap::GroundHexagonEdgeMngr::Instance());
    RegisterModule(Worldmap::AttackRouteManager::Instance());
    RegisterModule(SceneRenderManager::Instance());
    RegisterModule(NetMessageManager::Instance());
    RegisterModule(AudioSourceManager::Instance());
    RegisterModule(AudioClipManager::Instance());
    RegisterModule(SettingGameManager::Instance());
    RegisterModule(LuaManager::Instance());
    RegisterModule(VersionedDataModule::Instance());
    RegisterModule(ScriptLogicManager::Instance());
    RegisterModule(LuaWidgetTool::Instance());
    RegisterModule(LuaConfigPreLoader::Instance());
    RegisterModule(XUI::XUIWordsFilterManager::Instance());
    RegisterModule(XUI::XUIMessageManager::Instance());
    RegisterModule(XUI::XUIMaterialManager::Instance());
    RegisterModule(XUI::XUISpriteManager::Instance());
    RegisterModule(XUI::XUILocalizationManager::Instance());
    RegisterModule(XUI::XUIManager::Instance());
    RegisterModule(XUIWorldLogic::Instance());
    RegisterModule(LuaHandlerTools::Instance());
    RegisterModule(XUI::XUIFightBoardManager::Instance());
    RegisterModule(XUI::XUIDemageNumManager::Instance());
    RegisterModule(XUI::XUIGuideManager::Instance());
    RegisterModule(GFXProcessor::GFXManager::Instance());
    RegisterModule(GFXProcessor::GFXCaster::GFXSubCasterManager::Instance());
    RegisterModule(GFXProcessor::GFXAction::GFXActionManager::Instance());
    RegisterModule(Battle::BattleGethitEffectManager::Instance());
    RegisterModule(VoiceMessageAgent::Instance());
    RegisterModule(DebugManager::Instance());
    RegisterModule(Cinema::CinemaManager::Instance());
}

static std::string NameOf(const IModule& module) {
    // typeid of a reference gives the concrete class, so the log names the module and not IModule.
    return std::string(base::ClassName(typeid(module)));
}

void Game::Init() {
    // Fini leaves isLoadEnd_ as it is, so without this line a restart would find IsInited true at
    // once. With an empty list, 0 equals 0 and the start is already over.
    isLoadEnd_ = initedModuleCount_ == moduleList_.size();
}

// Prevents re-entry: a script that a module runs might initialize or end the modules again.
class Game::Change {
public:
    explicit Change(Game& game) : isRunning_(game.isChanging_) {
        // If this throws, the destructor doesn't run, so the flag of the outer Change stays set.
        if (std::exchange(isRunning_, true)) throw std::logic_error("The modules are coming up or ending right now");
    }
    ~Change() { isRunning_ = false; }

private:
    bool& isRunning_;
};

// With two modules that are ready at once, the first call initializes A, the second finds A ready
// and initializes B, and the third finds B ready and returns true.
bool Game::IsInited() {
    if (moduleList_.empty() || isLoadEnd_) return true;
    const Change change(*this);
    if (!isLoadBegin_) {
        InitModule(initedModuleCount_);
        // Set only after Init has returned: if it throws, the next call tries the first module
        // again.
        isLoadBegin_ = true;
        return false;
    }
    if (IModule& module = *moduleList_[initedModuleCount_]; !module.IsInited()) {
        if (engine::Time::UnscaledNow() < warnAt_) return false;
        // This keeps the warning to one per module; InitModule sets a new time for the next.
        warnAt_ = std::numeric_limits<double>::infinity();
        base::log::Warning("The start waits for " + NameOf(module));
        return false;
    }
    if (++initedModuleCount_ == moduleList_.size()) return isLoadEnd_ = true;
    InitModule(initedModuleCount_);
    return false;
}

void Game::InitModule(size_t index) {
    constexpr double SECONDS_TO_START = 5;
    // Set before Init, so the time that Init itself takes is part of the 5 seconds.
    warnAt_ = engine::Time::UnscaledNow() + SECONDS_TO_START;
    moduleList_[index]->Init();
}

// Also ends the module that is still being initialized, or its late callbacks would reach the next start.
void Game::Fini() {
    const Change change(*this);
    Worldmap::Event::Clear();  // scripts get no events while the world ends
    auto end = [&](size_t index) { Try(moduleList_[index], "Fini", [&] { moduleList_[index]->Fini(); }); };
    // After a complete start the count equals the list's size, and there is no entry at that
    // index. With three modules and a count of 1, module 1 ends here and module 0 in the loop
    // below. The loop lowers the count before each Fini, so a module that is ending gets no more
    // updates.
    if (std::exchange(isLoadBegin_, false) && !isLoadEnd_) end(initedModuleCount_);
    while (initedModuleCount_ > 0) end(--initedModuleCount_);
    WorldPicture::Instance().TakeBack();
    Battle::ClientBattleManager::Instance().IsNewbieBattle = false;  // the scripts that reset it have ended
    tickTimer_ = std::numeric_limits<float>::lowest();
    // This comes last, because a failing Fini above adds an entry.
    troubles_.clear();
}

void Game::Update() {
    Try(nullptr, "Update", [] { GameStateManager::Instance().Update(); });
    double now = engine::Time::Now();
    if (engine::Time::HasCome(tickTimer_ + TICK_INTERVAL, now)) {
        // Taking the present time instead of adding the interval drops missed ticks: after a frame
        // of 0.35 seconds there is one Tick, not three.
        tickTimer_ = now;
        Tick();
    }
    ForEachRunning("Update", &IModule::Update);
}

void Game::Tick() {
    Try(nullptr, "Tick", [] { GameStateManager::Instance().Tick(); });
    ForEachRunning("Tick", &IModule::Tick);
}

void Game::LateUpdate() {
    ForEachRunning("LateUpdate", &IModule::LateUpdate);
}

// The count may change during the loop, because a module may run a script that initializes or ends modules.
void Game::ForEachRunning(const char* step, void (IModule::*call)()) {
    for (size_t i = 0; i < initedModuleCount_; ++i) {
        IModule* module = moduleList_[i];
        // IsInited is asked inside Try, so that its errors are caught as well.
        Try(module, step, [&] {
            if (module->IsInited()) (module->*call)();
        });
    }
}

// An error that repeats is logged only once, but after a while the player gets a message box.
void Game::Try(const IModule* module, const char* step, base::FunctionRef<void()> run) {
    std::string error;
    try {
        run();
        // A success forgets the step's failures, so only an unbroken row of them counts.
        if (!troubles_.empty()) troubles_.erase({module, step});
        return;
    } catch (const std::exception& fault) {
        error = fault.what();
    }
    constexpr int MANY = 30;
    // Looked up only after the run, because a run that calls Fini clears the map.
    Trouble& trouble = troubles_[{module, step}];
    // A different text is logged again, but the count goes on.
    if (std::exchange(trouble.error, error) != error)
        base::log::Error(base::Format("{0} of {1}: {2}", step, module ? NameOf(*module) : "the game state", error));
    // With ==, the box comes at the 30th failure in a row and not again at the 31st.
    if (++trouble.times == MANY) TellPlayer();
}

// Until all modules are ready, only the update screen can show a message.
void Game::TellPlayer() const {
    if (initedModuleCount_ == moduleList_.size())
        XUILogic::OpenAlertReconnectFailed();
    else if (!UpdateScreen().IsMessageBoxOpen())
        OpenFailureBox("LoadFailed");
}

DESCRIBE(Game, "Client.Game") {
    MEMBERS(Init, IsInited, Fini, GetModuleCount, GetInitedModuleCount);
    PROPERTIES(Instance);
}

}  // namespace Client
