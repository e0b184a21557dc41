// A battle as the server computed it, in the form that playback reads: rounds hold the turns of units, a turn holds
// events, and events and effects are nested in one another to any depth.
#pragma once

#include "config/tables/Constant.h"
#include "net/messages/GBattleReport.h"
#include "net/messages/GBuffRoundData.h"
#include "net/messages/GDamageData.h"

namespace Server::Battle::Report {

using GameConfiguration::Constant;

enum class BattleResultType { E_Win, E_Fail, E_Draw };
enum class BuffFailType { Repetition, Probability, ForbidByBuff, Trigger };
enum class RemoveBuffReasonType { TimeOut, BeCover, BeDispel, BeTransfer, Die };
enum class SkillFailType { NoneTarget, ForbidSkill, CasterDie };

template <class T>
using List = std::vector<std::shared_ptr<T>>;

// These network messages already have the form that playback needs.
using UnitSnapshot = Vortel::Realm::GUnitSnapshot;
using UnitSkillGroupData = Vortel::Realm::GUnitSkillGroupData;
using Soul = Vortel::Realm::GSoul;
using UnitResult = Vortel::Realm::GUnitResult;
using MovingSequenceData = Vortel::Realm::GMovingSequenceData;
using BuffRoundData = Vortel::Realm::GBuffRoundData;
using DamageData = Vortel::Realm::GDamageData;

// An attribute of a hero; 0 if the report doesn't contain it.
double AttributeOf(const UnitSnapshot& unit, Constant::HeroAttributeType type);
// Converts to int and clamps to its range, which sums of the server's numbers may exceed. NaN gives 0.
int Whole(double value);

struct IBattleEvent {
    virtual ~IBattleEvent() = default;
};

// Something that a skill or buff does to a unit, or fails to do.
struct BaseEffect {
    enum class EffectIdType { E_Null, E_BaseSkill, E_SkillEffect, E_BuffEffect };

