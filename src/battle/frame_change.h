// Slow motion and freezes: another time scale for a short while of real time, one at a time.
#pragma once

#include "base/callback.h"
#include "engine/engine.h"
#include "framework/counter.h"

namespace Client::Battle {

class BattleFrameChangeManager {
public:
    static BattleFrameChangeManager& Instance() { return engine::Current().Service<BattleFrameChangeManager>(); }
    BattleFrameChangeManager();

    base::Event<> FinishCallBack;

    void Run(float timeScale, float durationTime);  // without end when the duration is negative
    void Update(float speed);
    bool IsRunning() const { return timer_.IsNotExceed(); }
    void Finish();
    void ResetFrameChange();
    void Clear();  // leaves the time scale as it is

private:
    Framework::Counter timer_{0};
    bool finish_ = true;
};

}  // namespace Client::Battle
