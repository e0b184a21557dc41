// The buffs of one unit, as the report gives and takes them. One may be taken before it is given: it then never shows.
#pragma once

#include "battle/playback/playback.h"
#include "config/tables/BattleBuffData.h"
#include "config/tables/BattleBuffTemplate.h"

namespace Client::Battle::Unit {
class BattleUnit;
}

namespace Client::Battle {

// How the name of a buff flies up.
GameConfiguration::Constant::DamageNumType NameTypeOf(const GameConfiguration::BattleBuffTemplate& buff);

class Buff {
public:
    Buff(int64_t buffUID, int buffID, Unit::BattleUnit& owner);

    const int64_t BuffUID;
    const int BuffID;
    int RemainRound = 0;
    bool IsEffectTive = true;
    const GameConfiguration::BattleBuffTemplate* Template() const { return template_.get(); }  // none: not configured
    const GameConfiguration::BattleBuffData* Data() const { return data_.get(); }  // of the skill that gave it

    void TakeData(const Report::AddBuffEffect& effect);
    void HandleClientEffectReportByBuff(const Report::BaseEffect& baseEffect, bool disableGFXCastPlay);  // shows it
    void RemoveBuffGFXAction();

private:
    int ActionID(bool isActive) const;

    Unit::BattleUnit& owner_;
    base::Shared<GameConfiguration::BattleBuffTemplate> template_;
    base::Shared<GameConfiguration::BattleBuffData> data_;
    int shownAction_ = 0;  // since it was given, however often; 0 for one from before the battle
};

class BuffProcessor {
public:
    explicit BuffProcessor(Unit::BattleUnit& owner) : owner_(owner) {}

    void AddBuff(const Report::AddBuffEffect& effect);
    void RemoveBuff(const Report::RemoveBuffEffect& effect);
    void HandleClientEffectReportByBuff(const Report::BaseEffect& baseEffect, int buffID);  // what one of them does

    void SyncBeginBuff(const Report::AddBuffEffect& effect);  // one that is there when the battle starts
    void SyncBuffRemainRound(int64_t buffUID, int remainRound);
    void SetBuffIsEffective(int64_t buffUID, bool isEffective);
    void Destroy();

    struct BuffInfo {
        std::optional<Buff> buff;
        int BuffCounter = 0;  // given less taken
        int AddRound = -1;    // -1: before the battle, or never
    };
    std::shared_ptr<BuffInfo> GetBuffByUID(int64_t buffUID) const;
    std::shared_ptr<BuffInfo> GetBuffByBuffID(int buffID) const;  // the first

private:
    BuffInfo& InfoOf(int64_t buffUID, int buffID);
    template <class Value>
    void Change(int64_t buffUID, Value Buff::*member, Value value);
    void ShowName(const Buff& buff, int effectId) const;
    void BuffDicChange(bool refreshBattleInfo);

    Unit::BattleUnit& owner_;
    base::OrderedMap<int64_t, std::shared_ptr<BuffInfo>> buffDic_;  // by UID, in the order in which they came
};

}  // namespace Client::Battle