    virtual ~BaseEffect() = default;
    int64_t targetId = 0;
    int64_t ownerId = 0;
    int effectId = 0;
    EffectIdType effectIdType = EffectIdType::E_Null;  // the kind of record that effectId refers to
    int effectBuffIndex = 0;
    List<BaseEffect> selfAfterEffect;
};

struct BaseEffectGroup {
    List<BaseEffect> effects;
};

struct AddBuffEffect : BaseEffect {
    int buffId = 0;
    int64_t buffUid = 0;  // identifies this buff in later effects
    int remainRound = 0;
    int index = 0;
};
struct AddBuffFailEffect : BaseEffect {
    int buffId = 0;
    BuffFailType failType = {};
    int causeBuffId = 0;
};
struct AddBuffLateEffect : BaseEffect {
    int buffId = 0;
    int64_t buffUid = 0;
    int lateRound = 0;
    int index = 0;
};
struct AddBuffRoundEffect : BaseEffect {
    int targetBuffId = 0;
    int targetBuffAddRound = 0;
};
struct AddStatesEffect : BaseEffect {
    int buffId = 0;
    Constant::SkillStateEffectType addStates = {};
};
struct AttributeChangeEffect : BaseEffect {
    Constant::HeroAttributeType attributeType = {};
    int valueFrom = 0, valueTo = 0;
    int finalFrom = 0, finalTo = 0;
    int changeType = 0, changeValue = 0;
    bool isAdd = false;
    bool isShow = false;
};
struct ChangeTriggerProbabilityEffect : BaseEffect {
    int targetBuffId = 0;
    double targetBuffProbability = 0;
};
struct DamageEffect : BaseEffect {
    std::vector<base::Shared<DamageData>> damage;
    List<BaseEffect> targetBeforeEffect, targetAfterEffect;
    int damageFromBuffId = 0;
    BaseEffectGroup scopeEffect;  // effects of the area damage, played after the damage itself
    List<BaseEffect> selfBeforeEffect;
};
struct DamageDefendEffect : DamageEffect {
    int64_t guardId = 0;
};
struct DieEffect : BaseEffect {};
struct HealEffect : BaseEffect {
    int hpChange = 0;
    int soldiersChange = 0, soldiersWoundChange = 0, soldiersSeriousChange = 0;
    List<BaseEffect> targetBeforeEffect, targetAfterEffect;
    int healFromBuffId = 0;
    int healFromSkillGroupId = 0, healFromSkillGroupIndex = 0;
    int healType = 0;
};
struct HealFailEffect : BaseEffect {
    int healFromBuffId = 0;
    int causeBuffId = 0;
};
struct PassBuffEffect : BaseEffect {
    int targetBuffId = 0;
};
struct PriorityTargetEffect : BaseEffect {};
struct RemoveBuffEffect : BaseEffect {
    int buffId = 0;
    int64_t buffUid = 0;
    RemoveBuffReasonType reason = {};
    List<BaseEffect> transferEffects;
};
struct RemoveStateEffect : BaseEffect {
    int buffId = 0;
    Constant::SkillStateEffectType removeStates = {};
};
struct SealPassiveSkillEffect : BaseEffect {
    int buffId = 0;
    List<IBattleEvent> events;
};
struct ShieldEffect : BaseEffect {
    int shieldValue = 0;
};
struct StoryEffect : BaseEffect {
    int storyId = 0;
};
struct TriggerSkillEffect : BaseEffect {
    int buffId = 0;
    List<IBattleEvent> events;
};
struct VampireEffect : BaseEffect {
    int hpChange = 0;
    int soldiersChange = 0, soldiersWoundChange = 0, soldiersSeriousChange = 0;
};

struct SkillEvent : IBattleEvent {
    int skillGroupId = 0;
    int skillGroupIndex = 0;
    Constant::SkillType skillType = {};
};
struct SkillReleaseEvent : SkillEvent {
    int64_t unitId = 0;
    int64_t skillTargetId = 0;
    List<IBattleEvent> selfBeforeSkill;
    List<BaseEffectGroup> effectGroups;
    List<IBattleEvent> selfAfterSkill;
    int coolDownMax = 0;
    int comboSkillNum = 0;
};
struct SkillFailEvent : SkillEvent {
    SkillFailType failType = {};
};
struct BuffEvent : IBattleEvent {
    List<BaseEffect> effects;
};
struct BuffRoundEvent : IBattleEvent {
    std::vector<base::Shared<BuffRoundData>> list;
};

struct UnitReport {
    int64_t unitId = 0;
    int64_t playerId = 0;
    List<IBattleEvent> events;
    bool isDying = false;
    bool isRoundOver = false;
};
struct RoundReport {
    int round = 0;
    List<UnitReport> unitReports;
    std::vector<base::Shared<MovingSequenceData>> movingSequence;
};
struct PlayerSnapshot {
    int64_t roleId = 0;
    int camp = 0;  // 0 attacker, 1 defender
    std::string name;
    std::string guildName;
    int64_t factionId = 0;
    std::vector<base::Shared<UnitSnapshot>> units;
    bool isPlayer = false;
    double woundAdditionValue = 0;
    int fightPower = 0;
    int teamMaxSoldierCount = 0;
};
struct BattleReport {
    List<PlayerSnapshot> playerSnapshots;
    List<RoundReport> roundReports;  // the first is round 0, the set-up, which isn't played
    std::vector<base::Shared<UnitResult>> unitResult;
    int battleSceneId = 0;
    int maxRound = 0;
    std::vector<int> gfxList;    // ids of effect actions to prepare before the battle
    std::vector<int> skillList;  // ids of skills whose cut-ins and effects are preloaded
    List<AddBuffEffect> beginBuff;
    std::string battleVersion;
};

struct BattleReportDataConverter {
    // The message and the result share the objects of types that both use, such as UnitSnapshot.
    static std::shared_ptr<BattleReport> BattleReportConvert(const Vortel::Realm::GBattleReport& flat);
    // Reads a file that holds one report as a network message. Throws if the file is missing or ends early.
    static base::Shared<Vortel::Realm::GBattleReport> LoadBinaryReport(const std::string& fileName);
    static std::shared_ptr<BattleReport> UnMarshalBattleReport();  // reads MyBattleReport.bin in Folder()
    static std::string Folder();                                   // where developers put report files
};

}  // namespace Server::Battle::Report
