// What events and effects do. Some are over at once; others are finished by the skill or buff that shows them.
#include "base/class_name.h"
#include "base/format.h"
#include "base/log.h"
#include "battle/debug_battle.h"
#include "battle/playback/event_processor.h"
#include "battle/playback/round_processor.h"
#include "battle/presentation/cut_ins.h"
#include "battle/units/battle_unit_manager.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleConstConfig.h"
#include "config/tables/BattleSkillTemplate.h"
#include "core/net_data_manager.h"

namespace Client::Battle {

using namespace Report;
using Unit::BattleUnit, Unit::BattleUnitManager;

namespace {

BattleUnit* FindUnit(int64_t id) {
    return BattleUnitManager::Instance().GetBattleUnit(id);
}

// The skill that runs while one of its effects triggers others.
Skill* TriggeringSkill(const ClientEffectReport& cer) {
    // Gives null without a message if the effect depends on no event, or on one that isn't a skill
    // release, such as a buff event: no skill has to be held up then. A release whose caster can't
    // be found is logged as an error. Callers test the result before they use it.
    auto* release = cer.DependentCBER ? cer.DependentCBER->SkillRelease() : nullptr;
    if (!release) return nullptr;
    auto* caster = FindUnit(release->unitId);
    if (caster) return caster->GetSkillPorcessor().GetRunningSkill({release->skillGroupId, release->skillGroupIndex});
    base::log::Error(base::Format("Caster ID : {0} is invalid !!!", release->unitId));
    return nullptr;
}

// Does what an effect does to its target. Says whether the effect is over with that.
class EffectHandler {
public:
    // Holds references, so it must not outlive the RunEffect call that makes it. An overload
    // returns true to let RunEffect finish the node, and false if the node is finished already or
    // is left to whatever finishes it later.
    EffectHandler(ClientBattleEventProcessor& processor, ClientEffectReport& cer, BattleUnit& target)
        : processor_(processor), cer_(cer), target_(target) {}

    bool operator()(AddBuffEffect& effect) {
        target_.GetBuffProcessor().AddBuff(effect, &cer_);
        return false;
    }
    bool operator()(AddBuffLateEffect& effect) {
        target_.PlaySingleGFXAction(effect);
        return true;
    }
    bool operator()(AddStatesEffect& effect) {
        target_.PlaySingleGFXAction(effect);
        target_.TryToShowBuffNameByActive(effect);
        // The flag tells adding from removing: RemoveStateEffect passes false.
        target_.HandleStates(effect.addStates, true);
        return true;
    }
    bool operator()(AttributeChangeEffect& effect) {
        target_.PlaySingleGFXAction(effect);
        if (effect.isAdd && effect.isShow) target_.TryToShowBuffNameByActive(effect);
        return true;
    }
    bool operator()(DamageDefendEffect&) { return true; }
    // Returns false because FinishByBuff has already finished the node or passed it to the buff.
    // With true, RunEffect would finish it a second time.
    bool operator()(DamageEffect& effect) {
        for (auto& data : effect.damage) target_.HandleDamageEffect(*data, effect);
        FinishByBuff(effect, effect.damageFromBuffId);
        // Takes the list out of the model, so another run would find it empty and make no second
        // set of nodes. The nodes get this effect as parent but no event, and are queued rather
        // than run here: three scope effects make up to three entries, which are taken in separate
        // frames.
        for (auto& scope : std::exchange(effect.scopeEffect.effects, {})) {
            auto* node = processor_.ProcessEffectReport(nullptr, scope, &cer_);
            if (node) processor_.AddNeedRunClientEffectReport(*node);
        }
        return false;
    }
    bool operator()(DieEffect& effect) {
        target_.PlaySingleGFXAction(effect);
        target_.HandleDieEvent();
        return true;
    }
    bool operator()(HealEffect& effect) {
        target_.HandleHealEffect(effect);
        FinishByBuff(effect, effect.healFromBuffId);
        return false;
    }
    bool operator()(HealFailEffect&) {
        target_.HandleHealFail();
        return true;
    }
    bool operator()(RemoveBuffEffect& effect) {
        target_.PlaySingleGFXAction(effect);
        target_.GetBuffProcessor().RemoveBuff(&cer_, effect);
        return false;
    }
    bool operator()(RemoveStateEffect& effect) {
        target_.PlaySingleGFXAction(effect);
        target_.HandleStates(effect.removeStates, false);
        return true;
    }
    bool operator()(SealPassiveSkillEffect& effect) {
        target_.PlaySingleGFXAction(effect);
        // Without a triggered skill, Trigger gives false and the effect is over at once. Otherwise
        // it stays open until the triggered skills are done.
        return !Trigger(effect.events);
    }
    bool operator()(ShieldEffect& effect) {
        target_.PlaySingleGFXAction(effect);
        target_.HandleShieldEffect(effect.shieldValue);
        return true;
    }
    bool operator()(StoryEffect& effect) {
        NetDataManager::Instance().BattleInfo.ShowBattleStory(effect.storyId);
        return true;
    }
    bool operator()(TriggerSkillEffect& effect) {
        target_.PlaySingleGFXAction(effect);
        target_.TryToShowBuffNameByActive(effect);
        return !Trigger(effect.events);
    }
    bool operator()(VampireEffect& effect) {
        target_.PlaySingleGFXAction(effect);
        target_.TryToShowBuffNameByActive(effect);
        target_.HandleVampireEffect(effect);
        return true;
    }
    // The others only tell why something happens, or doesn't.
    bool operator()(BaseEffect&) { return true; }

private:
    // What a buff did is shown by the buff, which then finishes it.
    void FinishByBuff(const BaseEffect& effect, int buffID) {
        // With ID 0 no buff stands behind the effect, so nothing would finish the node later and
        // it is finished here.
        if (buffID != 0)
            target_.GetBuffProcessor().HandleClientEffectReportByBuff(effect, buffID, &cer_);
        else
            cer_.SingleFinish();
    }

