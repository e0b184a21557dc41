// Runs the rounds of a battle, and in each the reports of its units, strictly one after the other.
#pragma once

#include "battle/playback/event_processor.h"

namespace Client::Battle {

class ClientRoundReport;

// What one unit does when it is its turn.
class ClientUnitReport {
public:
    ClientUnitReport(int unitNumInRound, ClientRoundReport& round, std::shared_ptr<Report::UnitReport> unitReport);

    const int UnitNumInRound;
    ClientRoundReport& BaseRoundReport;
    const std::shared_ptr<Report::UnitReport> BaseUnitReport;
    bool EventsIsEmpty = false;  // the unit's turn passes without anything
    bool IsFinish = false;

    ClientBattleEventProcessor& GetClientBattleEventProcessor() { return processor_; }
    int GetRoundNum() const;
    void Run();
    void FinishClientUnitReport();

private:
    ClientBattleEventProcessor processor_;
};

class ClientRoundReportProcessor;

class ClientRoundReport {
public:
    ClientRoundReport(ClientRoundReportProcessor& processor, std::shared_ptr<Report::RoundReport> round);

    const int RoundNum;  // from 0; the report's first round is not played
    void RunClientUnitReport();
    void FinishClientUnitReport(int unitNum);
    void Update(float deltaTime);
    void InitMovingSequenceUI();
    void DirectlyToFinishClientBattleEventReport();

private:
    void Start(int unitNum);
    bool CanFinishRoundReport() const;
    void ChangeMovingSequenceUI();

    ClientRoundReportProcessor& processor_;
    std::shared_ptr<Report::RoundReport> round_;
    std::deque<ClientUnitReport> clientUnitReportList_;
    int runningUnitReportIndex_ = -1;
};

class ClientRoundReportProcessor {
public:
    static constexpr float WAIT_BETWEEN_ROUNDS = 0.5f;  // seconds of battle time

    void ProcessServerBattleReport(const Report::BattleReport& report);
    void StartBattle();
    void Update(float deltaTime);
    void FinishRoundReport(int roundNum);
    void ResumeGuideBattle();
    int RoundNum() const { return roundNum_; }  // -1 before the first
    void DirectlyToFinishClientBattleEventReport();
    void Clear();

private:
    void RunRoundReport(int n);

    std::vector<std::shared_ptr<ClientRoundReport>> clientRoundReportList_;
    int needRunRoundNum_ = -1;
    Framework::Counter waitCounter_{0};
    int roundNum_ = -1;
};

}  // namespace Client::Battle
