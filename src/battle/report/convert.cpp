#include <unordered_map>

#include "battle/report/battle_report.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "net/messages/GAddBuffFailEffect.h"
#include "net/messages/GAddBuffLateEffect.h"
#include "net/messages/GAddBuffRoundEffect.h"
#include "net/messages/GAddStatesEffect.h"
#include "net/messages/GAttributeChangeEffect.h"
#include "net/messages/GBuffEvent.h"
#include "net/messages/GBuffRoundEvent.h"
#include "net/messages/GChangeTriggerProbabilityEffect.h"
#include "net/messages/GDamageEffect.h"
#include "net/messages/GDieEffect.h"
#include "net/messages/GHealEffect.h"
#include "net/messages/GHealFailEffect.h"
#include "net/messages/GPassBuffEffect.h"
#include "net/messages/GPriorityTargetEffect.h"
#include "net/messages/GRemoveBuffEffect.h"
#include "net/messages/GRemoveStateEffect.h"
#include "net/messages/GSealPassiveSkillEffect.h"
#include "net/messages/GShieldEffect.h"
#include "net/messages/GSkillFailEvent.h"
#include "net/messages/GSkillReleaseEvent.h"
#include "net/messages/GStoryEffect.h"
#include "net/messages/GTriggerSkillEffect.h"
#include "net/messages/GVampireEffect.h"
#include "net/registries.h"

