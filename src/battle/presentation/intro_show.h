// The opening of a battle: the camera plays a clip while all units walk in and the UI is hidden.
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
