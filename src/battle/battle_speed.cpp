/*
 * Combines speed level, pause, skill cutscene and slow motion into one engine time scale and one
 * speed for the battle's modules. The setters store their value and call BattleTimeScaleChange,
 * which weighs all four again. It takes effect only between BeginSpeed and RecoverSpeed.
 */
#include "battle/battle_speed.h"

#include "audio/audio_source_manager.h"
#include "base/log.h"
#include "battle/battle_manager.h"
#include "battle/config.h"
#include "battle/gfx/gfx_action.h"
#include "battle/gfx/sub_caster.h"
#include "battle/units/battle_unit_manager.h"
#include "engine/storage.h"
#include "engine/time.h"
#include "ui/damage_numbers.h"

namespace Client::Battle {

// Slow motion.

void BattleFrameChangeManager::Run(float timeScale, float durationTime) {
    // A second slow motion is dropped and doesn't replace the running one.
    if (IsRunning()) return base::log::Warning("Frame Change Not Finish !!! Check XML !!!");
    engine::Time::SetScale(timeScale_ = timeScale);
    timer_.emplace(durationTime);
    ClientBattleManager::Instance().BattleTimeScaleChange();  // a pause or a cutscene comes first
}

void BattleFrameChangeManager::Update(float speed) {
    // Unscaled time, since a freeze with scale 0 would otherwise hold up its own timer. At speed
    // 2, an effect of 1 second ends after 0.5.
    if (timer_ && timer_->Increase(float(engine::Time::UnscaledDelta()) * speed)) Finish();
}

void BattleFrameChangeManager::Finish() {
    // The timer goes first, so that a handler of FinishCallBack can call Run without being
    // refused.
    Clear();
    FinishCallBack();
    engine::Time::SetScale(1);  // the next line changes it only during a battle
    ClientBattleManager::Instance().BattleTimeScaleChange();
}

void BattleFrameChangeManager::ResetFrameChange() {
    if (timer_) timer_->Exceed();  // the next Update calls Finish
    ClientBattleManager::Instance().BattleTimeScaleChange();
}

void BattleFrameChangeManager::Clear() {
    timer_.reset();
}

// Speed level and pause.

static constexpr const char* LOCAL_BATTLE_SPEED = "BattleSpeed";

static const base::List<float>& Levels() {
    return Config().BattleSpeedLevel;
}

static int Reduced(int level) {
    const int levels = int(Levels().size());
    // Wraps in both directions: with 3 levels, 3 becomes 0 and -1 becomes 2. An empty table gives
    // 0 and avoids a division by zero.
    return levels ? (level % levels + levels) % levels : 0;
}

// Levels() can't be used here, because the configuration may not be loaded yet.
BattleSpeed::BattleSpeed() : speedLevel_(engine::Storage::GetInt(LOCAL_BATTLE_SPEED)) {}

int BattleSpeed::CurSpeedLevel() const {
    return Reduced(speedLevel_);
}

float BattleSpeed::Speed() const {
    return Levels().empty() ? 1 : Levels()[CurSpeedLevel()];
}

void BattleSpeed::SetCurSpeedLevel(int level) {
    if (level == CurSpeedLevel() || Levels().empty()) return;
    speedLevel_ = Reduced(level);
    BattleTimeScaleChange();
    engine::Storage::SetInt(LOCAL_BATTLE_SPEED, speedLevel_);
}

void BattleSpeed::SetIsPause(bool isPause) {
    isPause_ = isPause;
    BattleTimeScaleChange();
}

void BattleSpeed::SetIsPlay3DSkillShow(bool isPlaying) {
    isPlay3DSkillShow_ = isPlaying;
    BattleTimeScaleChange();
}

// Gets only 0 or 1 here; the speed level acts through the engine's time scale.
static void SetModuleSpeeds(float speed) {
    GFXProcessor::GFXManager::Instance().Speed = speed;
    GFXProcessor::GFXCaster::GFXSubCasterManager::Instance().Speed = speed;
    GFXProcessor::GFXAction::GFXActionManager::Instance().Speed = speed;
    Framework::ModelManager::Instance().Speed = speed;
    Unit::BattleUnitManager::Instance().Speed = speed;
    XUI::XUIDemageNumManager::Instance().Speed = speed;
}

void BattleSpeed::BeginSpeed() {
    isInBattle_ = true;
    BattleTimeScaleChange();
}

void BattleSpeed::BattleTimeScaleChange() {
    if (!isInBattle_) return;
    auto& slowMotion = BattleFrameChangeManager::Instance();
    AudioSourceManager::Instance().SetSFXPitch(1);
    SetModuleSpeeds(isPause_ ? 0 : 1);
    const bool isNormal = isPause_ || isPlay3DSkillShow_;
    // Pause and cutscene win over slow motion, which wins over the level. The scales aren't
    // multiplied: level 2 with slow motion 0.2 gives 0.2.
    engine::Time::SetScale(isNormal ? 1 : slowMotion.IsRunning() ? slowMotion.TimeScale() : Speed());
}

void BattleSpeed::RecoverSpeed() {
    // With isInBattle_ off, later setter calls leave the time scale alone until BeginSpeed.
    isInBattle_ = isPause_ = isPlay3DSkillShow_ = false;
    AudioSourceManager::Instance().SetSFXPitch(1);
    SetModuleSpeeds(1);
    engine::Time::SetScale(1);
}

}  // namespace Client::Battle
