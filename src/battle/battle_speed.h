// The speed of a battle: the player's speed level, pause and slow motion.
#pragma once

#include "base/callback.h"
#include "engine/engine.h"
#include "framework/counter.h"

namespace Client::Battle {

// Slow motion and freeze frames: another time scale for a short while of real time. Only one runs at a time.
class BattleFrameChangeManager {
public:
    static BattleFrameChangeManager& Instance() { return engine::Current().Service<BattleFrameChangeManager>(); }

    base::Event<> FinishCallBack;

    void Run(float timeScale, float durationTime);  // endless if the duration is negative
    void Update(float speed);
    bool IsRunning() const { return timer_ && timer_->IsNotExceed(); }
    float TimeScale() const { return timeScale_; }
    void Finish();
    void ResetFrameChange();
    void Clear();  // only drops the timer; the caller restores the engine's time scale

private:
    std::optional<Framework::Counter> timer_;  // set until Finish or Clear
    float timeScale_ = 1;
};

// The player's speed level, and pause. A pause stops the battle's modules, but not the engine's frames.
class BattleSpeed {
public:
    BattleSpeed();

    int CurSpeedLevel() const;  // kept on the device
    void SetCurSpeedLevel(int level);
    void ChangeSpeedLevel() { SetCurSpeedLevel(CurSpeedLevel() + 1); }  // to the next; after the last comes the first
    float Speed() const;                                                // time scale of the current level
    bool IsPause() const { return isPause_; }
    void SetIsPause(bool isPause);
    bool IsPlay3DSkillShow() const { return isPlay3DSkillShow_; }  // a skill's cutscene plays and the time scale is 1
    void SetIsPlay3DSkillShow(bool isPlaying);
    void BattleTimeScaleChange();  // applies speed level, pause, cutscene and slow motion, but only during a battle

protected:
    void BeginSpeed();    // when a battle begins
    void RecoverSpeed();  // when it is left

private:
    bool isInBattle_ = false;
    int speedLevel_;  // as stored: may be beyond the table's last level
    bool isPause_ = false;
    bool isPlay3DSkillShow_ = false;
};

}  // namespace Client::Battle