    // The skill that runs waits for those that its effect triggers, and the effect is over with the last of them.
    bool Trigger(List<IBattleEvent>& events) {
        for (auto& event : std::exchange(events, {})) processor_.ProcessIEventReportFromClientEffectReport(event, cer_);
        // Tests the nodes, not the events, because events other than skill releases make none.
        // With no child to wait for, nothing would end the effect later, so the caller has to
        // report it as over.
        if (cer_.CBERChildrenList.empty()) return false;
        if (cer_.RootNodeCBER) cer_.RootNodeCBER->TriggerSRECount += int(cer_.CBERChildrenList.size());
        constexpr float AT_LEAST = 0.01f;
        const float wait = ConfigDataManager::Instance().BattleConstConfigRef->BeatBackWaitTime;
        // Replaces just those waits that are practically zero or negative: 0 becomes 0.01, while
        // 0.005 and 0.3 stay as they are.
        processor_.TriggerLater(cer_, wait < 0.00001f ? AT_LEAST : wait);
        // An effect of a buff event has no running skill, so nothing is paused, but its triggered
        // skills still run after the wait.
        if (Skill* skill = TriggeringSkill(cer_)) skill->TriggerSkillPause = true;
        return true;
    }

    ClientBattleEventProcessor& processor_;
    ClientEffectReport& cer_;
    BattleUnit& target_;
};

// Calls the handler with the effect as what it is: the first kind that fits.
template <class... Kinds>
bool Dispatch(BaseEffect& effect, EffectHandler& handler) {
    // The fold below stops at the first kind that fits, so order matters: a derived kind must
    // stand before its base, and BaseEffect, which fits every effect, must be last. This initial
    // value counts only if no kind fits.
    bool isOver = true;
    auto tryKind = [&]<class Kind>(Kind*) {
        auto* it = dynamic_cast<Kind*>(&effect);
        if (it) isOver = handler(*it);
        return it != nullptr;
    };
    (tryKind(static_cast<Kinds*>(nullptr)) || ...);
    return isOver;
}

}  // namespace

// A cut-in queues the skill when it is over.
void ClientBattleEventProcessor::AskForRun(ClientBattleEventReport& cber) {
    if (auto* release = cber.SkillRelease()) {
        // A skill that isn't found, or has no cut-in, is queued at once like the other events.
        auto* skill = FindSkill({release->skillGroupId, release->skillGroupIndex});
        if (skill && !skill->BattleVertDrawCinemaName.empty())
            return BattleVertDrawCinemaManager::Instance().Play(skill->Id, cber);
    }
    AddNeedRunClientBattleEventReport(cber, nullptr);
}

// Each path must lead to the event being finished, or playback would wait for it: a release is
// left to its skill, a buff event to its root effects, and the rest end here.
void ClientBattleEventProcessor::RunEvent(ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER) {
    auto* event = cber.Event.get();
    if (cber.SkillRelease()) return RunSkillRelease(cber, triggerSkillCER);
    if (dynamic_cast<BuffEvent*>(event)) return RunRootClientEffectReport(cber);

    // A skill that fails shows nothing.
    auto* unit = FindUnit(unitReport_.BaseUnitReport->unitId);
    // If the unit is gone, the rounds aren't synced, but the event is still finished below.
    if (auto* rounds = dynamic_cast<BuffRoundEvent*>(event); rounds && unit)
        for (auto& buff : rounds->list) unit->GetBuffProcessor().SyncBuffRemainRound(buff->buffUid, buff->round);
    FinishClientBattleEventReport(cber);
}

void ClientBattleEventProcessor::RunSkillRelease(ClientBattleEventReport& cber, ClientEffectReport* triggerSkillCER) {
    auto* caster = FindUnit(cber.SkillRelease()->unitId);
    // Falls back on the unit whose report is being played.
    if (!caster) caster = FindUnit(unitReport_.BaseUnitReport->unitId);
    if (!caster) return FinishClientBattleEventReport(cber);
    // Counts this release on the skill that triggered it, before the cast starts. Two triggered
    // releases that find a caster add 2; one without a caster has returned above and adds nothing.
    if (triggerSkillCER)
        if (Skill* skill = TriggeringSkill(*triggerSkillCER)) ++skill->TriggerSkillCount;
    caster->GetSkillPorcessor().CastSkill(cber, triggerSkillCER);
}

void ClientBattleEventProcessor::RunEffect(ClientEffectReport& cer) {
    BaseEffect& effect = *cer.Effect;
    auto* target = FindUnit(effect.targetId);
    // The target is required, unlike the owner below. The node is finished even so, so that
    // whatever waits for it can go on.
    if (!target) {
        base::log::Error("effect.targetId is invalid !!! effect Type : " + base::ClassName(typeid(effect)));
        return cer.SingleFinish();
    }
    if (auto* owner = FindUnit(effect.ownerId)) owner->TryPlayBattleSoulEffectShow(effect);
    EffectHandler handler(*this, cer, *target);
    const bool isOver =
        Dispatch<AddBuffEffect, AddBuffLateEffect, AddStatesEffect, AttributeChangeEffect, DamageDefendEffect,
                 DamageEffect, DieEffect, HealEffect, HealFailEffect, RemoveBuffEffect, RemoveStateEffect,
                 SealPassiveSkillEffect, ShieldEffect, StoryEffect, TriggerSkillEffect, VampireEffect, BaseEffect>(
            effect, handler);
    if (isOver) cer.SingleFinish();
}

}  // namespace Client::Battle
