// The buffs of one unit, as the report adds and removes them. A buff that is removed before it is added is never shown.
#pragma once

#include "battle/playback/playback.h"
#include "config/tables/BattleBuffData.h"
#include "config/tables/BattleBuffTemplate.h"

namespace Client::Battle::Unit {
class BattleUnit;
}

namespace Client::Battle {

// The kind of floating text that shows the buff's name.
GameConfiguration::Constant::DamageNumType NameTypeOf(const GameConfiguration::BattleBuffTemplate& buff);

class Buff {
public:
    Buff(int64_t buffUID, int buffID, Unit::BattleUnit& owner);

    const int64_t BuffUID;
    const int BuffID;
    int RemainRound = 0;
    bool IsEffectTive = true;
    const GameConfiguration::BattleBuffTemplate* Template() const { return template_.get(); }  // null if not configured
    const GameConfiguration::BattleBuffData* Data() const { return data_.get(); }  // from the skill that added it

    void TakeData(const Report::AddBuffEffect& effect);
    // Plays one effect action if `baseEffect` adds the buff, and another one if the buff has caused `baseEffect`.
    void HandleClientEffectReportByBuff(const Report::BaseEffect& baseEffect, bool disableGFXCastPlay);
    void RemoveBuffGFXAction();

private:
    int ActionID(bool isActive) const;

    Unit::BattleUnit& owner_;
    base::Shared<GameConfiguration::BattleBuffTemplate> template_;
    base::Shared<GameConfiguration::BattleBuffData> data_;
    int shownAction_ = 0;  // the action that was started when the buff was added; 0 if the battle began with the buff
};

class BuffProcessor {
public:
    explicit BuffProcessor(Unit::BattleUnit& owner) : owner_(owner) {}

    void AddBuff(const Report::AddBuffEffect& effect);
    void RemoveBuff(const Report::RemoveBuffEffect& effect);
    void HandleClientEffectReportByBuff(const Report::BaseEffect& baseEffect, int buffID);  // plays the buff's action

    void SyncBeginBuff(const Report::AddBuffEffect& effect);  // a buff that exists when the battle starts
    void SyncBuffRemainRound(int64_t buffUID, int remainRound);
    void SetBuffIsEffective(int64_t buffUID, bool isEffective);
    void Destroy();

    struct BuffInfo {
        std::optional<Buff> buff;
        int BuffCounter = 0;  // times added minus times removed
        int AddRound = -1;    // -1: before the battle, or not added yet
    };
    std::shared_ptr<BuffInfo> GetBuffByUID(int64_t buffUID) const;
    std::shared_ptr<BuffInfo> GetBuffByBuffID(int buffID) const;  // the first one found

private:
    BuffInfo& InfoOf(int64_t buffUID, int buffID);
    template <class Value>
    void Change(int64_t buffUID, Value Buff::*member, Value value);
    void ShowName(const Buff& buff, int effectId) const;
    void BuffDicChange(bool refreshBattleInfo);

    Unit::BattleUnit& owner_;
    base::OrderedMap<int64_t, std::shared_ptr<BuffInfo>> buffDic_;  // by UID, in the order in which they appeared
};

}  // namespace Client::Battle
