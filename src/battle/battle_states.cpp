#include "battle/battle_states.h"

#include "audio/audio_source_manager.h"
#include "base/describe.h"
#include "battle/battle_manager.h"
#include "battle/battle_speed.h"
#include "battle/debug_battle.h"
#include "battle/gfx/gfx_action.h"
#include "battle/gfx/sub_caster.h"
#include "battle/gfx/unit_effects.h"
#include "battle/presentation/cut_ins.h"
#include "battle/presentation/intro_show.h"
#include "battle/presentation/post_processing.h"
#include "battle/presentation/unit_indicators.h"
#include "battle/resource_preload.h"
#include "battle/units/battle_unit_manager.h"
#include "battle/units/hit_effects.h"
#include "cinema/cinema_manager.h"
#include "config/config_data_manager.h"
#include "core/net_data_manager.h"
#include "core/xui_logic.h"
#include "engine/time.h"
#include "net/messages/BattleGetReplay.h"
#include "net/messages/BattleGetReplay_Re.h"
#include "ui/damage_numbers.h"
#include "ui/manager.h"

namespace Client {

using namespace Battle;
using namespace GFXProcessor;
using namespace GFXProcessor::GFXAction;
using Battle::Unit::BattleUnitManager;
using Framework::ResourceGroupManager, Framework::ResourceManager, Framework::ModelManager;

static const ProcessorList::Entry<BattleGetReplayMessage> REPLAY;

static ClientBattleManager& Manager() {
    return ClientBattleManager::Instance();
}

BattleGetReplayMessage::BattleGetReplayMessage()
    : NetMessageProcessor(
          {Vortel::Realm::BattleGetReplay::PROTOCOL_TYPE, Vortel::Realm::BattleGetReplay_Re::PROTOCOL_TYPE}) {}

void BattleGetReplayMessage::Send(int64_t replayid) {
    auto request = base::MakeShared<Vortel::Realm::BattleGetReplay>();
    request->id = replayid;
    DoSend(request);
}

void BattleGetReplayMessage::OnReceive(const Protocol& protocol) {
    auto& reply = static_cast<const Vortel::Realm::BattleGetReplay_Re&>(protocol);
    Manager().BattleReplayViewerID = reply.observerId;
    NetDataManager::Instance().reportData.reportData = reply.replay;
    GameStateManager::Instance().Change(std::make_shared<BattleLoadingState>());
}

void BattleGetReplayMessage::OnError(const Protocol&) {
    auto state = GameStateManager::Instance().CurrentState();
    if (state && state->Name() == "WorldState") return;
    Manager().IsNewbieBattle = Manager().IsContinueSPInstanceBattle = false;
    GameStateManager::Instance().Change("WorldLoadingState");
}

// Ends black screen, scaling and hiding of units, and the timer of slow motion.
static void ResetScreen() {
    BattleBlackScreenManager::Instance().ResetBlackScreen();
    BattleFrameChangeManager::Instance().Clear();
    BattleUnitScaleManager::Instance().ResetBattleUnitScale();
    BattleUnitHideManager::Instance().ResetBattleUnitHide();
}

// Cleans up after a battle, or after one that was still loading.
static void EndBattle() {
    auto& manager = Manager();
    ResetScreen();  // before the units are destroyed, since it restores their looks
    BattleVertDrawCinemaManager::Instance().ResetBattleVertDrawCinema();
    manager.Clear();  // stops playback and restores the normal time scale

    // Drop the report that was shown, unless it came from a file or another battle of the same kind follows: only then
    // has Clear left the flag of that kind set. A report that arrived during the battle is kept for the next one.
    auto& held = NetDataManager::Instance().reportData.reportData;
    const auto shown = std::exchange(manager.ReportAsItCame, nullptr);
    const bool goesOn =
        manager.IsSPInstanceBattle || manager.IsLocalBattle || manager.IsPVPBattle || manager.IsFactionBossBattle;
    if (held == shown && !goesOn) held = nullptr;

    // Destroy the units before the effects, because a unit stops its own effects when it is destroyed.
    BattleUnitIndicatorManager::Instance().Clear();
    BattleUnitManager::Instance().UnloadResource();
    BattleUnitManager::Instance().Clear();
    BattlePlayerManager::Instance().Clear();
    XUI::XUIDemageNumManager::Instance().Clear();
    GFXManager::Instance().Fini();
    GFXCaster::GFXSubCasterManager::Instance().Fini();
    GFXActionManager::Instance().Fini();
    BattleSkillGFXActionPostProcessingCinemaManager::Instance().Clear();
    BattleGethitEffectManager::Instance().DestroyAllHitEffect();
    BattleSceneInteractiveEffectManager::Instance().ResetBattleSceneInteractiveEffect();
    Scene::SceneManager::Instance().DestroyScene();
    AudioSourceManager::Instance().Fini();
    BeforeBattleShowManager::Instance().Clear();
    DebugBattle::Instance().Clear();
    NetDataManager::Instance().BattleInfo.Clear();

    // Release the assets last, when nothing uses them any more.
    BattleSkillResourcePreloadManager::Instance().Stop();
    if (auto group = std::exchange(manager.BattleResourceGroup, nullptr))
        ResourceGroupManager::Instance().Release(group);
    ResourceManager::Instance().Clean(ResourceManager::All);
}

void BattleLoadingState::NativeOnEnter() {
    NetDataManager::Instance().BattleInfo.Clear();
    XUILogic::OpenLoading();
    // The battle would be played behind them. Last, since scripts that hear of their end may change the state.
    Cinema::CinemaManager::Instance().StopCutscenes();
}

void BattleLoadingState::NativeOnLeave() {
    XUILogic::CloseLoading();
    if (!std::exchange(inited_, false) || GameStateManager::Instance().NextState() == "BattleState") return;
    Manager().ReportAsItCame = nullptr;  // so that EndBattle keeps the report, which wasn't shown
    EndBattle();
}

// The first tick builds the battle. Once it is loaded, one tick puts the units at the points from which they walk in,
// and the next one enters BattleState.
void BattleLoadingState::NativeOnTick() {
    if (!std::exchange(inited_, true)) return Load();
    auto& group = Manager().BattleResourceGroup;
    auto& cutIns = BattleVertDrawCinemaManager::Instance();
    auto& postProcessing = BattleSkillGFXActionPostProcessingCinemaManager::Instance();
    if (group && group->IsValid() && cutIns.IsValid() && postProcessing.IsValid()) {
        auto& units = BattleUnitManager::Instance();
        if (units.IsWaitLoad()) return GameStateManager::Instance().Change(std::make_shared<BattleState>());
        units.InitBattlePos();
        units.InitSoldierAnim();
    }
}

void BattleLoadingState::Load() {
    // Without a report, an empty battle is loaded, which ends as soon as it starts.
    auto held = NetDataManager::Instance().reportData.reportData;
    if (!held) held = base::MakeShared<Vortel::Realm::GBattleReport>();
    auto group = Manager().BattleResourceGroup = ResourceGroupManager::Instance().Create();
    auto report = Report::BattleReportDataConverter::BattleReportConvert(*held);
    if (auto* scene = ConfigDataManager::Instance().GetBattleSceneTemplate(report->battleSceneId)) {
        Scene::SceneManager::Instance().CreateScene(std::make_shared<Scene::BattleScene>(), scene->Id, group);
        AudioSourceManager::Instance().BackgroundMusicController.Play(scene->BackgroundMusicID, true);
    }
    BattleUnitIndicatorManager::Instance().LoadGFX(group);
    Manager().SetBattleReport(std::move(report), group);
    Manager().ReportAsItCame = held;
}

void BattleState::NativeOnEnter() {
    DebugBattle::Instance().Clear();
    ResourceManager::Instance().Clean(ResourceManager::All);
    ResetScreen();
    BeforeBattleShowManager::Instance().Start();
    BattleSkillResourcePreloadManager::Instance().Start();
    Manager().EnterBattleState();
    XUI::XUIManager::ChangeStateToMain("XUIMainFight");
}

void BattleState::NativeOnUpdate() {
    const float dt = engine::Time::Delta();
    ModelManager::Instance().Tick(dt);
    BattleUnitManager::Instance().Update(dt);
    DebugBattle::Instance().Update(dt);
    Manager().Update(dt);
    BeforeBattleShowManager::Instance().Update(dt);
    BattleSkillResourcePreloadManager::Instance().Tick();
}

void BattleState::NativeOnLeave() {
    EndBattle();
}

DESCRIBE(BattleLoadingState, "Client.BattleLoadingState") {
    type.base<GameState>().constructor<>();
}

DESCRIBE(BattleState, "Client.BattleState") {
    type.base<GameState>().constructor<>();
}

}  // namespace Client
