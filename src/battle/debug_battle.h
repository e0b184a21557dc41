// Playback waits for what it shows. When nothing comes of that, this forces the battle on.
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

    bool IsMoving = false;        // nothing else happens then
    bool DriectlyFinish = false;  // to the end of the event that plays, nothing is waited for

    enum Step { RunEvent = 1, RunEffect = 5, CastSkill = 8, PlayHitEffectGroup, PlayMultistageAttack };
    void Run(Step step);  // it happens now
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
