// Playback waits for what it shows. When nothing comes of that, this has it go on.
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
    void Run(Step step);               // it happens now, and the next one is to come soon
    void Rest() { running_ = false; }  // the next one may take its time
    void Update(float deltaTime);
    void Clear() { *this = {}; }

private:
    void DebugError() const;

    PlaceInBattle last_;
    int num_ = 0;
    bool running_ = false;
    Framework::Counter waitCounter_;
};

// What the battle logs. Only errors are written.
struct BattleLog {
    static void DebugLogError(const std::string& text);
};

}  // namespace Client
