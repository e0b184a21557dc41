#include "battle/battle_states.h"

#include "audio/audio_source_manager.h"
#include "base/describe.h"
#include "battle/battle_manager.h"
#include "battle/debug_battle.h"
#include "battle/frame_change.h"
#include "battle/gfx/gfx_action.h"
#include "battle/gfx/sub_caster.h"
#include "battle/gfx/unit_effects.h"
#include "battle/presentation/cut_ins.h"
#include "battle/presentation/intro_show.h"
#include "battle/presentation/post_processing.h"
#include "battle/presentation/unit_indicators.h"
#include "battle/resource_preload.h"
#include "battle/skills/steal_buff.h"
#include "battle/units/battle_unit_manager.h"
#include "battle/units/hit_effects.h"
#include "config/config_data_manager.h"
#include "core/net_data_manager.h"
#include "engine/time.h"
#include "framework/xui_logic.h"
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

void BattleLoadingState::NativeOnEnter() {
    NetDataManager::Instance().BattleInfo.Clear();
    XUILogic::OpenLoading();
}

void BattleLoadingState::NativeOnLeave() {
    XUILogic::CloseLoading();
    inited_ = false;
}

// The first tick builds the battle, one that finds everything there puts the units in their places, and the next one
// begins.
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
    // Without a report the battle is over as soon as it starts.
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
}

// What effects do to the screen and the units.
static void ResetScreen() {
    BattleBlackScreenManager::Instance().ResetBlackScreen();
    BattleFrameChangeManager::Instance().Clear();
    BattleUnitScaleManager::Instance().ResetBattleUnitScale();
    BattleUnitHideManager::Instance().ResetBattleUnitHide();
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
    StealBuffProcessor::Instance().Update(dt * BattleUnitManager::Instance().Speed);
    BeforeBattleShowManager::Instance().Update(dt);
    BattleVertDrawCinemaManager::Instance().BattleUpdate(dt);
    BattleSkillResourcePreloadManager::Instance().Tick();
}

void BattleState::NativeOnLeave() {
    BattleSkillGFXActionPostProcessingCinemaManager::Instance().Clear();
    DebugBattle::Instance().Clear();
    ResetScreen();
    BattleSceneInteractiveEffectManager::Instance().ResetBattleSceneInteractiveEffect();
    BattleVertDrawCinemaManager::Instance().ResetBattleVertDrawCinema();
    BattleSkillResourcePreloadManager::Instance().Stop();
    BattleUnitIndicatorManager::Instance().Clear();
    Scene::SceneManager::Instance().DestroyScene();
    StealBuffProcessor::Instance().Clear();
    Manager().Clear();
    BattleUnitManager::Instance().UnloadResource();

    // The next battle shows the same report when its kind goes on.
    auto& manager = Manager();
    if (!manager.IsSPInstanceBattle && !manager.IsLocalBattle && !manager.IsPVPBattle && !manager.IsFactionBossBattle)
        NetDataManager::Instance().reportData.reportData = nullptr;
    BattleUnitManager::Instance().Clear();
    BattlePlayerManager::Instance().Clear();
    XUI::XUIDemageNumManager::Instance().Clear();
    GFXManager::Instance().Fini();
    GFXCaster::GFXSubCasterManager::Instance().Fini();
    GFXActionManager::Instance().Fini();
    BattleGethitEffectManager::Instance().DestroyAllHitEffect();
    AudioSourceManager::Instance().Fini();
    NetDataManager::Instance().BattleInfo.Clear();
    BeforeBattleShowManager::Instance().Clear();
    if (auto group = std::exchange(manager.BattleResourceGroup, nullptr))
        ResourceGroupManager::Instance().Release(group);
    ResourceManager::Instance().Clean(ResourceManager::All);
}

DESCRIBE(BattleLoadingState, "Client.BattleLoadingState") {
    type.base<GameState>().constructor<>();
}

DESCRIBE(BattleState, "Client.BattleState") {
    type.base<GameState>().constructor<>();
}

}  // namespace Client
