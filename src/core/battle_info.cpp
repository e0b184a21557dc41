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
    Player& held = BattlePlayerInfoLogicDataDic[player.PlayerPosType];
    if (!held) held = std::make_shared<BattlePlayerInfoLogicData>();
    *held = player;
}

BattleInfoLogicData::Player BattleInfoLogicData::GetBattlePlayerData(int playerPosType) const {
    auto* found = BattlePlayerInfoLogicDataDic.Find(playerPosType);
    return found ? *found : nullptr;
}

void BattleInfoLogicData::BattlePlayerHPChanged(int playerPosType, int curHP, int aliveSoldierCount,
                                                int minorInjurySoldierCount) {
    auto player = GetBattlePlayerData(playerPosType);
    if (!player)
        return base::log::Error(base::Format("BattlePlayerInfoLogicDataDic Not ContainsKey [PlayerUIPosType] :{0}",
                                             playerPosType ? "E_Up" : "E_Down"));
    player->CurHP = curHP;
    player->AliveSoldierCount = aliveSoldierCount;
    player->MinorInjurySoldierCount = minorInjurySoldierCount;
    RefreshBattleHeroHP();
}

BattleInfoLogicData::Unit BattleInfoLogicData::GetBattleUnit(int64_t id) const {
    auto* found = BattleUnitFightBoradDic.Find(id);
    return found ? *found : nullptr;
}

void BattleInfoLogicData::BattleUnitDie(int64_t id) {
    if (auto unit = GetBattleUnit(id)) unit->IsDead = true;
    for (auto& unit : ActionBattleHeroList)
        if (unit->ID == id) unit->IsDead = true;
    RefreshBattleHeroDie();
}

void BattleInfoLogicData::ShowBattleStory(int storyId) {
    StoryId = storyId;
    RefreshBattleUIInfo("ShowBattleStory");
}

void BattleInfoLogicData::ClearActionBattleHeroList() {
    ActionBattleHeroList.clear();
    ActionBattleHeroIndex = 0;
}

void BattleInfoLogicData::AddActionBattleHero(const ActionBattleUnitLogicData& unit) {
    ActionBattleHeroList.push_back(std::make_shared<ActionBattleUnitLogicData>(unit));
}

BattleInfoLogicData::ActionUnit BattleInfoLogicData::GetActionBattleUnitLogicDataByIndex(int index) const {
    return ExistActionBattleHeroIndex(index) ? ActionBattleHeroList[index] : nullptr;
}

BattleInfoLogicData::ActionUnit BattleInfoLogicData::GetActionBattleUnitLogicDataByID(int64_t id) const {
    for (auto& unit : ActionBattleHeroList)
        if (unit->ID == id) return unit;
    return nullptr;
}

// A screen that fails doesn't hold the battle up.
void BattleInfoLogicData::RefreshBattleUIInfo(const std::string& msgType) const {
    try {
        LuaHandlerTools::Instance().Call("SendMessageNoParameter", msgType);
    } catch (const std::exception& error) {
        base::log::Error(msgType + ": " + error.what());
    }
}

DESCRIBE(BattlePlayerInfoLogicData, "LogicData.BattlePlayerInfoLogicData") {
    using T = BattlePlayerInfoLogicData;
    type.constructor<>().field("ID", &T::ID).field("Camp", &T::Camp).field("PlayerPosType", &T::PlayerPosType);
    type.field("Name", &T::Name).field("GuildName", &T::GuildName).field("FightPower", &T::FightPower);
    type.field("CurHP", &T::CurHP).field("MaxHP", &T::MaxHP).field("MaxSoldierCount", &T::MaxSoldierCount);
    type.field("AliveSoldierCount", &T::AliveSoldierCount);
    type.field("MinorInjurySoldierCount", &T::MinorInjurySoldierCount).field("OriMaxTroopCount", &T::OriMaxTroopCount);
}

