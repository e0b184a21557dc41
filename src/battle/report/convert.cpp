/*
 * Turns a marshalled network battle report into the report structs used for playback. Conversion
 * starts at the root and descends recursively: Convert builds one object and calls Take for each
 * listed field that both sides have, and Take goes back to Convert for the elements of a list of
 * messages. Where such a list mixes classes, ConvertAny picks the conversion at run time from a
 * table keyed by schema. A report can also come from a file, which is unmarshalled first and then
 * takes the same path.
 */
#include <unordered_map>

#include "base/describe.h"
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

// Declared ahead of Take because the two call each other.
template <class T, class Wire>
std::shared_ptr<T> Convert(const Wire& from);
// Has one specialization per Kind, each with its own table, and returns null if the message's
// class isn't in that table.
template <class Kind>
std::shared_ptr<Kind> ConvertAny(const MarshalData& from);

// The fallback for fields that fit none of the overloads below. The conversion is explicit, so a
// wire integer can become an enum. All overloads must stand above the definition of Convert: one
// declared after it wouldn't be found for a std::vector<int>, say, and this fallback would be used
// instead.
template <class T, class Wire>
void Take(T& to, const Wire& from) {
    to = T(from);
}
void Take(std::vector<int>& to, const base::List<int>& from) {
    to.assign(from.begin(), from.end());
}
// Null elements are skipped, and so are elements of the wrong kind: events in a list of effects, or effects in a list
// of events.
template <class T>
void Take(std::vector<base::Shared<T>>& to, const base::List<base::Shared<T>>& from) {
    // Copies the pointers and not the elements, so the report shares these objects with the
    // message.
    std::copy_if(from.begin(), from.end(), std::back_inserter(to), [](auto& element) { return bool(element); });
}
template <class T, class Wire>
void Take(List<T>& to, const base::List<base::Shared<Wire>>& from) {
    for (auto& element : from) {
        if (!element) continue;
        // A concrete Wire is converted directly. For a MarshalData the class is known only at run
        // time, and a null from ConvertAny drops the element, so positions in `to` can differ from
        // those on the wire.
        if constexpr (!std::is_same_v<Wire, MarshalData>)
            to.push_back(Convert<T>(*element));
        else if (auto made = ConvertAny<T>(*element))
            to.push_back(std::move(made));
    }
}
// The message holds a nullable pointer where the report holds the group by value. A null group
// adds nothing.
void Take(BaseEffectGroup& to, const base::Shared<GBaseEffectGroup>& from) {
    if (from) Take(to.effects, from->effects);
}

// Convert copies these fields from a network message to the fields of the same name. Every field of a message must be
// listed here or in LEFT_OUT, or Convert doesn't compile.
#define TAKEN(EACH)                                                                                                   \
    DESCRIBE_EACH(EACH, targetId, ownerId, effectId, effectIdType, effectBuffIndex, selfBeforeEffect,                 \
                  targetBeforeEffect, targetAfterEffect, selfAfterEffect, scopeEffect, transferEffects, buffId,       \
                  buffUid, index, remainRound, lateRound, failType, causeBuffId, reason, targetBuffId,                \
                  targetBuffAddRound, targetBuffProbability, addStates, removeStates, attributeType, valueFrom,       \
                  valueTo, finalFrom, finalTo, changeType, changeValue, isAdd, isShow, damage, damageFromBuffId,      \
                  hpChange, soldiersChange, soldiersWoundChange, soldiersSeriousChange, healFromBuffId,               \
                  healFromSkillGroupId, healFromSkillGroupIndex, healType, shieldValue, storyId, events, effects,     \
                  list, skillGroupId, skillGroupIndex, skillType, unitId, skillTargetId, selfBeforeSkill,             \
                  effectGroups, selfAfterSkill, coolDownMax, comboSkillNum, playerId, isDying, isRoundOver, round,    \
                  unitReports, movingSequence, roleId, camp, name, factionId, units, isPlayer, woundAdditionValue,    \
                  fightPower, playerSnapshots, roundReports, unitResult, battleSceneId, maxRound, gfxList, skillList, \
                  beginBuff, battleVersion)
// Fields that aren't copied. The name of a side's guild is one of them (factionName), so PlayerSnapshot::guildName
// stays empty.
#define LEFT_OUT(EACH) DESCRIBE_EACH(EACH, buffName, exp, factionName, isEliteTeam, stateId, taskid)

// Makes each field an enumerator, so that a repeated name is a redefinition.
#define NAME(field) field,
// Doesn't compile if a field is listed twice, which would falsify the number of fields that Convert checks.
enum class Names { TAKEN(NAME) LEFT_OUT(NAME) };

