// From the report of a unit to the tree of events and effects.
#include "battle/playback/round_processor.h"
#include "battle/units/battle_unit_manager.h"

namespace Client::Battle {

using namespace Report;

// What has become a node leaves the model, so that no list is seen twice.
template <class T>
static List<T> Take(List<T>& list) {
    // The list is emptied before the caller walks the returned one, so a nested call that meets
    // the same object of the model finds nothing left to file.
    return std::exchange(list, {});
}

// For a unit that the manager doesn't know, no node is made. The list of top events then stays
// empty, and RunNextClientBattleEventReport() ends the unit report as soon as it is called.
void ClientBattleEventProcessor::ProcessBattleEventReport() {
    if (!Unit::BattleUnitManager::Instance().GetBattleUnit(unitReport_.BaseUnitReport->unitId)) return;
    for (auto& event : unitReport_.BaseUnitReport->events) ProcessIEventReport(event, nullptr, false);
}

// The tree links its nodes by plain pointers, so events_ must keep their addresses as it grows.
// The same goes for effects_ and groups_.
ClientBattleEventReport& ClientBattleEventProcessor::MakeEvent(std::shared_ptr<IBattleEvent> event) {
    auto& node = events_.emplace_back();
    node.Event = std::move(event);
    node.BaseClientUnitReport = &unitReport_;
    return node;
}

// Copies the root from the event, so the event's own RootNodeCBER must be set before its effects
// are made.
ClientEffectReport& ClientBattleEventProcessor::MakeEffect(std::shared_ptr<BaseEffect> effect,
                                                           ClientBattleEventReport* cber) {
    auto& node = effects_.emplace_back();
    node.Effect = std::move(effect);
    node.BaseClientUnitReport = &unitReport_;
    node.DependentCBER = cber;
    if (cber) node.RootNodeCBER = cber->RootNodeCBER;
    return node;
}

void ClientBattleEventProcessor::ProcessIEventReport(const std::shared_ptr<IBattleEvent>& event,
                                                     ClientBattleEventReport* parent, bool isPreExecute) {
    if (!event) return;
    auto& node = MakeEvent(event);
    node.IsPreExecute = isPreExecute;
    node.Parent = parent;
    // Set before ProcessEvent(), which hands it down. If A has the child B and B the child C, then
    // B takes A from its parent, and C takes A from B.
    node.RootNodeCBER = parent ? parent->RootNodeCBER : &node;
    auto& siblings = !parent        ? clientBattleEventReportList_
                     : isPreExecute ? parent->PreExecuteChildren
                                    : parent->Children;
    siblings.push_back(&node);
    ProcessEvent(node);
}

// Files a skill below the effect that triggers it; events of other classes are dropped. The node
// has a ParentCER but no Parent, and by that FinishClientBattleEventReport() knows to return to
// the effect instead of climbing to an event.
void ClientBattleEventProcessor::ProcessIEventReportFromClientEffectReport(const std::shared_ptr<IBattleEvent>& event,
                                                                           ClientEffectReport& parentCER) {
    if (!std::dynamic_pointer_cast<SkillReleaseEvent>(event)) return;
    auto& node = MakeEvent(event);
    node.IsTriggerSkill = true;
    node.RootNodeCBER = parentCER.RootNodeCBER;
    node.ParentCER = &parentCER;
    parentCER.CBERChildrenList.push_back(&node);
    ProcessEvent(node);
}

void ClientBattleEventProcessor::ProcessEvent(ClientBattleEventReport& node) {
    if (auto* buff = dynamic_cast<BuffEvent*>(node.Event.get()))
        for (auto& effect : Take(buff->effects)) ProcessEffectReport(&node, effect, nullptr);
    auto* skill = node.SkillRelease();
    if (!skill) return;
    // Has to be read before Take() empties the list.
    node.ExistEffectGroupChild = !skill->effectGroups.empty();
    // A group becomes finished only when one of its effects finishes. One without effects would
    // hold up its event for good, so it gets no node.
    for (auto& group : Take(skill->effectGroups))
        if (!group->effects.empty()) ProcessEffectGroupReport(node, group);
    for (auto& before : Take(skill->selfBeforeSkill)) ProcessIEventReport(before, &node, true);
    for (auto& after : Take(skill->selfAfterSkill)) ProcessIEventReport(after, &node, false);
    node.ComboSkillCastCount = skill->comboSkillNum;
}

void ClientBattleEventProcessor::ProcessEffectGroupReport(ClientBattleEventReport& cber,
                                                          const std::shared_ptr<BaseEffectGroup>& group) {
    auto& node = groups_.emplace_back();
    node.ParentCBER = &cber;
    for (auto& effect : Take(group->effects)) {
        // An effect of a group is found through ParentCEGR. It keeps the priority E_Null and
        // stands in none of the event's lists by priority, but what is nested in it is filed below
        // it as usual.
        auto& child = MakeEffect(effect, &cber);
        child.ParentCEGR = &node;
        node.ChildCERList.push_back(&child);
        FileNestedEffects(&cber, *effect, &child);
    }
    cber.ChildCEGRList.push_back(&node);
}

// At the top, what belongs to an effect stands beside it; elsewhere it stands below the effect.
ClientEffectReport* ClientBattleEventProcessor::ProcessEffectReport(ClientBattleEventReport* cber,
                                                                    const std::shared_ptr<BaseEffect>& effect,
                                                                    ClientEffectReport* parentCER) {
    if (!effect) return nullptr;
    // Files the nested effects first, beside this one if parentCER is null. That empties the
    // lists, so the second filing in ProcessEffectReportByPriorityType() adds nothing. For a
    // buff's damage with one selfBeforeEffect, the nested effect lands in list 1 of the event and
    // the damage in list 3. As the lists run in that order, with two such damages both nested
    // effects come before the first damage.
    FileNestedEffects(cber, *effect, parentCER);
    return &ProcessEffectReportByPriorityType(Priority::E_Self, cber, effect, parentCER);
}

// Calls itself by way of ProcessEffectReportByPriorityType(), so a whole chain of nested effects
// is filed, down to those that hold no others. A null parentCER files them with the event, any
// other below that effect.
void ClientBattleEventProcessor::FileNestedEffects(ClientBattleEventReport* cber, BaseEffect& effect,
                                                   ClientEffectReport* parentCER) {
    auto file = [&](Priority priority, List<BaseEffect>& effects) {
        for (auto& nested : Take(effects))
            if (nested) ProcessEffectReportByPriorityType(priority, cber, nested, parentCER);
    };
    file(Priority::E_AfterBase, effect.selfAfterEffect);
    if (auto* damage = dynamic_cast<DamageEffect*>(&effect)) {
        file(Priority::E_BeforeBase, damage->selfBeforeEffect);
        file(Priority::E_BeforeDerive, damage->targetBeforeEffect);
        file(Priority::E_AfterDerive, damage->targetAfterEffect);
    } else if (auto* heal = dynamic_cast<HealEffect*>(&effect)) {
        file(Priority::E_BeforeDerive, heal->targetBeforeEffect);
        file(Priority::E_AfterDerive, heal->targetAfterEffect);
    }
}

ClientEffectReport& ClientBattleEventProcessor::ProcessEffectReportByPriorityType(
    Priority type, ClientBattleEventReport* cber, const std::shared_ptr<BaseEffect>& effect,
    ClientEffectReport* parentCER) {
    auto& node = MakeEffect(effect, cber);
    node.PriorityType = type;
    node.ParentCER = parentCER;
    // Gives a root even to an effect that has no event of its own, where MakeEffect() had none to
    // copy.
    if (parentCER) node.RootNodeCBER = parentCER->RootNodeCBER;
    if (parentCER && type == Priority::E_Self) return node;  // whoever asked for it runs it
    if (parentCER)
        parentCER->ChildrenDic[int(type)].push_back(&node);
    else if (cber)
        cber->ClientEffectReportDic[int(type)].push_back(&node);
    FileNestedEffects(cber, *effect, &node);
    return node;
}

}  // namespace Client::Battle