DESCRIBE(BattleUnitBuffLogicData, "LogicData.BattleUnitBuffLogicData") {
    using T = BattleUnitBuffLogicData;
    type.constructor<>().field("BuffID", &T::BuffID).field("BuffName", &T::BuffName);
    type.field("BuffCounter", &T::BuffCounter).field("RemainRound", &T::RemainRound);
    type.field("BuffDescription", &T::BuffDescription);
}

DESCRIBE(BattleUnitFightBoradLogicData, "LogicData.BattleUnitFightBoradLogicData") {
    using T = BattleUnitFightBoradLogicData;
    type.constructor<>().field("Name", &T::Name).field("PlayerUIPosType", &T::PlayerUIPosType);
    type.field("CurHP", &T::CurHP).field("MaxHP", &T::MaxHP).field("MaxSoldierCount", &T::MaxSoldierCount);
    type.field("AliveSoldierCount", &T::AliveSoldierCount);
    type.field("MinorInjurySoldierCount", &T::MinorInjurySoldierCount).field("ProfessionId", &T::ProfessionId);
    type.field("CampTemplateId", &T::CampTemplateId).field("TitleTemplateId", &T::TitleTemplateId);
    type.field("BuffList", &T::BuffList).field("BuffLogicDataList", &T::BuffLogicDataList);
    type.field("CurCD", &T::CurCD).field("TotalCD", &T::TotalCD).field("UIPos", &T::UIPos);
    type.field("IsDead", &T::IsDead).field("Icon", &T::Icon).field("UnitSnapshot", &T::UnitSnapshot);
    type.method("GetBuffCount", &T::GetBuffCount).method("GetBuffIDByIndex", &T::GetBuffIDByIndex);
}

DESCRIBE(ActionBattleUnitLogicData, "LogicData.ActionBattleUnitLogicData") {
    using T = ActionBattleUnitLogicData;
    type.constructor<>().field("ID", &T::ID).field("Name", &T::Name).field("Icon", &T::Icon);
    type.field("PlayerUIPosType", &T::PlayerUIPosType).field("IsDead", &T::IsDead);
}

DESCRIBE(BattleInfoLogicData, "LogicData.BattleInfoLogicData") {
    using T = BattleInfoLogicData;
    type.constructor<>().field("BattlePlayerInfoLogicDataDic", &T::BattlePlayerInfoLogicDataDic);
    type.field("TotalRound", &T::TotalRound).field("CurRound", &T::CurRound).field("MaxRound", &T::MaxRound);
    type.field("BattleUnitFightBoradDic", &T::BattleUnitFightBoradDic).field("WinPlayerID", &T::WinPlayerID);
    type.field("Weather", &T::Weather).field("ActionBattleHeroIndex", &T::ActionBattleHeroIndex);
    type.field("ActionBattleHeroList", &T::ActionBattleHeroList).field("StoryId", &T::StoryId);
    type.method("Init", &T::Init).method("Clear", &T::Clear).method("SetBattlePlayerData", &T::SetBattlePlayerData);
    type.method("GetBattlePlayerData", &T::GetBattlePlayerData);
    type.method("GetBattlePlayerDataCount", &T::GetBattlePlayerDataCount).method("GetBattleUnit", &T::GetBattleUnit);
    type.method("BattleUnitDie", &T::BattleUnitDie);
    type.method("ExistActionBattleHeroIndex", &T::ExistActionBattleHeroIndex);
    type.method("GetActionBattleHeroCount", &T::GetActionBattleHeroCount);
    type.method("GetActionBattleUnitLogicDataByID", &T::GetActionBattleUnitLogicDataByID);
    type.method("GetActionBattleUnitLogicDataByIndex", &T::GetActionBattleUnitLogicDataByIndex);
}

DESCRIBE(BattleReportLogicData, "LogicData.BattleReportLogicData") {
    type.constructor<>().field("reportData", &BattleReportLogicData::reportData);
}

}  // namespace LogicData
