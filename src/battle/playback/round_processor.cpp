/*
 * Plays a battle report as a chain of callbacks. Starting a round starts its first unit report,
 * the end of a unit report starts the next, and after the last one ClientRoundReportProcessor
 * waits until its Update begins another round. roundNum_ and runningUnitReportIndex_ hold the
 * position; both are set before a report runs, since one without events ends within the very call
 * that starts it. ProcessServerBattleReport has to come before StartBattle, which otherwise finds
 * no rounds and finishes the battle.
 */
#include "battle/playback/round_processor.h"

#include "battle/battle_manager.h"
#include "battle/debug_battle.h"
#include "battle/presentation/unit_indicators.h"
#include "battle/units/battle_unit_manager.h"
#include "core/net_data_manager.h"
#include "engine/keep.h"

namespace Client::Battle {

using Unit::BattleUnitManager;

static ClientBattleManager& Manager() {
    return ClientBattleManager::Instance();
}
static LogicData::BattleInfoLogicData& Screens() {
    return NetDataManager::Instance().BattleInfo;
}

ClientUnitReport::ClientUnitReport(int unitNumInRound, ClientRoundReport& round,
                                   std::shared_ptr<Report::UnitReport> unitReport)
    : UnitNumInRound(unitNumInRound),
      BaseRoundReport(round),
      BaseUnitReport(std::move(unitReport)),
      EventsIsEmpty(BaseUnitReport->events.empty() && BaseUnitReport->isRoundOver),
      processor_(*this) {
    // A report without events still goes to the processor unless it also ends the unit's turn;
    // just the combination of both takes the short way through Run.
    if (!EventsIsEmpty) processor_.ProcessBattleEventReport();
}

int ClientUnitReport::GetRoundNum() const {
    return BaseRoundReport.RoundNum;
}

void ClientUnitReport::Run() {
    if (EventsIsEmpty)
        FinishClientUnitReport();
    else
        processor_.RunNextClientBattleEventReport();
}

void ClientUnitReport::FinishClientUnitReport() {
    if (BaseUnitReport->isRoundOver)
        if (auto* unit = BattleUnitManager::Instance().GetBattleUnit(BaseUnitReport->unitId))
            unit->AddBattleUnitCurCD();
    // This has to be set before the round is told, because CanFinishRoundReport looks at it for
    // the last report too.
    IsFinish = true;
    BaseRoundReport.FinishClientUnitReport(UnitNumInRound);
}

ClientRoundReport::ClientRoundReport(ClientRoundReportProcessor& processor, std::shared_ptr<Report::RoundReport> round)
    : RoundNum(round->round - 1), processor_(processor), round_(std::move(round)) {
    for (auto& unitReport : round_->unitReports)
        clientUnitReportList_.emplace_back(int(clientUnitReportList_.size()), *this, unitReport);
}

void ClientRoundReport::RunClientUnitReport() {
    if (clientUnitReportList_.empty()) return processor_.FinishRoundReport(RoundNum);
    // The index is -1 at first, so this starts report 0. If all reports have been started, the
    // call can at most finish the round.
    if (runningUnitReportIndex_ + 1 < int(clientUnitReportList_.size())) return Start(runningUnitReportIndex_ + 1);
    if (CanFinishRoundReport()) processor_.FinishRoundReport(RoundNum);
}

void ClientRoundReport::FinishClientUnitReport(int unitNum) {
    if (unitNum + 1 < int(clientUnitReportList_.size())) return Start(unitNum + 1);
    if (CanFinishRoundReport()) processor_.FinishRoundReport(RoundNum);
}

// The end of a unit's turn moves the action bar on and marks the unit.
void ClientRoundReport::Start(int unitNum) {
    // The index must be set before Run: a turn without events finishes inside Run and starts the
    // next report from there, so the index may be further on when Run returns.
    DebugBattle::Instance().SmallRoundNum = runningUnitReportIndex_ = unitNum;
    auto& unitReport = clientUnitReportList_[unitNum];
    if (unitReport.BaseUnitReport->isRoundOver) {
        ChangeMovingSequenceUI();
        auto& indicators = BattleUnitIndicatorManager::Instance();
        if (unitReport.EventsIsEmpty)
            indicators.HideRootGFX();
        else
            indicators.ShowRootGFX(unitReport.BaseUnitReport->unitId);
    }
    unitReport.Run();
}

bool ClientRoundReport::CanFinishRoundReport() const {
    // The flag works once: reading it clears it, and the round then counts as finished even if
    // some reports aren't.
    if (std::exchange(DebugBattle::Instance().DriectlyFinish, false)) return true;
    return std::all_of(clientUnitReportList_.begin(), clientUnitReportList_.end(), [](auto& r) { return r.IsFinish; });
}

void ClientRoundReport::Update(float deltaTime) {
    for (auto& unitReport : clientUnitReportList_) unitReport.GetClientBattleEventProcessor().Update(deltaTime);
}

void ClientRoundReport::DirectlyToFinishClientBattleEventReport() {
    if (runningUnitReportIndex_ < 0) return;
    auto& running = clientUnitReportList_[runningUnitReportIndex_];
    running.GetClientBattleEventProcessor().DirectlyToFinishClientBattleEventReport();
}

void ClientRoundReport::InitMovingSequenceUI() {
    auto& screens = Screens();
    screens.ClearActionBattleHeroList();
    Manager().ActionBattleHeroIndex = 0;
    // Without a sequence the bar stays empty, and the dead aren't added either.
    if (!round_->movingSequence.empty()) {
        for (auto& entry : round_->movingSequence)
            if (auto* unit = BattleUnitManager::Instance().GetBattleUnit(entry->unitId); unit && entry->isShow)
                screens.AddActionBattleHero(unit->ActionBarEntry());
        auto& dead = Manager().DeadBattleUnitList;
        // The dead follow the sequence, from the last in their list to the first. Those whose
        // object is gone are skipped.
        for (auto unit = dead.rbegin(); unit != dead.rend(); ++unit)
            if (auto there = unit->lock()) screens.AddActionBattleHero(there->ActionBarEntry());
    }
    screens.RefreshBattleActionBar();
}

void ClientRoundReport::ChangeMovingSequenceUI() {
    // The bar gets the index before it is increased, so the first turn that ends shows 0 and the
    // second 1.
    Screens().ActionBattleHeroIndex = Manager().ActionBattleHeroIndex;
    Screens().RefreshBattleActionBar();
    ++Manager().ActionBattleHeroIndex;
}

void ClientRoundReportProcessor::ProcessServerBattleReport(const Report::BattleReport& report) {
    for (size_t i = 1; i < report.roundReports.size(); ++i)
        clientRoundReportList_.push_back(std::make_shared<ClientRoundReport>(*this, report.roundReports[i]));
    roundNum_ = -1;
}

void ClientRoundReportProcessor::StartBattle() {
    roundNum_ = -1;
    RunRoundReport(0);
}

void ClientRoundReportProcessor::Update(float deltaTime) {
    // A round that starts here already gets its first Update in the same frame, from the loop
    // below.
    if (waitCounter_.IsNotExceed() && waitCounter_.Increase(deltaTime)) RunRoundReport(needRunRoundNum_);
    // The loop runs over a copy, as an event may end the battle and empty the list meanwhile. The
    // copied pointers also keep the rounds alive.
    for (auto& round : std::vector(clientRoundReportList_)) round->Update(deltaTime);
}

void ClientRoundReportProcessor::RunRoundReport(int n) {
    BattleUnitIndicatorManager::Instance().HideRootGFX();
    // The number n just rejects a request for a round already passed; the round that runs is the
    // one after roundNum_. At the start n is 0 and roundNum_ goes from -1 to 0.
    if (n < roundNum_ || Manager().BattleFinish) return;
    // This also covers a report with nothing but its set-up round: the list is empty, and 0 >= 0
    // finishes the battle.
    if (roundNum_ + 1 >= int(clientRoundReportList_.size())) return Manager().FinishBattle();
    DebugBattle::Instance().RoundNum = ++roundNum_;
    Screens().CurRound = roundNum_ + 1;
    auto round = clientRoundReportList_[roundNum_];
    round->InitMovingSequenceUI();
    if (roundNum_ == 0 && std::exchange(Manager().IsPauseGuideBattle, false)) {
        // The first round is now prepared but none of its units has started; ResumeGuideBattle
        // starts them. If the resume flag is already set, the battle goes on without a pause.
        Manager().PauseByGuide = !Manager().IsResumeGuideBattle;
        if (Manager().PauseByGuide) return;
    }
    round->RunClientUnitReport();
}

void ClientRoundReportProcessor::ResumeGuideBattle() {
    if (roundNum_ < 0 || roundNum_ >= int(clientRoundReportList_.size())) return Manager().FinishBattle();
    // roundNum_ stays as it is, because RunRoundReport had already moved to this round before it
    // paused.
    auto round = clientRoundReportList_[roundNum_];
    round->RunClientUnitReport();
}

void ClientRoundReportProcessor::FinishRoundReport(int roundNum) {
    DebugBattle::Instance().DriectlyFinish = false;
    // After the last round the battle finishes without the wait: with 5 rounds, roundNum_ is 4 and
    // 5 >= 5.
    if (roundNum_ + 1 >= int(clientRoundReportList_.size())) return Manager().FinishBattle();
    needRunRoundNum_ = roundNum + 1;
    waitCounter_.Redefine(WAIT_BETWEEN_ROUNDS);
}

void ClientRoundReportProcessor::DirectlyToFinishClientBattleEventReport() {
    if (roundNum_ < 0 || roundNum_ >= int(clientRoundReportList_.size())) return;
    auto round = clientRoundReportList_[roundNum_];
    round->DirectlyToFinishClientBattleEventReport();
}

// The battle may end in the middle of an event: what runs stays until the frame is over.
void ClientRoundReportProcessor::Clear() {
    for (auto& round : std::exchange(clientRoundReportList_, {})) engine::KeepThisFrame(round);
    needRunRoundNum_ = roundNum_ = -1;
    // Ending the wait keeps Update from starting a round that was still due.
    waitCounter_.Exceed();
}

}  // namespace Client::Battle
