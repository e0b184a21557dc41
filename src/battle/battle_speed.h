// How fast a battle plays: at the player's level, not at all, or in slow motion.
#pragma once

#include "base/callback.h"
#include "engine/engine.h"
#include "framework/counter.h"

namespace Client::Battle {

// Slow motion and freezes: another time scale for a short while of real time, one at a time.
class BattleFrameChangeManager {
public:
    static BattleFrameChangeManager& Instance() { return engine::Current().Service<BattleFrameChangeManager>(); }

    base::Event<> FinishCallBack;

    void Run(float timeScale, float durationTime);  // without end when the duration is negative
    void Update(float speed);
    bool IsRunning() const { return timer_ && timer_->IsNotExceed(); }
    float TimeScale() const { return timeScale_; }
    void Finish();
    void ResetFrameChange();
    void Clear();  // leaves the time scale as it is

private:
    std::optional<Framework::Counter> timer_;  // until it is finished
    float timeScale_ = 1;
};

// What the player chooses. A pause holds the battle's modules, not the frames.
class BattleSpeed {
public:
    BattleSpeed();

    int CurSpeedLevel() const;  // the device remembers it
    void SetCurSpeedLevel(int level);
    void ChangeSpeedLevel() { SetCurSpeedLevel(CurSpeedLevel() + 1); }  // after the last comes the first
    float Speed() const;                                                // of the level
    bool IsPause() const { return isPause_; }
    void SetIsPause(bool isPause);
    bool IsPlay3DSkillShow() const { return isPlay3DSkillShow_; }  // at normal speed
    void SetIsPlay3DSkillShow(bool isPlaying);
    void BattleTimeScaleChange();  // applies them all, during a battle

protected:
    void BeginSpeed();    // a battle is on
    void RecoverSpeed();  // it is over

private:
    bool isInBattle_ = false;
    int speedLevel_;  // perhaps beyond the table's
    bool isPause_ = false;
    bool isPlay3DSkillShow_ = false;
};

}  // namespace Client::Battle
