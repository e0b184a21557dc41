// Applies the report's effects to a hero and shows them to the player. Effects give hit points in hundredths.
#include "base/format.h"
#include "base/log.h"
#include "battle/config.h"
#include "battle/debug_battle.h"
#include "battle/gfx/gfx.h"
#include "battle/gfx/gfx_action.h"
#include "battle/units/army.h"
#include "battle/units/battle_unit.h"
#include "battle/units/hit_effects.h"
#include "battle/units/soldier.h"
#include "config/tables/BattleBuffTemplate.h"
#include "config/tables/BattleGethitEffectTemplate.h"
#include "config/tables/BattleSkillEffectTemplate.h"
#include "config/tables/SkillGroupTemplate.h"
#include "config/tables/SoulTemplate.h"
#include "ui/damage_numbers.h"

namespace Client::Battle::Unit {

using namespace base;
using Report::Whole;
using Constant = GameConfiguration::Constant;

namespace {

constexpr int HUNDREDTHS = 100;
// Several bits may be set at once. A harmType of 34 is 32 + 2, blocked and critical, and
// DamageTypeOf shows it as a block because it tests that bit first.
enum Outcome { DODGED = 1, CRITICAL = 2, RESISTED = 4, BLOCKED = 32 };  // bits of harmType and healType

void LogInvalid(const std::string& text, int id) {
    BattleLog::DebugLogError(Format(text, id));
}
constexpr const char* NO_SKILL_EFFECT = "BattleSkillEffectTemplate ID :{0} is invalid !!!";

const GameConfiguration::BattleBuffData* BuffDataOf(const Report::BaseEffect& effect) {
    auto* skillEffect = ConfigDataManager::Instance().GetBattleSkillEffectTemplate(effect.effectId);
    if (!skillEffect) return nullptr;
    auto& data = skillEffect->AddBuffData;
    const int index = effect.effectBuffIndex;
    // The index comes from the report and is checked against the table. Callers must expect null,
    // both for a missing record and for an index out of range.
    return index >= 0 && index < int(data.size()) ? data[index].get() : nullptr;
}

// The skill or buff from which a damage or healing number comes, as the UI needs it.
struct Source {
    // Holds either a skill group with the index in it, or a skill effect with the index of its
    // buff. Both stay 0 if the report names neither.
    int id = 0;
    int index = 0;
    std::string text;
    bool isShownByBuff = false;
};

// Returns nothing, and logs why, if the report refers to a record that doesn't exist. In the log, the names of the
// report's fields begin with `field`.
std::optional<Source> SourceOf(const Report::BaseEffect& effect, const std::string& field, int skillGroupId,
                               int skillGroupIndex, int buffId) {
    auto& tables = ConfigDataManager::Instance();
    // A skill group takes precedence: if one is given, the buff isn't looked at.
    if (skillGroupId > 0) {
        auto* group = tables.GetSkillGroupTemplate(skillGroupId);
        if (!group) return LogInvalid(field + "SkillGroupId; {0} is invalid!!!", skillGroupId), std::nullopt;
        if (skillGroupIndex < 0 || skillGroupIndex >= int(group->SkillIds.size()))
            return LogInvalid(field + "SkillGroupIndex; {0} is invalid!!!", skillGroupIndex), std::nullopt;
        return Source{.id = skillGroupId, .index = skillGroupIndex};
    }
    // No source at all is valid and gives an empty Source, so the number is still shown. An empty
    // optional, by contrast, makes the callers show none.
    if (buffId < 1) return Source();
    if (!tables.GetBattleSkillEffectTemplate(effect.effectId))
        return LogInvalid(NO_SKILL_EFFECT, effect.effectId), std::nullopt;
    auto* buff = tables.GetBattleBuffTemplate(buffId);
    if (!buff) return LogInvalid(field + "BuffId {0} is invalid!!!", buffId), std::nullopt;
    auto* data = BuffDataOf(effect);
    // Missing buff data isn't treated as an error here; the number then appears without the buff's
    // name.
    return Source{effect.effectId, effect.effectBuffIndex, data ? data->Name.Get() : "", buff->BuffActiveUIFlyTextShow};
}

}  // namespace

void BattleUnit::ShowNumber(Constant::DamageNumType type, int num, int typeID, int index, const std::string& typeDesc) {
    XUI::XUIDemageNumManager::Instance().Create(ID, type, num, GetUnitNode(HEAD).Get(), typeID, index, typeDesc);
}

void BattleUnit::Gain(double hp, double soldiers, double wounded) {
    // Damage passes negative amounts. The soldier counts are set before the hit points, because
    // SetHP refreshes the panel and fires the event, and both should find the new counts.
    SetAliveSoldierCount(Whole(AliveSoldierCount() + soldiers));
    SetMinorInjurySoldierCount(Whole(MinorInjurySoldierCount() + wounded));
    SetHP(Whole(hp_.Value() + hp), true);
}

// Hit points and soldiers change even if no number is shown.
void BattleUnit::HandleDamageEffect(const Report::DamageData& data, const Report::DamageEffect& effect) {
    // Integer division drops the fraction: 1250 hundredths become 12 hit points, and 99 become 0.
    const int shownHP = data.hpChange / HUNDREDTHS;
    sp_ = Whole(double(sp_) - data.shieldChange);
    Gain(-double(shownHP), -double(data.soldiersChange), -double(data.soldiersWoundChange));

    // The buff ID in the damage data counts only if the effect itself names a buff, too. Otherwise
    // 0 is passed, which SourceOf takes as no buff.
    auto source = SourceOf(effect, "damageData.damageFrom", data.damageFromSkillGroupId, data.damageFromSkillGroupIndex,
                           effect.damageFromBuffId < 1 ? 0 : data.damageFromBuffId);
    if (!source) return;
    const bool isShieldHit = data.shieldChange >= 1 && shownHP == 0;
    // A resisted hit shows neither number nor reaction, unless it was also dodged, blocked or
    // absorbed by the shield. So a harmType of 4 ends here, while 5, resisted and dodged, goes on
    // and shows a miss.
    if (!isShieldHit && !(data.harmType & (DODGED | BLOCKED)) && data.harmType & RESISTED) return;
    ShowNumber(DamageTypeOf(data, shownHP, source->isShownByBuff), shownHP, source->id, source->index, source->text);
    OnHit(data.gethitEffectId);
}

Constant::DamageNumType BattleUnit::DamageTypeOf(const Report::DamageData& data, int shownHP,
                                                 bool isShownByBuff) const {
    using enum Constant::DamageNumType;
    // The order decides which outcome is shown if several apply: shield, then dodge, then block.
    // Only then do the critical bit and the kind of damage matter.
    if (data.shieldChange >= 1 && shownHP == 0) return ShieldAbsorb;
    if (data.harmType & DODGED) return Miss;
    if (data.harmType & BLOCKED) return Block;
    static constexpr Constant::DamageNumType TYPES[2][2][2] = {
        {{PhysicAttack, MagicAttack}, {PhysicAttackCritical, MagicAttackCritical}},
        {{DeBuffPhysic, DeBuffMagic}, {CriticalDeBuffPhysic, CriticalDeBuffMagic}}};
    const bool isMagic = data.damageType == int(Constant::DamageType::E_Magic);
    // The indices are shown by buff, critical, magic. A critical magic hit by a skill reads
    // TYPES[0][1][1], MagicAttackCritical.
    return TYPES[isShownByBuff][(data.harmType & CRITICAL) != 0][isMagic];
}

void BattleUnit::HandleHealEffect(const Report::HealEffect& effect) {
    using enum Constant::DamageNumType;
    const int shownHP = effect.hpChange / HUNDREDTHS;
    Gain(shownHP, effect.soldiersChange, effect.soldiersWoundChange);

    auto source = SourceOf(effect, "healEffect.healFrom", effect.healFromSkillGroupId, effect.healFromSkillGroupIndex,
                           effect.healFromBuffId);
    if (!source) return;
    // A skill group that yields no skill ID is let through. Only an ID without a record stops the
    // number, and by then the healing has been applied.
    const auto skill = effect.healFromSkillGroupId > 0 ? SkillIdOf({source->id, source->index}) : std::nullopt;
    if (skill && !ConfigDataManager::Instance().GetBattleSkillTemplate(*skill))
        return LogInvalid("skillID : {0} is invalid!!!", *skill);
    const bool isCritical = effect.healType & CRITICAL;
    auto type = isCritical ? (source->isShownByBuff ? CriticalBuff : HealCritical)
                           : (source->isShownByBuff ? Buff : HealNormal);
    // A dodge overrides everything else, and a critical outweighs a resistance. A healType of 6,
    // critical and resisted, is shown as critical; 4, merely resisted, shows nothing.
    if (effect.healType & DODGED)
        type = Miss;
    else if (!isCritical && effect.healType & RESISTED)
        return;
    ShowNumber(type, shownHP, source->id, source->index, source->text);
}

void BattleUnit::HandleVampireEffect(const Report::VampireEffect& effect) {
    const int shownHP = effect.hpChange / HUNDREDTHS;
    Gain(shownHP, effect.soldiersChange, effect.soldiersWoundChange);
    // The effect isn't traced to a skill or buff, so fixed values stand in for the source, and the
    // number looks like normal healing.
    ShowNumber(Constant::DamageNumType::HealNormal, shownHP, -1, 1, "");
}

void BattleUnit::HandleHealFail() {
    // Shows a zero and leaves hit points and soldiers as they are.
    ShowNumber(Constant::DamageNumType::HealNormal, 0, -1, 1, "");
}

bool BattleUnit::IsStun() const {
    auto stuns = statesDic_.find(Constant::SkillStateEffectType::E_Stun);
    // Stuns are counted: after two were added and one removed, the hero is still stunned.
    return stuns != statesDic_.end() && stuns->second > 0;
}

void BattleUnit::HandleStates(Constant::SkillStateEffectType type, bool add) {
    const bool wasStun = IsStun();
    // A removal that arrives before its addition takes the count to -1, and the addition brings it
    // back to 0, so the hero is never stunned in between.
    statesDic_[type] += add ? 1 : -1;
    // The clip changes only when the stun begins or ends. A second stun doesn't restart it, nor
    // does another state touch it.
    if (IsStun() != wasStun) PlayAnimation(wasStun ? ActionType::Idle : ActionType::Dizzy);
}

void BattleUnit::TryToShowBuffNameByActive(const Report::BaseEffect& effect) {
    using Show = Constant::SkillEffectControlBuffFlyTextShowType;
    if (effect.effectId < 1) return;
    auto& tables = ConfigDataManager::Instance();
    auto* skillEffect = tables.GetBattleSkillEffectTemplate(effect.effectId);
    if (!skillEffect) return LogInvalid(NO_SKILL_EFFECT, effect.effectId);
    auto* data = BuffDataOf(effect);
    // The effect's setting goes first: E_Hide suppresses the name and E_Show forces it. With other
    // settings, the buff's own flag decides below.
    if (!data || skillEffect->BuffActiveUIFlyTextShowType == Show::E_Hide) return;
    auto* buff = tables.GetBattleBuffTemplate(data->BuffId);
    if (!buff) return LogInvalid("BattleBuffTemplate ID :{0} is invalid !!!", data->BuffId);
    if (skillEffect->BuffActiveUIFlyTextShowType == Show::E_Show || buff->BuffActiveUIFlyTextShow)
        ShowNumber(NameTypeOf(*buff), 0, buff->Id, 1, data->Name.Get());
}

// Plays the effect action of the hero's soul when one of the soul's buffs does something.
void BattleUnit::TryPlayBattleSoulEffectShow(const Report::BaseEffect& effect) {
    auto& tables = ConfigDataManager::Instance();
    auto& soulBuffs = Config().SoulBuffIds;
    // An empty list of soul buffs switches this off. Effects of skills are ignored even if their
    // buff is in the list.
    if (soulBuffs.empty() || effect.effectIdType != Report::BaseEffect::EffectIdType::E_BuffEffect) return;
    auto* data = BuffDataOf(effect);
    if (!data || std::find(soulBuffs.begin(), soulBuffs.end(), data->BuffId) == soulBuffs.end()) return;
    // Uses the ID from the snapshot, not the companion, so the action can play even if no soul
    // model was loaded. The hero is its receiver.
    auto* soul = tables.GetSoulTemplate(battleSoulID_);
    if (!soul) return log::Error(Format("soulTemplate is invalid !!! ID : {0}", battleSoulID_));
    if (!TryPlayGFXAction(soul->ActiveGFXActionID, {.Receivers = {{Reference()}}}))
        log::Error(Format("gfxActionTemplate is invalid !!! ID : {0}", soul->ActiveGFXActionID));
}

void BattleUnit::PlaySingleGFXAction(const Report::BaseEffect& effect) {
    if (effect.effectIdType != Report::BaseEffect::EffectIdType::E_SkillEffect) return;
    auto* skillEffect = ConfigDataManager::Instance().GetBattleSkillEffectTemplate(effect.effectId);
    // Unlike the soul's action, a missing record or action is passed over without a log entry.
    if (skillEffect) TryPlayGFXAction(skillEffect->GFXActionID, {.Receivers = {{Reference()}}});
}

// Plays the hero's hit clip and, if the report asks for one, a reaction of soldiers, camera and scene.
void BattleUnit::OnHit(int gethitEffectId) {
    // Requested for each hit that gets here, with or without a reaction; PlayAnimation decides
    // whether the current clip may be interrupted.
    PlayAnimation(ActionType::Hit);
    if (gethitEffectId < 1) return;
    auto* reaction = ConfigDataManager::Instance().GetBattleGethitEffectTemplate(gethitEffectId);
    if (!reaction) return log::Error(Format("BattleGethitEffectId {0} is invalid!", gethitEffectId));
    std::shared_ptr<Unit> caster =
        battleArmy_ ? battleArmy_->GetSoldierByPosType(int(reaction->SoldierPosType)) : nullptr;
    // The hero takes the soldier's part if it has no army or if the soldier at that place is dead,
    // so the reaction always has a caster.
    if (!caster) caster = Reference();
    // Taken from the side of the screen, not from camp_: a hero on the upper side counts as the
    // attacker here.
    const bool isAttacker = side_ == Client::PlayerUIPosType::E_Up;
    auto& effects = BattleGethitEffectManager::Instance();
    effects.CreateHitEffect(gethitEffectId, battleArmy_, caster, isAttacker)->Play();
}

}  // namespace Client::Battle::Unit
