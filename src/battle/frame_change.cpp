/*
 * Sets a time scale for a limited time, then raises FinishCallBack and has the battle manager set
 * the scale again.
 */
#include "battle/frame_change.h"

#include "base/log.h"
#include "battle/battle_manager.h"
#include "battle/gfx/gfx_action.h"
#include "engine/time.h"

namespace Client::Battle {

BattleFrameChangeManager::BattleFrameChangeManager() {
    GFXProcessor::GFXAction::GFXActionManager::Instance().Updated.Add({this, &BattleFrameChangeManager::Update});
}

void BattleFrameChangeManager::Run(float timeScale, float durationTime) {
    // A second request is dropped, so the running change keeps its scale and duration.
    if (IsRunning()) return base::log::Warning("Frame Change Not Finish !!! Check XML !!!");
    engine::Time::SetScale(timeScale);
    timer_.Redefine(durationTime);
    finish_ = false;
}

void BattleFrameChangeManager::Update(float speed) {
    // Unscaled time is needed because a freeze with scale 0 would otherwise never end.
    if (!finish_ && timer_.Increase(float(engine::Time::UnscaledDelta()) * speed)) Finish();
}

void BattleFrameChangeManager::Finish() {
    finish_ = true;
    FinishCallBack();
    ClientBattleManager::Instance().BattleTimeScaleChange();
}

void BattleFrameChangeManager::ResetFrameChange() {
    timer_.Exceed();
    ClientBattleManager::Instance().BattleTimeScaleChange();
}

void BattleFrameChangeManager::Clear() {
    // With finish_ set, Update no longer reaches Finish, so FinishCallBack isn't raised.
    finish_ = true;
    timer_.Exceed();
}

}  // namespace Client::Battle
