// Watchdog of the playback, which waits for animations and effects. If they don't end in time, the watchdog logs where
// playback is stuck and makes it go on. IsOpenBattleDebug in the configuration switches it on.
#pragma once

#include "engine/engine.h"
#include "framework/counter.h"

namespace Client {

struct PlaceInBattle {
    int RoundNum = -1, SmallRoundNum = -1, ActionNum = -1;
    int SkillID = 0, GfxActionID = 0;
};

class DebugBattle : public PlaceInBattle {
public:
    static DebugBattle& Instance() { return engine::Current().Service<DebugBattle>(); }

    enum Step {
        RunEvent = 1,
        FinishEvent,
        RunEffect = 5,
        FinishEffect = 7,
        CastSkill,
        PlayHitEffectGroup,
        PlayMultistageAttack
    };
    void Run(Step step);               // notes that the step happens now, and starts the timeout for the next one
    void Rest() { running_ = false; }  // stops the timeout until the next step
    void Update(float deltaTime);
    void Clear() { *this = {}; }

private:
    void DebugError() const;

    PlaceInBattle last_;
    int num_ = 0;
    bool running_ = false;
    Framework::Counter waitCounter_;
};

// Log of the battle's code. Only errors are written.
struct BattleLog {
    static void DebugLogError(const std::string& text);
};

}  // namespace Client
