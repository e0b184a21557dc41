// Applies the effects of a report to their targets.
#include "base/class_name.h"
#include "base/log.h"
#include "battle/playback/playback.h"
#include "battle/skills/steal_buff.h"
#include "battle/units/battle_unit_manager.h"
#include "core/net_data_manager.h"

namespace Client::Battle {

using namespace Report;
using Unit::BattleUnit, Unit::BattleUnitManager;

namespace {

// Has one overload for each class that Dispatch() is given in ShowEffect(). A new class needs
// both: an overload that isn't in that list is not reached.
struct EffectHandler {
    BattleUnit& target;

    void operator()(const AddBuffEffect& effect) { target.GetBuffProcessor().AddBuff(effect); }
    void operator()(const AddBuffLateEffect& effect) { target.PlaySingleGFXAction(effect); }
    void operator()(const AddStatesEffect& effect) {
        target.PlaySingleGFXAction(effect);
        target.TryToShowBuffNameByActive(effect);
        target.HandleStates(effect.addStates, true);
    }
    void operator()(const AttributeChangeEffect& effect) {
        target.PlaySingleGFXAction(effect);
        // The name is shown only for a gain that the report marks as shown; the action above plays
        // in either case.
        if (effect.isAdd && effect.isShow) target.TryToShowBuffNameByActive(effect);
    }
    void operator()(const DamageDefendEffect&) {}
    void operator()(const DamageEffect& effect) {
        // Each entry is handled by itself, but the buff processor is told once, after the last
        // one. Three entries make three calls of HandleDamageEffect() and one of
        // HandleClientEffectReportByBuff().
        for (auto& data : effect.damage) target.HandleDamageEffect(*data, effect);
        target.GetBuffProcessor().HandleClientEffectReportByBuff(effect, effect.damageFromBuffId);
    }
    void operator()(const DieEffect& effect) {
        target.PlaySingleGFXAction(effect);
        target.HandleDieEvent();
    }
    void operator()(const HealEffect& effect) {
        target.HandleHealEffect(effect);
        target.GetBuffProcessor().HandleClientEffectReportByBuff(effect, effect.healFromBuffId);
    }
    void operator()(const HealFailEffect&) { target.HandleHealFail(); }
    void operator()(const RemoveBuffEffect& effect) {
        // Asked for before RemoveBuff(), while the buff is still on the target.
        target.PlaySingleGFXAction(effect);
        target.GetBuffProcessor().RemoveBuff(effect);
    }
    void operator()(const RemoveStateEffect& effect) {
        target.PlaySingleGFXAction(effect);
        target.HandleStates(effect.removeStates, false);
    }
    void operator()(const SealPassiveSkillEffect& effect) { target.PlaySingleGFXAction(effect); }
    void operator()(const ShieldEffect& effect) {
        target.PlaySingleGFXAction(effect);
        target.HandleShieldEffect(effect.shieldValue);
    }
    // Doesn't use the target, yet ShowEffect() gets here only if targetId names a known unit.
    void operator()(const StoryEffect& effect) {
        NetDataManager::Instance().BattleInfo.ShowBattleStory(effect.storyId);
    }
    void operator()(const TriggerSkillEffect& effect) {
        target.PlaySingleGFXAction(effect);
        target.TryToShowBuffNameByActive(effect);
    }
    void operator()(const VampireEffect& effect) {
        target.PlaySingleGFXAction(effect);
        target.TryToShowBuffNameByActive(effect);
        target.HandleVampireEffect(effect);
    }
};

// Calls the handler's overload for the first class in Kinds that the effect is an instance of. Effects of all other
// classes only explain why something happens or doesn't, so nothing is done for them.
template <class... Kinds>
void Dispatch(const BaseEffect& effect, EffectHandler handler) {
    // The parameter only carries the type; the null pointer passed for it is not read. The fold
    // over || stops at the first match, so at most one overload runs. If one listed class derives
    // from another, the derived one must come first, or the base class would take its effects.
    auto tryKind = [&]<class Kind>(Kind*) {
        auto* it = dynamic_cast<const Kind*>(&effect);
        if (it) handler(*it);
        return it != nullptr;
    };
    (tryKind(static_cast<Kinds*>(nullptr)) || ...);
}

}  // namespace

// The coroutine keeps only a reference to the effect, so the caller must keep the effect alive
// until the routine has ended, not just until it is first suspended.
engine::Routine ShowEffect(const BaseEffect& effect) {
    auto& units = BattleUnitManager::Instance();
    auto* target = units.GetBattleUnit(effect.targetId);
    // Ends before the owner's part as well, so an effect without a known target shows nothing at
    // all.
    if (!target) {
        base::log::Error("effect.targetId is invalid !!! effect Type : " + base::ClassName(typeid(effect)));
        co_return;
    }
    // The owner is optional: without one, the effect is still applied to its target.
    if (auto* owner = units.GetBattleUnit(effect.ownerId)) owner->TryPlayBattleSoulEffectShow(effect);
    Dispatch<AddBuffEffect, AddBuffLateEffect, AddStatesEffect, AttributeChangeEffect, DamageDefendEffect, DamageEffect,
             DieEffect, HealEffect, HealFailEffect, RemoveBuffEffect, RemoveStateEffect, SealPassiveSkillEffect,
             ShieldEffect, StoryEffect, TriggerSkillEffect, VampireEffect>(effect, {*target});
    // By now Dispatch() has taken the buff from the target. Only a removal with the reason
    // BeTransfer goes on to a second step, and the routine lasts until that is over.
    auto* removal = dynamic_cast<const RemoveBuffEffect*>(&effect);
    if (removal && removal->reason == RemoveBuffReasonType::BeTransfer) co_await PassBuffOn(*removal, *target);
}

}  // namespace Client::Battle
