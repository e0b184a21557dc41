/*
 * Plays the event tree of a unit report step by step. Update() takes at most one effect and one
 * event from the queues; running a node first queues what must come before it, and finishing it
 * queues what follows or climbs to its parent. When a top event is over, the next one is asked
 * for, after a pause. The nodes' HasExecute and IsFinish flags hold the progress, so the same
 * function can be entered again for a node and goes on where it stopped. The tree must be built
 * first, as an empty list of top events ends the unit report.
 */
#include "battle/playback/event_processor.h"

#include "battle/debug_battle.h"
#include "battle/playback/round_processor.h"
#include "battle/skills/skill_key.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleConstConfig.h"
#include "config/tables/BattleSkillTemplate.h"

namespace Client::Battle {

using namespace Report;

static DebugBattle& Watchdog() {
    return DebugBattle::Instance();
}

// Gives the first one in list order, so siblings run in the order in which they were filed. An
// empty list counts as finished.
template <class Node>
static Node* Unfinished(const std::vector<Node*>& nodes) {
    auto found = std::find_if(nodes.begin(), nodes.end(), [](Node* node) { return !node->IsFinish; });
    return found == nodes.end() ? nullptr : *found;
}

void ClientEffectReport::SingleFinish() {
    BaseClientUnitReport->GetClientBattleEventProcessor().FinishSingleClientEffectReport(*this);
}

int ClientBattleEventReport::GetRoundNum() const {
    return BaseClientUnitReport->GetRoundNum();
}

void ClientBattleEventReport::Run() {
    BaseClientUnitReport->GetClientBattleEventProcessor().AddNeedRunClientBattleEventReport(*this, nullptr);
}

void ClientBattleEventReport::Finish() {
    BaseClientUnitReport->GetClientBattleEventProcessor().FinishClientBattleEventReport(*this);
}

ClientBattleEventProcessor::ClientBattleEventProcessor(ClientUnitReport& unitReport)
    : unitReport_(unitReport),
      waitRunNextCBERCounter_(ConfigDataManager::Instance().BattleConstConfigRef->CastSkillMinTime) {
    // Starts as run out, so there is no pause until NeedRunNextCBER() resets the counter.
    waitRunNextCBERCounter_.Exceed();
}

void ClientBattleEventProcessor::Update(float deltaTime) {
    if (!needRunCERList_.empty()) {
        auto* cer = needRunCERList_.front();
        needRunCERList_.pop_front();
        RunClientEffectReport(*cer);
    }
    if (!needRunCBERList_.empty()) {
        auto next = needRunCBERList_.front();
        needRunCBERList_.pop_front();
        RunClientBattleEventReport(*next.CBER, next.TriggerSkillCER);
    }
    // The counter advances only while a next event is asked for, since && skips Increase()
    // otherwise.
    if (needRunNextClientBattleEventReport_ && waitRunNextCBERCounter_.Increase(deltaTime)) {
        needRunNextClientBattleEventReport_ = false;
        RunNextClientBattleEventReport();
    }
    std::vector<ClientEffectReport*> due;
    std::erase_if(triggers_, [&](auto& trigger) {
        if (!trigger.WaitTimer.Increase(deltaTime)) return false;
        due.push_back(trigger.TriggerSkillCER);
        return true;
    });
    // The event queue has been served above, so these skills start with the next update at the
    // earliest. Three skills that fall due together, with the queue empty, run in the three
    // updates that follow, one in each.
    for (auto* cer : due)
        for (auto* skill : cer->CBERChildrenList) AddNeedRunClientBattleEventReport(*skill, cer);
}

void ClientBattleEventProcessor::RunNextClientBattleEventReport() {
    if (clientBattleEventReportList_.empty()) return FinishThisUnitReport();
    // A request that comes while the current event is unfinished is dropped, and the index stays.
    if (auto* current = Current(); current && !current->IsFinish) return;
    // Checked before the index moves, so it stays within the list. With two events it goes from -1
    // to 0 to 1, and the next call finds 1 + 1 == 2 and ends the report.
    if (runIndex_ + 1 == int(clientBattleEventReportList_.size())) return FinishThisUnitReport();
    Watchdog().ActionNum = ++runIndex_;
    AskForRun(*Current());
}

void ClientBattleEventProcessor::FinishThisUnitReport() {
    // A report is ended once, unless DriectlyFinish is set, which ends it again even if it is
    // finished.
    if (Watchdog().DriectlyFinish || !unitReport_.IsFinish) unitReport_.FinishClientUnitReport();
}

ClientBattleEventReport* ClientBattleEventProcessor::Current() const {
    return runIndex_ < 0 ? nullptr : clientBattleEventReportList_[runIndex_];
}

// One that is queued again keeps the effect that triggered it.
void ClientBattleEventProcessor::AddNeedRunClientBattleEventReport(ClientBattleEventReport& cber,
                                                                   ClientEffectReport* triggerSkillCER) {
    if (triggerSkillCER) cber.triggerSkillCER = triggerSkillCER;
    needRunCBERList_.push_back({&cber, cber.triggerSkillCER});
}

void ClientBattleEventProcessor::AddNeedRunClientEffectReport(ClientEffectReport& cer) {
    // Several children can ask for the same parent, but it waits in this queue only once. The
    // event queue has no such check; there HasExecute keeps an event's work from starting twice.
    if (std::find(needRunCERList_.begin(), needRunCERList_.end(), &cer) == needRunCERList_.end())
        needRunCERList_.push_back(&cer);
}

// Returns true if it has queued something. The caller then stops, and is entered again once that
// node has finished.
bool ClientBattleEventProcessor::RunUnfinishedEvent(const std::vector<ClientBattleEventReport*>& events) {
    auto* next = Unfinished(events);
    if (next) AddNeedRunClientBattleEventReport(*next, nullptr);
    return next;
}

bool ClientBattleEventProcessor::RunUnfinishedEffect(const std::vector<ClientEffectReport*>& effects) {
    auto* next = Unfinished(effects);
    if (next) AddNeedRunClientEffectReport(*next);
    return next;
}

void ClientBattleEventProcessor::RunClientBattleEventReport(ClientBattleEventReport& cber,
                                                            ClientEffectReport* triggerSkillCER) {
    Watchdog().Run(DebugBattle::RunEvent);
    if (RunUnfinishedEvent(cber.PreExecuteChildren)) return;
    // An event comes here again after its PreExecuteChildren. With two of them, the first pass
    // queues the first child, whose end queues the second, whose end queues this event again; only
    // that second pass starts its own work.
    if (!std::exchange(cber.HasExecute, true)) RunEvent(cber, triggerSkillCER);
}

// Goes on with what stands below the event, then with what comes after it, and so up the tree.
void ClientBattleEventProcessor::FinishClientBattleEventReport(ClientBattleEventReport& finished) {
    for (auto* cber = &finished;;) {
        Watchdog().Run(DebugBattle::FinishEvent);
        auto run = [&](Priority priority) { return RunUnfinishedEffect(cber->ClientEffectReportDic[int(priority)]); };
        // Each pass queues one unfinished effect and leaves. When that effect is done,
        // FinishSingleClientEffectReport() leads back here, until all the lists are through.
        if (run(Priority::E_BeforeBase) || run(Priority::E_BeforeDerive) || run(Priority::E_Self)) return;
        if (auto* group = Unfinished(cber->ChildCEGRList)) return RunClientEffectGroupReport(*group);
        if (run(Priority::E_AfterDerive) || run(Priority::E_AfterBase)) return;
        // Set before the Children run, so a finished event may still have events below it that are
        // not.
        cber->IsFinish = true;

        if (cber->IsPreExecute) {
            if (RunUnfinishedEvent(cber->Parent->PreExecuteChildren)) return;
            // The parent has waited for this and can now start. If it is already finished, the
            // loop goes on with the parent instead.
            if (!cber->Parent->IsFinish) return AddNeedRunClientBattleEventReport(*cber->Parent, nullptr);
        } else {
            if (RunUnfinishedEvent(cber->Children)) return;
            if (cber->ParentCER) {
                // Triggered skills are queued together by Update(), so none has to be started
                // here. The last one to finish hands control back to the effect.
                if (!Unfinished(cber->ParentCER->CBERChildrenList)) FinishSingleClientEffectReport(*cber->ParentCER);
                return;
            }
            if (!cber->Parent) {
                if (Watchdog().DriectlyFinish || cber->TriggerSRECount == 0) NeedRunNextCBER(*cber);
                return;
            }
            // If A has the children B and C, the end of B queues C, and the end of C climbs to A.
            // A's own lists are done by then, so the loop passes through them and asks for the
            // next top event.
            if (RunUnfinishedEvent(cber->Parent->Children)) return;
        }
        cber = cber->Parent;
    }
}

// Buff rounds show nothing, so no pause follows them.
void ClientBattleEventProcessor::NeedRunNextCBER(ClientBattleEventReport& cber) {
    // A top event can be finished more than once. Without this check, each time would reset the
    // counter and draw out the pause.
    if (cber.NeedRunNextCBERFinish && !Watchdog().DriectlyFinish) return;
    cber.NeedRunNextCBERFinish = true;
    if (!dynamic_cast<BuffRoundEvent*>(cber.Event.get())) waitRunNextCBERCounter_.Reset();
    needRunNextClientBattleEventReport_ = true;
}

void ClientBattleEventProcessor::RunRootClientEffectReport(ClientBattleEventReport& cber) {
    Watchdog().Run(DebugBattle::RunRootEffect);
    for (auto& effects : cber.ClientEffectReportDic)
        if (RunUnfinishedEffect(effects)) return;
    // An event that has no effects, or none left, is finished at once and can't hold up the list.
    FinishClientBattleEventReport(cber);
}

void ClientBattleEventProcessor::RunClientEffectGroupReport(ClientEffectGroupReport& group) {
    Watchdog().Run(DebugBattle::RunEffectGroup);
    RunUnfinishedEffect(group.ChildCERList);
}

void ClientBattleEventProcessor::RunClientEffectReport(ClientEffectReport& cer) {
    Watchdog().Run(DebugBattle::RunEffect);
    // A child that finishes queues this effect again. With one child in each of these two lists,
    // the first two passes queue a child each, and the third runs the effect itself.
    if (RunUnfinishedEffect(cer.ChildrenDic[int(Priority::E_BeforeBase)])) return;
    if (RunUnfinishedEffect(cer.ChildrenDic[int(Priority::E_BeforeDerive)])) return;
    Watchdog().Run(DebugBattle::RunSingleEffect);
    // Children that come after the effect queue it again, too. HasExecute is set by then, so such
    // a pass goes on with finishing and doesn't apply the effect twice.
    if (cer.IsFinish || std::exchange(cer.HasExecute, true)) return FinishSingleClientEffectReport(cer);
    RunEffect(cer);
}

void ClientBattleEventProcessor::FinishSingleClientEffectReport(ClientEffectReport& cer) {
    Watchdog().Run(DebugBattle::FinishSingleEffect);
    if (RunUnfinishedEffect(cer.ChildrenDic[int(Priority::E_AfterDerive)])) return;
    if (RunUnfinishedEffect(cer.ChildrenDic[int(Priority::E_AfterBase)])) return;
    cer.IsFinish = true;
    // The effect's own work is over, but its parent or event must wait for the skills it
    // triggered. The last of them calls this function again.
    if (Unfinished(cer.CBERChildrenList)) return;
    if (cer.ParentCER) return AddNeedRunClientEffectReport(*cer.ParentCER);

    auto* cber = cer.DependentCBER;
    if (!cber) return;
    if (auto* group = cer.ParentCEGR) {
        // The event goes on only when its groups are all finished and the caster is done with the
        // skill; DriectlyFinish waives the second condition.
        group->IsFinish = !Unfinished(group->ChildCERList);
        if (Unfinished(cber->ChildCEGRList)) return;
        if (Watchdog().DriectlyFinish || cber->IsSkillCastFinish) FinishClientBattleEventReport(*cber);
        return;
    }
    // Looks only at effects of the same priority. Once there are none left,
    // FinishClientBattleEventReport() moves on to the next priority.
    if (RunUnfinishedEffect(cber->ClientEffectReportDic[int(cer.PriorityType)])) return;
    if (!cber->SkillRelease() || cber->IsSkillCastFinish) FinishClientBattleEventReport(*cber);
}

// Only notes the effect and its delay. Update() counts the time down and then queues every skill
// in its CBERChildrenList.
void ClientBattleEventProcessor::TriggerLater(ClientEffectReport& triggerSkillCER, float seconds) {
    triggers_.push_back({&triggerSkillCER, Framework::Counter(seconds)});
}

void ClientBattleEventProcessor::DirectlyToFinishClientBattleEventReport() {
    if (auto* current = Current())
        FinishClientBattleEventReport(*current);
    else
        FinishThisUnitReport();
}

// The caster stays in front while casts of its combo remain, which is not considered for a
// triggered skill, or if the next top event is a melee skill. In all other cases it moves back:
// with no current event, after the last one, before an event that isn't a skill, or if the next
// skill isn't found.
bool ClientBattleEventProcessor::CheckMeleeSkillFinishIsNeedMoveBack(bool isTriggerSkill) const {
    auto* current = Current();
    if (!current) return true;
    if (!isTriggerSkill && current->ComboSkillCastCount > 0) return false;
    if (runIndex_ + 1 == int(clientBattleEventReportList_.size())) return true;
    auto* next = clientBattleEventReportList_[runIndex_ + 1]->SkillRelease();
    if (!next) return true;
    auto* skill = FindSkill({next->skillGroupId, next->skillGroupIndex});
    return !skill || skill->RangeType != GameConfiguration::Constant::SkillRangeType::Melee;
}

}  // namespace Client::Battle
