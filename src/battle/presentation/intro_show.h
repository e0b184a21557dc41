// How a battle opens: the camera's first clip, while all units walk in and the interface is away.
#pragma once

#include "engine/engine.h"
#include "framework/counter.h"

namespace Client::Battle {

class BeforeBattleShowManager {
public:
    static BeforeBattleShowManager& Instance() { return engine::Current().Service<BeforeBattleShowManager>(); }

    void Start();
    void Update(float deltaTime);
    void Clear();

private:
    void Finish();
    Framework::Counter beginMoveTimer_{0};
    bool isRunning_ = false;
};

}  // namespace Client::Battle