namespace Server::Battle::Report {

using namespace Vortel::Realm;
using Vortel::Common::MarshalData;

namespace {

// Of the fields that all effects have, the wire's classes have some each.
#define TAKE_IF_THERE(field) \
    if constexpr (requires { from.field; }) to.field = decltype(to.field)(from.field)

template <class T, class Wire>
std::shared_ptr<T> Convert(const Wire& from);
std::shared_ptr<BaseEffect> ConvertEffect(const MarshalData& from);
std::shared_ptr<IBattleEvent> ConvertEvent(const MarshalData& from);

template <class T>
std::vector<base::Shared<T>> Present(const base::List<base::Shared<T>>& from) {
    std::vector<base::Shared<T>> to(from.begin(), from.end());
    std::erase_if(to, [](auto& element) { return !element; });
    return to;
}
template <class T, class Wire>
List<T> Converted(const base::List<base::Shared<Wire>>& from) {
    List<T> to;
    for (auto& element : Present(from)) to.push_back(Convert<T>(*element));
    return to;
}
// Others than effects in a list of effects, and than events in one of events, don't count.
List<BaseEffect> Effects(const base::List<base::Shared<MarshalData>>& from) {
    List<BaseEffect> to;
    for (auto& element : Present(from))
        if (auto effect = ConvertEffect(*element)) to.push_back(std::move(effect));
    return to;
}
List<IBattleEvent> Events(const base::List<base::Shared<MarshalData>>& from) {
    List<IBattleEvent> to;
    for (auto& element : Present(from))
        if (auto event = ConvertEvent(*element)) to.push_back(std::move(event));
    return to;
}

void Fill(BaseEffectGroup& to, const GBaseEffectGroup& from) {
    to.effects = Effects(from.effects);
}
void Fill(AddBuffEffect& to, const GAddBuffEffect& from) {
    to.buffId = from.buffId;
    to.buffUid = from.buffUid;
    to.remainRound = from.remainRound;
    to.index = from.index;
}
void Fill(AddBuffFailEffect& to, const GAddBuffFailEffect& from) {
    to.buffId = from.buffId;
    to.failType = BuffFailType(from.failType);
    to.causeBuffId = from.causeBuffId;
}
void Fill(AddBuffLateEffect& to, const GAddBuffLateEffect& from) {
    to.buffId = from.buffId;
    to.buffUid = from.buffUid;
    to.lateRound = from.lateRound;
    to.index = from.index;
}
void Fill(AddBuffRoundEffect& to, const GAddBuffRoundEffect& from) {
    to.targetBuffId = from.targetBuffId;
    to.targetBuffAddRound = from.targetBuffAddRound;
}
void Fill(AddStatesEffect& to, const GAddStatesEffect& from) {
    to.buffId = from.buffId;
    to.addStates = Constant::SkillStateEffectType(from.addStates);
}
void Fill(AttributeChangeEffect& to, const GAttributeChangeEffect& from) {
    to.attributeType = Constant::HeroAttributeType(from.attributeType);
    to.valueFrom = from.valueFrom;
    to.valueTo = from.valueTo;
    to.finalFrom = from.finalFrom;
    to.finalTo = from.finalTo;
    to.changeType = from.changeType;
    to.changeValue = from.changeValue;
    to.isAdd = from.isAdd;
    to.isShow = from.isShow;
}
void Fill(ChangeTriggerProbabilityEffect& to, const GChangeTriggerProbabilityEffect& from) {
    to.targetBuffId = from.targetBuffId;
    to.targetBuffProbability = from.targetBuffProbability;
}
void Fill(DamageEffect& to, const GDamageEffect& from) {
    to.damage = Present(from.damage);
    to.targetBeforeEffect = Effects(from.targetBeforeEffect);
    to.targetAfterEffect = Effects(from.targetAfterEffect);
    to.damageFromBuffId = from.damageFromBuffId;
    if (from.scopeEffect) Fill(to.scopeEffect, *from.scopeEffect);
    to.selfBeforeEffect = Effects(from.selfBeforeEffect);
}
void Fill(DieEffect&, const GDieEffect&) {}
void Fill(HealEffect& to, const GHealEffect& from) {
    to.hpChange = from.hpChange;
    to.soldiersChange = from.soldiersChange;
    to.soldiersWoundChange = from.soldiersWoundChange;
    to.soldiersSeriousChange = from.soldiersSeriousChange;
    to.targetBeforeEffect = Effects(from.targetBeforeEffect);
    to.targetAfterEffect = Effects(from.targetAfterEffect);
    to.healFromBuffId = from.healFromBuffId;
    to.healFromSkillGroupId = from.healFromSkillGroupId;
    to.healFromSkillGroupIndex = from.healFromSkillGroupIndex;
    to.healType = from.healType;
}
void Fill(HealFailEffect& to, const GHealFailEffect& from) {
    to.healFromBuffId = from.healFromBuffId;
    to.causeBuffId = from.causeBuffId;
}
void Fill(PassBuffEffect& to, const GPassBuffEffect& from) {
    to.targetBuffId = from.targetBuffId;
}
void Fill(PriorityTargetEffect&, const GPriorityTargetEffect&) {}
void Fill(RemoveBuffEffect& to, const GRemoveBuffEffect& from) {
    to.buffId = from.buffId;
    to.buffUid = from.buffUid;
    to.reason = RemoveBuffReasonType(from.reason);
    to.transferEffects = Effects(from.transferEffects);
}
void Fill(RemoveStateEffect& to, const GRemoveStateEffect& from) {
    to.buffId = from.buffId;
    to.removeStates = Constant::SkillStateEffectType(from.removeStates);
}
void Fill(SealPassiveSkillEffect& to, const GSealPassiveSkillEffect& from) {
    to.buffId = from.buffId;
    to.events = Events(from.events);
}
void Fill(ShieldEffect& to, const GShieldEffect& from) {
    to.shieldValue = from.shieldValue;
}
void Fill(StoryEffect& to, const GStoryEffect& from) {
    to.storyId = from.storyId;
}
void Fill(TriggerSkillEffect& to, const GTriggerSkillEffect& from) {
    to.buffId = from.buffId;
    to.events = Events(from.events);
}
void Fill(VampireEffect& to, const GVampireEffect& from) {
    to.hpChange = from.hpChange;
    to.soldiersChange = from.soldiersChange;
    to.soldiersWoundChange = from.soldiersWoundChange;
    to.soldiersSeriousChange = from.soldiersSeriousChange;
}

void Fill(SkillReleaseEvent& to, const GSkillReleaseEvent& from) {
    to.unitId = from.unitId;
    to.skillTargetId = from.skillTargetId;
    to.selfBeforeSkill = Events(from.selfBeforeSkill);
    to.effectGroups = Converted<BaseEffectGroup>(from.effectGroups);
    to.selfAfterSkill = Events(from.selfAfterSkill);
    to.coolDownMax = from.coolDownMax;
    to.comboSkillNum = from.comboSkillNum;
}
void Fill(SkillFailEvent& to, const GSkillFailEvent& from) {
    to.failType = SkillFailType(from.failType);
}
void Fill(BuffEvent& to, const GBuffEvent& from) {
    to.effects = Effects(from.effects);
}
void Fill(BuffRoundEvent& to, const GBuffRoundEvent& from) {
    to.list = Present(from.list);
}

void Fill(UnitReport& to, const GUnitReport& from) {
    to.unitId = from.unitId;
    to.playerId = from.playerId;
    to.events = Events(from.events);
    to.isDying = from.isDying;
    to.isRoundOver = from.isRoundOver;
}
void Fill(RoundReport& to, const GRoundReport& from) {
    to.round = from.round;
    to.unitReports = Converted<UnitReport>(from.unitReports);
    to.movingSequence = Present(from.movingSequence);
}
// The faction's name doesn't come along: a side shows none.
void Fill(PlayerSnapshot& to, const GPlayerSnapshot& from) {
    to.roleId = from.roleId;
    to.camp = from.camp;
    to.name = from.name;
    to.factionId = from.factionId;
    to.units = Present(from.units);
    to.isPlayer = from.isPlayer;
    to.woundAdditionValue = from.woundAdditionValue;
    to.fightPower = from.fightPower;
}

template <class T, class Wire>
std::shared_ptr<T> Convert(const Wire& from) {
    auto made = std::make_shared<T>();
    T& to = *made;
    if constexpr (std::derived_from<T, BaseEffect>) {
        TAKE_IF_THERE(targetId);
        TAKE_IF_THERE(ownerId);
        TAKE_IF_THERE(effectId);
        TAKE_IF_THERE(effectIdType);
        TAKE_IF_THERE(effectBuffIndex);
        if constexpr (requires { from.selfAfterEffect; }) to.selfAfterEffect = Effects(from.selfAfterEffect);
    }
    if constexpr (std::derived_from<T, SkillEvent>) {
        to.skillGroupId = from.skillGroupId;
        to.skillGroupIndex = from.skillGroupIndex;
        to.skillType = Constant::SkillType(from.skillType);
    }
    Fill(to, from);
    return made;
}

// The conversions to one kind of thing, by the class that comes from the wire.
template <class Kind>
struct Conversions : std::unordered_map<const base::Schema*, std::shared_ptr<Kind> (*)(const MarshalData&)> {
    template <class T, class Wire>
    Conversions& Add() {
        (*this)[&Wire::SCHEMA] = [](const MarshalData& from) -> std::shared_ptr<Kind> {
            return Convert<T>(static_cast<const Wire&>(from));
        };
        return *this;
    }
    std::shared_ptr<Kind> operator()(const MarshalData& from) const {
        auto found = this->find(&from.GetSchema());
        return found == this->end() ? nullptr : found->second(from);
    }
};

std::shared_ptr<BaseEffect> ConvertEffect(const MarshalData& from) {
    static const auto CONVERSIONS = Conversions<BaseEffect>()
                                        .Add<AddBuffEffect, GAddBuffEffect>()
                                        .Add<AddBuffFailEffect, GAddBuffFailEffect>()
                                        .Add<AddBuffLateEffect, GAddBuffLateEffect>()
                                        .Add<AddBuffRoundEffect, GAddBuffRoundEffect>()
                                        .Add<AddStatesEffect, GAddStatesEffect>()
                                        .Add<AttributeChangeEffect, GAttributeChangeEffect>()
                                        .Add<ChangeTriggerProbabilityEffect, GChangeTriggerProbabilityEffect>()
                                        .Add<DamageEffect, GDamageEffect>()
                                        .Add<DieEffect, GDieEffect>()
                                        .Add<HealEffect, GHealEffect>()
                                        .Add<HealFailEffect, GHealFailEffect>()
                                        .Add<PassBuffEffect, GPassBuffEffect>()
                                        .Add<PriorityTargetEffect, GPriorityTargetEffect>()
                                        .Add<RemoveBuffEffect, GRemoveBuffEffect>()
                                        .Add<RemoveStateEffect, GRemoveStateEffect>()
                                        .Add<SealPassiveSkillEffect, GSealPassiveSkillEffect>()
                                        .Add<ShieldEffect, GShieldEffect>()
                                        .Add<StoryEffect, GStoryEffect>()
                                        .Add<TriggerSkillEffect, GTriggerSkillEffect>()
                                        .Add<VampireEffect, GVampireEffect>();
    return CONVERSIONS(from);
}

std::shared_ptr<IBattleEvent> ConvertEvent(const MarshalData& from) {
    static const auto CONVERSIONS = Conversions<IBattleEvent>()
                                        .Add<SkillReleaseEvent, GSkillReleaseEvent>()
                                        .Add<SkillFailEvent, GSkillFailEvent>()
                                        .Add<BuffEvent, GBuffEvent>()
                                        .Add<BuffRoundEvent, GBuffRoundEvent>();
    return CONVERSIONS(from);
}

}  // namespace

double AttributeOf(const UnitSnapshot& unit, Constant::HeroAttributeType type) {
    return size_t(type) < unit.datas.size() ? unit.datas[size_t(type)] : 0;
}

int Whole(double value) {
    using Limits = std::numeric_limits<int>;
    return std::isnan(value) ? 0 : int(std::clamp<double>(value, Limits::min(), Limits::max()));
}

std::shared_ptr<BattleReport> BattleReportDataConverter::BattleReportConvert(const GBattleReport& flat) {
    auto report = std::make_shared<BattleReport>();
    report->playerSnapshots = Converted<PlayerSnapshot>(flat.playerSnapshots);
    report->roundReports = Converted<RoundReport>(flat.roundReports);
    report->unitResult = Present(flat.unitResult);
    report->battleSceneId = flat.battleSceneId;
    report->maxRound = flat.maxRound;
    report->gfxList.assign(flat.gfxList.begin(), flat.gfxList.end());
    report->skillList.assign(flat.skillList.begin(), flat.skillList.end());
    report->beginBuff = Converted<AddBuffEffect>(flat.beginBuff);
    report->battleVersion = flat.battleVersion;
    return report;
}

base::Shared<GBattleReport> BattleReportDataConverter::LoadBinaryReport(const std::string& fileName) {
    Vortel::DataList::RegisterDatas();
    const std::string file = engine::Files::Read(fileName);
    Vortel::Common::OctetsStream stream;
    stream.replace({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    auto report = base::MakeShared<GBattleReport>();
    report->unmarshal(stream);
    return report;
}

std::string BattleReportDataConverter::Folder() {
    return engine::Current().GetHost().DataFolder() + "/../../BattleReportData/";
}

std::shared_ptr<BattleReport> BattleReportDataConverter::UnMarshalBattleReport() {
    return BattleReportConvert(*LoadBinaryReport(Folder() + "MyBattleReport.bin"));
}

}  // namespace Server::Battle::Report
