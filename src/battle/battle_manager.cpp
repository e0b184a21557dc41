/*
 * Turns a battle report into two sides with their units, plays it back and tears the result down
 * again. SetBattleReport fills the state, StartBattle starts the playback, Update drives it frame
 * by frame, and FinishBattle, called directly or through SkipBattle, stops it. Clear then empties
 * the object for the next report. Sides and units live in their own managers and are looked up by
 * id, while the UI learns about the battle through the shared BattleInfo data.
 */
#include "battle/battle_manager.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "battle/battle_states.h"
#include "battle/config.h"
#include "battle/debug_battle.h"
#include "battle/placement.h"
#include "battle/presentation/cut_ins.h"
#include "battle/presentation/post_processing.h"
#include "battle/resource_preload.h"
#include "battle/units/battle_unit_manager.h"
#include "core/net/net_message_manager.h"
#include "core/net_data_manager.h"
#include "engine/graphics/camera.h"
#include "engine/keep.h"

namespace Client::Battle {

using namespace Report;
using Unit::BattleUnitManager;

static LogicData::BattleInfoLogicData& Screens() {
    return NetDataManager::Instance().BattleInfo;
}

// Only sends the request. The reply's handler stores the report and the viewer's id and changes to
// the loading state, which calls SetBattleReport. IsLocalBattle is reset so that FinishBattle
// doesn't go on to the next report file.
void ClientBattleManager::BattleReplay(int64_t id) {
    IsLocalBattle = false;
    NetMessageManager::Instance().GetProcessor<BattleGetReplayMessage>()->Send(id);
}

// Set-up.

void ClientBattleManager::SetBattleReport(std::shared_ptr<BattleReport> report,
                                          const Framework::ResourceGroupRef& group) {
    // SetSide treats a camp that is already in this map as a duplicate, so the entries of an
    // earlier battle have to go first.
    campPlayer_.clear();
    BattleFinish = false;
    battleReport_ = std::move(report);
    const auto& sides = battleReport_->playerSnapshots;
    const std::optional<size_t> viewer = ViewerOf(*battleReport_);
    // If the viewer is in neither snapshot, the side with camp 0 takes the lower half.
    for (size_t i = 0; i < sides.size(); ++i) SetSide(*sides[i], viewer ? i == *viewer : sides[i]->camp == 0, group);

    playback_ = std::make_shared<Playback>(battleReport_);
    // 11 round reports give 10. The size is cast before the subtraction, so an empty list gives -1
    // and doesn't wrap around.
    TotalRound = int(battleReport_->roundReports.size()) - 1;
    Screens().TotalRound = TotalRound;
    Screens().CurRound = 0;
    Screens().MaxRound = battleReport_->maxRound;
    // Has to follow the SetSide calls: Winner looks up the units that they create, and
    // GetPlayerIDByCamp reads the camps that they enter.
    results_.SetBattleUnitResult(battleReport_->unitResult);
    Screens().WinPlayerID = GetPlayerIDByCamp(results_.Winner());

    Camera = std::make_shared<BattleCamera>();
    BattleCamera::Load(Camera, group);
    StartResourcePreload(*battleReport_);
    // Until the clip has arrived, or if the asset is of another type, beginShowClip_ stays null
    // and PlayCameraBeginShow does nothing.
    group->LoadAsync(Config().BattleCameraBeginShowAnimationPath, [this](Framework::ResourceRef resource) {
        beginShowClip_ = dynamic_cast<engine::AnimationClip*>(resource->Asset());
    });
}

// Returns the index of the viewer's side and also updates the two viewer fields, but only if a
// side matches; otherwise they keep their values. In a newbie battle the requested id is ignored
// and replaced by that of the side with camp 0.
std::optional<size_t> ClientBattleManager::ViewerOf(const BattleReport& report) {
    auto& sides = report.playerSnapshots;
    auto viewer = std::find_if(sides.begin(), sides.end(), [&](auto& side) {
        return IsNewbieBattle ? side->camp == 0 : side->roleId == BattleReplayViewerID;
    });
    if (viewer == sides.end()) return {};
    BattleReplayViewerID = (*viewer)->roleId;
    BattleReplayViewerIsAttacker = (*viewer)->camp == 0;
    return viewer - sides.begin();
}

// The viewer's side gets the lower half of the screen.
void ClientBattleManager::SetSide(const PlayerSnapshot& snapshot, bool isViewersSide,
                                  const Framework::ResourceGroupRef& group) {
    // ID, Camp and PlayerPosType must be set before the loop below, because CreateBattleHero hands
    // them on to each unit.
    auto& player = BattlePlayerManager::Instance().GetBattlePlayer(snapshot.roleId);
    player.ID = snapshot.roleId;
    player.Name = snapshot.name;
    player.GuildName = snapshot.guildName;
    player.Camp = snapshot.camp;
    player.PlayerPosType = int(isViewersSide ? PlayerUIPosType::E_Down : PlayerUIPosType::E_Up);
    player.IsPlayer = snapshot.isPlayer;
    player.FightPower = snapshot.fightPower;

    auto isTwice = [&](const char* what) {
        BattleLog::DebugLogError(base::Format("{0} is Exist! isPlayer : {1}", what, snapshot.isPlayer));
    };
    base::OrderedMap<int, int64_t> positions;
    // Summed as doubles, so that adding up many units can't overflow an int. Whole is applied to
    // the totals at the end.
    double hp = 0, soldiers = 0, troops = 0;
    for (auto& unit : snapshot.units) {
        const double soldierCount = AttributeOf(*unit, Constant::HeroAttributeType::SOL_NUM);
        // The HP attribute counts per soldier: 100 soldiers with 12.5 each make a unit of 1250.
        const int unitHP = Whole(soldierCount * AttributeOf(*unit, Constant::HeroAttributeType::HP));
        player.CreateBattleHero(unit, unitHP, group);
        // A taken position is only logged. The unit has been created by then and still counts in
        // the totals.
        if (!positions.Add(unit->position, unit->unitId)) isTwice("unit.position");
        hp += unitHP;
        soldiers += Whole(soldierCount);
        troops += unit->oriMaxTroopCount;
    }
    // These maxima are also the caps that BattleHPChanged applies to later totals.
    player.MaxHP = player.CurHP = Whole(hp);
    player.MaxSoldierCount = player.AliveSoldierCount = Whole(soldiers);
    player.OriMaxTroopCount = Whole(troops);
    // The first player of a camp stays in the map; a second one is logged and not entered.
    if (!campPlayer_.emplace(CampType(snapshot.camp), snapshot.roleId).second) isTwice("player.Camp");
    Screens().SetBattlePlayerData(player);

    // A separate pass, since the scene positions are worked out from the positions of all units of
    // the side together.
    for (auto& [id, position] : UnitPosHelper::SortUnitScenePosDic(positions, player.PlayerUIPosType())) {
        auto* unit = BattleUnitManager::Instance().GetBattleUnit(id);
        if (!unit) continue;
        unit->Pos = position;
        // Three columns to a row. Position 5 is in column 2, which the upper side mirrors to 0,
        // because it faces the viewer.
        const int column = position % 3;
        unit->SetUIPos(isViewersSide ? column : 2 - column);
    }
}

int64_t ClientBattleManager::GetPlayerIDByCamp(CampType camp) const {
    auto player = campPlayer_.find(camp);
    return player == campPlayer_.end() ? 0 : player->second;
}

void ClientBattleManager::AllBattleUnitAddBeginCD() {
    for (auto& unit : BattleUnitManager::Instance().GetAllBattleUnits()) unit->InitBeginCD();
}

void ClientBattleManager::StartResourcePreload(const BattleReport& report) {
    auto& postProcessing = BattleSkillGFXActionPostProcessingCinemaManager::Instance();
    postProcessing.Clear();
    for (int gfxAction : report.gfxList) postProcessing.InitSkillGFXActionPostProcessingCinemas(gfxAction);

    // Drops repeated skills but keeps their order: 7, 3, 7 becomes 7, 3. Both managers below get
    // the same list.
    std::vector<int> skills;
    for (int skill : report.skillList)
        if (std::find(skills.begin(), skills.end(), skill) == skills.end()) skills.push_back(skill);
    BattleVertDrawCinemaManager::Instance().InitVertDrawCinemas(skills);
    BattleSkillResourcePreloadManager::Instance().InitPreloadSkillList(skills);
}

// Playback.

void ClientBattleManager::StartBattle() {
    // Clear drops the report, so starting again after it without a new SetBattleReport also ends
    // here.
    if (!battleReport_) throw std::logic_error("There is no battle to start");
    // A repeated call while the battle runs must not apply the opening buffs a second time.
    if (std::exchange(Running, true)) return;
    SyncBeginBuff();
    ArmyFightRunning = true;
    playback_->Start();
}

// An effect whose target doesn't exist is logged and skipped, so the other units still get theirs.
// The UI is refreshed once, after the last effect.
void ClientBattleManager::SyncBeginBuff() {
    for (auto& effect : battleReport_->beginBuff) {
        if (auto* unit = BattleUnitManager::Instance().GetBattleUnit(effect->targetId))
            unit->GetBuffProcessor().SyncBeginBuff(*effect);
        else
            base::log::Error(base::Format("SyncBeginBuff effect.targetId :{0} is invalid !!!", effect->targetId));
    }
    Screens().RefreshBuffInfo();
}

// Update advances this counter only while the battle is neither paused nor finished, so a pause
// also holds the wait.
void ClientBattleManager::StartRoundWait() {
    roundWait_.Redefine(Config().BattleRoundWaitTime);
}

void ClientBattleManager::Update(float deltaTime) {
    // Comes before the check for a pause, so that the lens still follows a turned phone while the
    // battle is paused or finished.
    if (Camera) Camera->Update();
    if (IsPause() || BattleFinish) return;
    roundWait_.Increase(deltaTime);
    std::shared_ptr(playback_)->Update(deltaTime, Speed());  // the copy keeps playback alive if the battle ends
    // The request is consumed only while the guide's pause is on. One that is made earlier stays
    // set until that pause begins.
    if (PauseByGuide && std::exchange(IsResumeGuideBattle, false)) ResumeGuideBattle();
}

// Looks up place 1 (front) or 3 on the lower side. Without a battle scene or such a place, the
// result is the zero vector.
base::Vector3 ClientBattleManager::GetGuideBattleUnitPos(bool isFront) const {
    auto scene = Scene::SceneManager::Instance().GetCurScene<Scene::BattleScene>();
    auto* place = scene ? scene->GetBattleUnitPos(PlayerUIPosType::E_Down, isFront ? 1 : 3) : nullptr;
    return place ? base::Vector3(place->PosX, place->PosY, place->PosZ) : base::Vector3(0);
}

// Does nothing if the camera or the clip isn't there yet. Clear destroys the Animation component
// that is added here.
void ClientBattleManager::PlayCameraBeginShow() {
    auto* camera = Camera && Camera->XCamera() ? Camera->XCamera()->Camera() : nullptr;
    if (!camera || !beginShowClip_) return;
    auto& animation = camera->GetObject().GetOrAdd<engine::Animation>();
    animation.AddClip(beginShowClip_, "BattleBeginShow");
    animation.Play("BattleBeginShow");
}

void ClientBattleManager::FinishBattle() {
    Running = false;
    DebugBattle::Instance().Clear();
    // From here on the code runs once per battle. BattleFinish stays set until Clear or the next
    // SetBattleReport.
    if (std::exchange(BattleFinish, true)) return;
    playback_->Stop();
    // Units that were running when playback stopped become idle.
    for (auto& unit : BattleUnitManager::Instance().GetAllBattleUnits()) {
        if (!std::exchange(unit->IsMoving, false)) continue;
        unit->SetArmyMoveAndRotateFlag(false);
        unit->TryPlayIdle();
    }
    IsConituneLocalBattle = ArmyFightRunning = false;
    // With another report file waiting, the end of the battle isn't announced to the UI. The
    // continue flag is set after the call, having been reset just above.
    if (IsLocalBattle && CanRunNextLoaclBattle()) {
        RunNextLocalBattle();
        IsConituneLocalBattle = true;
        return;
    }
    BattleVertDrawCinemaManager::Instance().ResetBattleVertDrawCinema();
    Screens().RefreshBattleEnd();
}

void ClientBattleManager::SkipBattle() {
    if (!Running || BattleFinish) return;
    BattleFrameChangeManager::Instance().Clear();
    // The modules stand still from here on. Clear lifts the pause through RecoverSpeed.
    SetIsPause(true);
    FinishBattle();
}

// Keeps BattleReplayViewerID, IsNewbieBattle, IsLocalBattle and BattleResourceGroup. EndBattle
// still needs the last two after this call.
void ClientBattleManager::Clear() {
    Running = IsPauseGuideBattle = IsResumeGuideBattle = false;
    ActionBattleHeroIndex = 0;
    DeadBattleUnitList.clear();
    // The flag survives only if both were set. A continue flag on its own is used up without
    // turning the flag on.
    IsSPInstanceBattle &= std::exchange(IsContinueSPInstanceBattle, false);
    IsPVPBattle &= std::exchange(IsContinuePVPBattle, false);
    IsFactionBossBattle &= std::exchange(IsContinueFactionBossBattle, false);
    ArmyFightRunning = false;
    if (Camera) {
        auto* camera = engine::Camera::Main();
        // The opening animation sits on the main camera itself, which the world map gets back, so
        // it is removed before Dispose.
        if (auto* show = camera ? camera->GetObject().Get<engine::Animation>() : nullptr) show->Destroy();
        Camera->Dispose();
        Camera = nullptr;
    }
    BattleFinish = IsFinishBeginMove = false;
    playback_->Stop();
    // A playback without a report takes the old one's place, so that Update and GetPlayback can
    // dereference playback_ between battles too.
    engine::KeepThisFrame(std::exchange(playback_, std::make_shared<Playback>(nullptr)));
    TotalRound = 0;
    battleReport_ = nullptr;
    campPlayer_.clear();
    RecoverSpeed();
    PauseByGuide = false;
    FinishRoundWait();
    results_.Clear();
    beginShowClip_ = nullptr;
}

// Scripts reach the members by these names, odd spellings included, so renaming one here means
// changing the scripts too.
DESCRIBE(ClientBattleManager, "Client.Battle.ClientBattleManager") {
    using T = ClientBattleManager;
    MEMBERS(BattleReplay, StartBattle, FinishBattle, SkipBattle, ChangeSpeedLevel, ResumeGuideBattle,
            GetGuideBattleUnitPos, ActionBattleHeroIndex, ArmyFightRunning, BattleFinish, BattleReplayViewerID,
            BattleReplayViewerIsAttacker, BattleResourceGroup, Camera, IsConituneLocalBattle,
            IsContinueFactionBossBattle, IsContinuePVPBattle, IsContinueSPInstanceBattle, IsFactionBossBattle,
            IsFinishBeginMove, IsLocalBattle, IsNewbieBattle, IsPVPBattle, IsPauseGuideBattle, IsResumeGuideBattle,
            IsSPInstanceBattle, PauseByGuide, Running, RunningSkillID, TotalRound, checkGuideByPauseBattleHandler);
    PROPERTIES(Instance, CurrentRound);
    type.function("GetTempInstance", &T::Instance);
    type.property("CurSpeedLevel", &T::CurSpeedLevel, &T::SetCurSpeedLevel);
    type.property("IsPause", &T::IsPause, &T::SetIsPause);
    type.property("IsPlay3DSkillShow", &T::IsPlay3DSkillShow, &T::SetIsPlay3DSkillShow);
}

}  // namespace Client::Battle