template <class T, class Wire>
std::shared_ptr<T> Convert(const Wire& from) {
    // Fields of T that the message lacks keep the values they get here.
    auto to = std::make_shared<T>();
// Counts 1 if both sides have the field. A listed field that only the message has counts 0, which
// makes the assertion below fail instead of losing the field silently.
#define IS_TAKEN(field) +int(requires { to->field, from.field; })
// Counts 1 only while T lacks the field. If T gains one of the same name, the term becomes 1 - 1 =
// 0 and the field has to move to TAKEN.
#define IS_LEFT_OUT(field) +int(requires { from.field; }) - int(requires { to->field, from.field; })
    constexpr int KNOWN = TAKEN(IS_TAKEN) LEFT_OUT(IS_LEFT_OUT);
    // For example, a message with 5 fields, of which 4 are taken and 1 is left out, gives 4 + 1 =
    // 5. If T had no counterpart for one of the 4, the sum would be 4 and the build would stop.
    static_assert(KNOWN == Wire::FIELDS, "a field of the wire is neither taken nor left out");
// The discarded branch isn't instantiated, which lets one list serve messages that have only some
// of its fields.
#define TAKE_IF_THERE(field) \
    if constexpr (requires { to->field, from.field; }) Take(to->field, from.field);
    TAKEN(TAKE_IF_THERE)
    return to;
}

// Maps the class of a network message to the function that converts it to a Kind, which is BaseEffect or IBattleEvent.
template <class Kind>
struct Conversions : std::unordered_map<const base::Schema*, std::shared_ptr<Kind> (*)(const MarshalData&)> {
    // The key is the address of the class's static schema, so the table relies on GetSchema
    // returning a reference to that same object.
    template <class T, class Wire>
    Conversions& Add() {
        (*this)[&Wire::SCHEMA] = [](const MarshalData& from) -> std::shared_ptr<Kind> {
            // The cast holds because this function is reached only through the key of Wire's own
            // schema.
            return Convert<T>(static_cast<const Wire&>(from));
        };
        return *this;
    }
    std::shared_ptr<Kind> operator()(const MarshalData& from) const {
        // Compares addresses, so only the exact class matches.
        auto found = this->find(&from.GetSchema());
        return found == this->end() ? nullptr : found->second(from);
    }
};

template <>
std::shared_ptr<BaseEffect> ConvertAny(const MarshalData& from) {
    // Built once, on the first call. A new effect class needs an entry here, or Take leaves its
    // messages out of the report without an error.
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

template <>
std::shared_ptr<IBattleEvent> ConvertAny(const MarshalData& from) {
    // Kept apart from the table of effects, so an effect in a list of events finds no entry and is
    // skipped.
    static const auto CONVERSIONS = Conversions<IBattleEvent>()
                                        .Add<SkillReleaseEvent, GSkillReleaseEvent>()
                                        .Add<SkillFailEvent, GSkillFailEvent>()
                                        .Add<BuffEvent, GBuffEvent>()
                                        .Add<BuffRoundEvent, GBuffRoundEvent>();
    return CONVERSIONS(from);
}

}  // namespace

// Gives 0 for an attribute that the snapshot doesn't hold: with 3 entries in `datas`, type 3 fails
// 3 < 3. A negative type becomes a huge size_t and fails as well.
double AttributeOf(const UnitSnapshot& unit, Constant::HeroAttributeType type) {
    return size_t(type) < unit.datas.size() ? unit.datas[size_t(type)] : 0;
}

// Converting NaN or a double outside the range of int is undefined behaviour, hence the check and
// the clamp before the cast. The fraction is cut off towards zero: 2.9 gives 2 and -2.9 gives -2.
int Whole(double value) {
    using Limits = std::numeric_limits<int>;
    return std::isnan(value) ? 0 : int(std::clamp<double>(value, Limits::min(), Limits::max()));
}

std::shared_ptr<BattleReport> BattleReportDataConverter::BattleReportConvert(const GBattleReport& flat) {
    return Convert<BattleReport>(flat);
}

base::Shared<GBattleReport> BattleReportDataConverter::LoadBinaryReport(const std::string& fileName) {
    // Runs on each load, ahead of unmarshal, so repeated calls have to be harmless.
    Vortel::DataList::RegisterDatas();
    const std::string file = engine::Files::Read(fileName);
    Vortel::Common::OctetsStream stream;
    // The size is passed explicitly, as binary data may contain zero bytes. `file` stays alive
    // until unmarshal has returned.
    stream.replace({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    auto report = base::MakeShared<GBattleReport>();
    report->unmarshal(stream);
    return report;
}

// Ends with a slash because callers append the bare file name.
std::string BattleReportDataConverter::Folder() {
    return engine::Current().GetHost().DataFolder() + "/../../BattleReportData/";
}

std::shared_ptr<BattleReport> BattleReportDataConverter::UnMarshalBattleReport() {
    // The loaded message is a temporary that lives until the conversion has returned.
    return BattleReportConvert(*LoadBinaryReport(Folder() + "MyBattleReport.bin"));
}

}  // namespace Server::Battle::Report
