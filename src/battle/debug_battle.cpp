/*
 * Measures how long playback stays on one step, and when that exceeds SkipStepTime, logs the place
 * and tells the playback to hurry. Each Run restarts the timeout and remembers the current place,
 * and Update counts the time down. Time in which playback has a reason to wait isn't counted.
 */
#include "battle/debug_battle.h"

#include "base/format.h"
#include "base/log.h"
#include "battle/battle_manager.h"
#include "battle/config.h"
#include "battle/units/battle_unit_manager.h"
#include "framework/console_text.h"

namespace Client {

static Battle::ClientBattleManager& Manager() {
    return Battle::ClientBattleManager::Instance();
}

void DebugBattle::Run(Step step) {
    auto& config = Battle::Config();
    if (!config.IsOpenBattleDebug || Manager().BattleFinish) return;
    num_ = step;
    running_ = true;
    waitCounter_.Redefine(config.SkipStepTime);
    // Copies only the PlaceInBattle part. The public fields may change after this step, so the log
    // can show both the current place and, in brackets, the one at the last step.
    last_ = *this;
}

// Playback has to wait while a hero runs, so DebugBattle stops its timeout for that time.
static bool IsAnybodyMoving() {
    const auto units = Battle::Unit::BattleUnitManager::Instance().GetAllBattleUnits();
    return std::any_of(units.begin(), units.end(), [](auto& unit) { return unit->IsMoving; });
}

void DebugBattle::Update(float deltaTime) {
    auto& manager = Manager();
    if (!running_ || manager.BattleFinish || manager.PauseByGuide) return;
    // These returns come before the counter is increased, so the timeout stands still and later
    // goes on from where it was.
    if (manager.IsPlay3DSkillShow() || manager.IsPause() || IsAnybodyMoving()) return;
    if (!waitCounter_.Increase(deltaTime)) return;
    // Cleared first, so that a stuck step is reported and hurried once, until the next Run.
    running_ = false;
    // All three numbers still have their initial -1, so there is no place to report and playback
    // isn't hurried.
    if (RoundNum == -1 && SmallRoundNum == -1 && ActionNum == -1) return;
    DebugError();
    manager.GetPlayback().Hurry();
}

void DebugBattle::DebugError() const {
    base::log::Error(base::Format(
        "错误产生除编号：{0} ，战斗回合 ： {1}({2}) ,小回合数 ：{3}({4}),单位行动次数 ：{5}({6})，释放技能ID "
        "：{7}({8})，释放技能GfxActionID：{9}({10})， 卡住了！！！",
        num_, RoundNum, last_.RoundNum, SmallRoundNum, last_.SmallRoundNum, ActionNum, last_.ActionNum, SkillID,
        last_.SkillID, GfxActionID, last_.GfxActionID));
    if (Manager().IsLocalBattle)
        base::log::Error(base::Format("战报文件名字：{0}", Manager().GetCurRunningLocalBattleFileName()));
}

void BattleLog::DebugLogError(const std::string& text) {
    base::log::Error(Framework::ConsoleText::FormatMessage(text));
}

}  // namespace Client
