// The data of a battle that the interface shows. Playback updates it, and tells the screens what has changed.
#pragma once

#include "net/messages/GBattleReport.h"

namespace LogicData {

// One side of the battle.
struct BattlePlayerInfoLogicData {
    using IsObject = void;

    int64_t ID = 0;
    int Camp = 0;           // 0 attacker, 1 defender
    int PlayerPosType = 0;  // 0 the lower half of the screen, 1 the upper
    std::string Name;
    std::string GuildName;
    int FightPower = 0;
    int CurHP = 0, MaxHP = 0;
    int MaxSoldierCount = 0, AliveSoldierCount = 0, MinorInjurySoldierCount = 0;
    int OriMaxTroopCount = 0;
};

struct BattleUnitBuffLogicData {
    using IsObject = void;

    int BuffID = 0;
    std::string BuffName;
    int BuffCounter = 0;  // how many times the unit has this buff
    int RemainRound = 0;
    std::string BuffDescription;
};

// What the board over a hero shows.
struct BattleUnitFightBoradLogicData {
    using IsObject = void;

    std::string Name;
    int PlayerUIPosType = 0;
    int CurHP = 0, MaxHP = 0;
    int MaxSoldierCount = 0, AliveSoldierCount = 0, MinorInjurySoldierCount = 0;
    int ProfessionId = 0, CampTemplateId = 0, TitleTemplateId = 0;
    std::vector<int> BuffList;
    std::vector<std::shared_ptr<BattleUnitBuffLogicData>> BuffLogicDataList;
    int CurCD = 0, TotalCD = 0;
    int UIPos = 0;
    bool IsDead = false;
    std::string Icon;
    base::Shared<Vortel::Realm::GUnitSnapshot> UnitSnapshot;

    int GetBuffCount() const { return int(BuffList.size()); }
    int GetBuffIDByIndex(int index) const;  // -1 when there is none
};

// One entry of the action bar.
struct ActionBattleUnitLogicData {
    using IsObject = void;

    int64_t ID = 0;
    std::string Name;
    std::string Icon;
    int PlayerUIPosType = 0;
    bool IsDead = false;
};

class BattleInfoLogicData {
public:
    using IsObject = void;
    using Player = std::shared_ptr<BattlePlayerInfoLogicData>;
    using Unit = std::shared_ptr<BattleUnitFightBoradLogicData>;
    using ActionUnit = std::shared_ptr<ActionBattleUnitLogicData>;

    base::Map<int, Player> BattlePlayerInfoLogicDataDic;  // by PlayerPosType
    int TotalRound = 0;                                   // -1 between battles
    int CurRound = 0;                                     // from 1; 0 before the first, -1 between battles
    int MaxRound = 0;
    base::Map<int64_t, Unit> BattleUnitFightBoradDic;  // by unit ID
    int64_t WinPlayerID = 0;                           // 0 when both sides still have units
    int Weather = 0;
    int ActionBattleHeroIndex = 0;
    std::vector<ActionUnit> ActionBattleHeroList;
    int StoryId = 0;

    void Init() {}
    void Clear();

    void SetBattlePlayerData(const BattlePlayerInfoLogicData& player);
    Player GetBattlePlayerData(int playerPosType) const;
    int GetBattlePlayerDataCount() const { return int(BattlePlayerInfoLogicDataDic.size()); }
    void BattlePlayerHPChanged(int playerPosType, int curHP, int aliveSoldierCount, int minorInjurySoldierCount);
    Unit GetBattleUnit(int64_t id) const;
    void BattleUnitDie(int64_t id);
    void ShowBattleStory(int storyId);

    void ClearActionBattleHeroList();
    void AddActionBattleHero(const ActionBattleUnitLogicData& unit);
    int GetActionBattleHeroCount() const { return int(ActionBattleHeroList.size()); }
    bool ExistActionBattleHeroIndex(int index) const { return index >= 0 && index < GetActionBattleHeroCount(); }
    ActionUnit GetActionBattleUnitLogicDataByIndex(int index) const;
    ActionUnit GetActionBattleUnitLogicDataByID(int64_t id) const;

    // Each notifies the screens that one part has changed.
    void RefreshBattleHeroHP() const { RefreshBattleUIInfo("BattleHeroHP"); }
    void RefreshBattleInfo() const { RefreshBattleUIInfo("BattleInfo"); }
    void RefreshBattleStart() const { RefreshBattleUIInfo("BattleStart"); }
    void RefreshBattleEnd() const { RefreshBattleUIInfo("BattleEnd"); }
    void RefreshBuffInfo() const { RefreshBattleUIInfo("BattleBuffInfo"); }
    void RefreshBattleActionBar() const { RefreshBattleUIInfo("BattleActionBar"); }
    void RefreshBattleHeroDie() const { RefreshBattleUIInfo("BattleHeroDie"); }
    void RefreshBattleHeroCD() const { RefreshBattleUIInfo("BattleHeroCD"); }
    void RefreshBattleUIInfo(const std::string& msgType) const;
};

// The report of the battle that is to be shown.
struct BattleReportLogicData {
    using IsObject = void;
    base::Shared<Vortel::Realm::GBattleReport> reportData;
};

}  // namespace LogicData
