/*
 * Keeps the state of the battle being shown and tells the interface scripts by message name when a
 * part of it changes. Sides are found by screen position and units by ID, while the action bar has
 * its own list with its own objects, so a change to a unit may have to be made in both. The
 * getters return shared pointers to the held objects, or null if there is none. Some setters send
 * their notification themselves; after the others the caller has to call the matching Refresh
 * method.
 */
#include "core/battle_info.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "lua/support_modules.h"

namespace LogicData {

int BattleUnitFightBoradLogicData::GetBuffIDByIndex(int index) const {
    return index >= 0 && index < GetBuffCount() ? BuffList[index] : -1;
}

void BattleInfoLogicData::Clear() {
    ActionBattleHeroList.clear();
    BattlePlayerInfoLogicDataDic.Clear();
    BattleUnitFightBoradDic.Clear();
    Weather = 0;
    TotalRound = CurRound = -1;
}

void BattleInfoLogicData::SetBattlePlayerData(const BattlePlayerInfoLogicData& player) {
    // For a new position [] adds a null pointer, which the next line fills. An existing object is
    // overwritten in place, so pointers handed out earlier see the new data.
    Player& held = BattlePlayerInfoLogicDataDic[player.PlayerPosType];
    if (!held) held = std::make_shared<BattlePlayerInfoLogicData>();
    *held = player;
}

BattleInfoLogicData::Player BattleInfoLogicData::GetBattlePlayerData(int playerPosType) const {
    // Unlike the [] in SetBattlePlayerData, this lookup adds no entry, so asking for an absent
    // side leaves GetBattlePlayerDataCount unchanged.
    auto* found = BattlePlayerInfoLogicDataDic.Find(playerPosType);
    return found ? *found : nullptr;
}

void BattleInfoLogicData::BattlePlayerHPChanged(int playerPosType, int curHP, int aliveSoldierCount,
                                                int minorInjurySoldierCount) {
    auto player = GetBattlePlayerData(playerPosType);
    if (!player)
        return base::log::Error(base::Format("BattlePlayerInfoLogicDataDic Not ContainsKey [PlayerUIPosType] :{0}",
                                             playerPosType ? "E_Up" : "E_Down"));
    // `player` shares the object in the map, so these writes need no storing back.
    player->CurHP = curHP;
    player->AliveSoldierCount = aliveSoldierCount;
    player->MinorInjurySoldierCount = minorInjurySoldierCount;
    // Comes after the writes, so that screens that answer the message read the new values. For an
    // unknown position nothing is sent.
    RefreshBattleHeroHP();
}

BattleInfoLogicData::Unit BattleInfoLogicData::GetBattleUnit(int64_t id) const {
    auto* found = BattleUnitFightBoradDic.Find(id);
    return found ? *found : nullptr;
}

void BattleInfoLogicData::BattleUnitDie(int64_t id) {
    // The board and the action bar hold separate objects for the same unit, so both are marked. An
    // ID that is in neither changes nothing, but the notification still goes out.
    if (auto unit = GetBattleUnit(id)) unit->IsDead = true;
    // The loop doesn't stop at a match, because AddActionBattleHero accepts the same ID more than
    // once.
    for (auto& unit : ActionBattleHeroList)
        if (unit->ID == id) unit->IsDead = true;
    RefreshBattleHeroDie();
}

void BattleInfoLogicData::ShowBattleStory(int storyId) {
    // Set before the message, which carries no parameter: the scripts have to read the story from
    // here.
    StoryId = storyId;
    RefreshBattleUIInfo("ShowBattleStory");
}

void BattleInfoLogicData::ClearActionBattleHeroList() {
    ActionBattleHeroList.clear();
    // Reset together with the list, so that the index doesn't point past the end of a shorter one.
    ActionBattleHeroIndex = 0;
}

void BattleInfoLogicData::AddActionBattleHero(const ActionBattleUnitLogicData& unit) {
    // Stores a copy, so later changes to the caller's unit don't reach the action bar.
    ActionBattleHeroList.push_back(std::make_shared<ActionBattleUnitLogicData>(unit));
}

BattleInfoLogicData::ActionUnit BattleInfoLogicData::GetActionBattleUnitLogicDataByIndex(int index) const {
    // The range check makes an index of -1 or one equal to the count give null instead of reading
    // outside the vector.
    return ExistActionBattleHeroIndex(index) ? ActionBattleHeroList[index] : nullptr;
}

BattleInfoLogicData::ActionUnit BattleInfoLogicData::GetActionBattleUnitLogicDataByID(int64_t id) const {
    // If an ID is listed more than once, the first entry is returned.
    for (auto& unit : ActionBattleHeroList)
        if (unit->ID == id) return unit;
    return nullptr;
}

// Errors in the scripts of the user interface are only logged, so that they can't stop the battle.
void BattleInfoLogicData::RefreshBattleUIInfo(const std::string& msgType) const {
    try {
        LuaHandlerTools::Instance().Call("SendMessageNoParameter", msgType);
    } catch (const std::exception& error) {
        // The message name comes first, to show which notification failed.
        base::log::Error(msgType + ": " + error.what());
    }
}

DESCRIBE(BattlePlayerInfoLogicData, "LogicData.BattlePlayerInfoLogicData") {
    type.constructor<>();
    MEMBERS(ID, Camp, PlayerPosType, Name, GuildName, FightPower, CurHP, MaxHP, MaxSoldierCount, AliveSoldierCount,
            MinorInjurySoldierCount, OriMaxTroopCount);
}

DESCRIBE(BattleUnitBuffLogicData, "LogicData.BattleUnitBuffLogicData") {
    type.constructor<>();
    MEMBERS(BuffID, BuffName, BuffCounter, RemainRound, BuffDescription);
}

DESCRIBE(BattleUnitFightBoradLogicData, "LogicData.BattleUnitFightBoradLogicData") {
    type.constructor<>();
    MEMBERS(Name, PlayerUIPosType, CurHP, MaxHP, MaxSoldierCount, AliveSoldierCount, MinorInjurySoldierCount,
            ProfessionId, CampTemplateId, TitleTemplateId, BuffList, BuffLogicDataList, CurCD, TotalCD, UIPos, IsDead,
            Icon, UnitSnapshot, GetBuffCount, GetBuffIDByIndex);
}

DESCRIBE(ActionBattleUnitLogicData, "LogicData.ActionBattleUnitLogicData") {
    type.constructor<>();
    MEMBERS(ID, Name, Icon, PlayerUIPosType, IsDead);
}

DESCRIBE(BattleInfoLogicData, "LogicData.BattleInfoLogicData") {
    type.constructor<>();
    // Only the members named here are described. BattlePlayerHPChanged, ShowBattleStory and the
    // Refresh methods are not among them; they remain calls for C++ code.
    MEMBERS(BattlePlayerInfoLogicDataDic, TotalRound, CurRound, MaxRound, BattleUnitFightBoradDic, WinPlayerID, Weather,
            ActionBattleHeroIndex, ActionBattleHeroList, StoryId, Init, Clear, SetBattlePlayerData, GetBattlePlayerData,
            GetBattlePlayerDataCount, GetBattleUnit, BattleUnitDie, ExistActionBattleHeroIndex,
            GetActionBattleHeroCount, GetActionBattleUnitLogicDataByID, GetActionBattleUnitLogicDataByIndex);
}

DESCRIBE(BattleReportLogicData, "LogicData.BattleReportLogicData") {
    type.constructor<>();
    MEMBERS(reportData);
}

}  // namespace LogicData
