// A round as playback runs it: a tree of what happens, in which every event and effect waits for those that belong to
// it. ClientRoundReportProcessor > ClientRoundReport > ClientUnitReport > ClientBattleEventProcessor > events, effects.
// Those above own those below; a node is gone at the end of the battle.
#pragma once

#include "battle/report/battle_report.h"

namespace Client::Battle {

namespace Report = Server::Battle::Report;

class ClientBattleEventProcessor;
class ClientUnitReport;
struct ClientBattleEventReport;
struct ClientEffectGroupReport;

// When an effect runs: around the event or the effect that it belongs to.
enum class EffectReportPriorityType { E_Null, E_BeforeBase, E_BeforeDerive, E_Self, E_AfterDerive, E_AfterBase, E_End };

struct ClientEffectReport {
    std::shared_ptr<Report::BaseEffect> Effect;
    EffectReportPriorityType PriorityType = EffectReportPriorityType::E_Null;
    ClientUnitReport* BaseClientUnitReport = nullptr;
    ClientBattleEventReport* RootNodeCBER = nullptr;   // the event of the unit report in whose tree it stands
    ClientBattleEventReport* DependentCBER = nullptr;  // the event that it belongs to
    ClientEffectReport* ParentCER = nullptr;           // it stands below an effect,
    ClientEffectGroupReport* ParentCEGR = nullptr;     // in a group, or right below its event
    std::array<std::vector<ClientEffectReport*>, 7> ChildrenDic;  // by their PriorityType
    std::vector<ClientBattleEventReport*> CBERChildrenList;       // the skills that it triggers
    bool HasExecute = false;
    bool IsFinish = false;

    void SingleFinish();  // its own work is done; what comes after it follows
};

// The effects of one hit of a skill.
struct ClientEffectGroupReport {
    ClientBattleEventReport* ParentCBER = nullptr;
    std::vector<ClientEffectReport*> ChildCERList;
    bool IsFinish = false;
};

struct ClientBattleEventReport {
    std::shared_ptr<Report::IBattleEvent> Event;
    ClientUnitReport* BaseClientUnitReport = nullptr;
    ClientBattleEventReport* RootNodeCBER = nullptr;                        // itself at the top
    ClientBattleEventReport* Parent = nullptr;                              // it stands below an event
    ClientEffectReport* ParentCER = nullptr;                                // or was triggered by an effect
    std::vector<ClientBattleEventReport*> PreExecuteChildren, Children;     // before and after it
    std::array<std::vector<ClientEffectReport*>, 7> ClientEffectReportDic;  // by their PriorityType
    std::vector<ClientEffectGroupReport*> ChildCEGRList;
    bool IsPreExecute = false;
    bool HasExecute = false;
    bool IsTriggerSkill = false;
    bool ExistEffectGroupChild = false;
    bool IsSkillCastFinish = false;      // the caster is done with it
    int ComboSkillCastCount = 0;         // casts of this combo still to come
    int TriggerSRECount = 0;             // triggered casts below it that are not over yet
    bool NeedRunNextCBERFinish = false;  // the next event has been asked for
    ClientEffectReport* triggerSkillCER = nullptr;
    bool IsFinish = false;

    Report::SkillReleaseEvent* SkillRelease() const { return dynamic_cast<Report::SkillReleaseEvent*>(Event.get()); }
    int GetRoundNum() const;
    void Run();     // queues it
    void Finish();  // its own work is done; what comes after it follows
};

}  // namespace Client::Battle
