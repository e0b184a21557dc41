/*
 * Drives the walk-in with one timer that all units share. Start gives them its duration, Update
 * moves them until it runs out, and Finish puts the UI back and completes the move. Clear breaks
 * the show off without completing the moves.
 */
#include "battle/presentation/intro_show.h"

#include "battle/battle_manager.h"
#include "battle/config.h"
#include "battle/units/battle_unit_manager.h"
#include "core/net_data_manager.h"
#include "ui/manager.h"

namespace Client::Battle {

using Unit::BattleUnitManager;
using XUI::XUIManager;

void BeforeBattleShowManager::Start() {
    // Clear enables the UI root, so it has to come before the root is disabled.
    Clear();
    XUIManager::RootEnable(false);
    ClientBattleManager::Instance().PlayCameraBeginShow();
    // If no time is configured, all units reach their places in the next frame.
    const float seconds = std::max(0.001f, Config().BeginMoveTime);
    beginMoveTimer_.Redefine(seconds);
    isRunning_ = true;
    for (auto& unit : BattleUnitManager::Instance().GetAllBattleUnits()) unit->StartBeginMove(seconds);
}

void BeforeBattleShowManager::Update(float deltaTime) {
    if (!isRunning_) return;
    // The frame in which the time runs out makes no further step; FinishBeginMove ends the walk
    // instead.
    if (beginMoveTimer_.Increase(deltaTime)) return Finish();
    for (auto& unit : BattleUnitManager::Instance().GetAllBattleUnits()) unit->BeginMove(deltaTime);
}

void BeforeBattleShowManager::Finish() {
    isRunning_ = false;
    XUIManager::MaskWindowEnable(false);
    XUIManager::RootEnable(true);
    for (auto& unit : BattleUnitManager::Instance().GetAllBattleUnits()) {
        unit->ShowFightBoradUI();
        unit->FinishBeginMove();
    }
    if (ClientBattleManager::Instance().IsConituneLocalBattle)
        NetDataManager::Instance().BattleInfo.RefreshBattleStart();
}

void BeforeBattleShowManager::Clear() {
    XUIManager::RootEnable(true);
    isRunning_ = false;
}

}  // namespace Client::Battle
