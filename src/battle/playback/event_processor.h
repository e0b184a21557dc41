// Runs the events of one unit report in their order. What is to run next goes through two queues, of which a frame
// takes one entry each.
#pragma once

#include <deque>

#include "battle/playback/client_report.h"
#include "framework/counter.h"

namespace Client::Battle {

class ClientBattleEventProcessor {
public:
    explicit ClientBattleEventProcessor(ClientUnitReport& unitReport);

    // Building: the lists of the model from which nodes were made are empty afterwards.
    void ProcessBattleEventReport();
    void ProcessIEventReportFromClientEffectReport(const std::shared_ptr<Report::IBattleEvent>& event,
                                                   ClientEffectReport& parentCER);  // skill releases only
    ClientEffectReport* ProcessEffectReport(ClientBattleEventReport* cber,
                                            const std::shared_ptr<Report::BaseEffect>& effect,
                                            ClientEffectReport* parentCER);

    void Update(float deltaTime);  // of battle time
    void RunNextClientBattleEventReport();

    void AddNeedRunClientBattleEventReport(ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER);
    void FinishClientBattleEventReport(ClientBattleEventReport& cber);
    void RunRootClientEffectReport(ClientBattleEventReport& cber);
    void AddNeedRunClientEffectReport(ClientEffectReport& cer);
    void RunClientEffectReport(ClientEffectReport& cer);
    void FinishSingleClientEffectReport(ClientEffectReport& cer);
    void TriggerLater(ClientEffectReport& triggerSkillCER, float seconds);  // runs what it triggers

    // Whether a unit walks home after a melee skill, or stays for the next one.
    bool CheckMeleeSkillFinishIsNeedMoveBack(bool isTriggerSkill) const;
    void DirectlyToFinishClientBattleEventReport();  // for the stall watchdog

private:
    // handlers.cpp: what events and effects do.
    void AskForRun(ClientBattleEventReport& cber);  // of one at the top; a cut-in may come first
    void RunEvent(ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER);
    void RunSkillRelease(ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER);
    void RunEffect(ClientEffectReport& cer);

    struct NeedRunClientBattleEventReportInfo {
        ClientBattleEventReport* CBER;
        ClientEffectReport* TriggerSkillCER;
    };
    struct TriggerSkillCERInfo {
        ClientEffectReport* TriggerSkillCER;
        Framework::Counter WaitTimer;
    };
    using Priority = EffectReportPriorityType;

    void ProcessIEventReport(const std::shared_ptr<Report::IBattleEvent>& event, ClientBattleEventReport* parent,
                             bool isPreExecute);
    void ProcessEvent(ClientBattleEventReport& node);
    void ProcessEffectGroupReport(ClientBattleEventReport& cber, const std::shared_ptr<Report::BaseEffectGroup>& group);
    void FileNestedEffects(ClientBattleEventReport* cber, Report::BaseEffect& effect, ClientEffectReport* parentCER);
    ClientEffectReport& ProcessEffectReportByPriorityType(Priority type, ClientBattleEventReport* cber,
                                                          const std::shared_ptr<Report::BaseEffect>& effect,
                                                          ClientEffectReport* parentCER);
    ClientBattleEventReport& MakeEvent(std::shared_ptr<Report::IBattleEvent> event);
    ClientEffectReport& MakeEffect(std::shared_ptr<Report::BaseEffect> effect, ClientBattleEventReport* cber);

    void RunClientBattleEventReport(ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER);
    void RunClientEffectGroupReport(ClientEffectGroupReport& group);
    bool RunUnfinishedEffect(const std::vector<ClientEffectReport*>& effects);
    bool RunUnfinishedEvent(const std::vector<ClientBattleEventReport*>& events);
    void NeedRunNextCBER(ClientBattleEventReport& cber);
    void FinishThisUnitReport();
    ClientBattleEventReport* Current() const;

    ClientUnitReport& unitReport_;
    std::deque<ClientBattleEventReport> events_;  // all nodes of the tree
    std::deque<ClientEffectReport> effects_;
    std::deque<ClientEffectGroupReport> groups_;
    std::vector<ClientBattleEventReport*> clientBattleEventReportList_;  // the unit report's own events
    int runIndex_ = -1;
    bool needRunNextClientBattleEventReport_ = false;
    Framework::Counter waitRunNextCBERCounter_;
    std::deque<ClientEffectReport*> needRunCERList_;
    std::deque<NeedRunClientBattleEventReportInfo> needRunCBERList_;
    std::vector<TriggerSkillCERInfo> triggers_;
};

}  // namespace Client::Battle
