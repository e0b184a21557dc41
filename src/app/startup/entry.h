// The scene component that the client starts from.
#pragma once

#include "engine/component.h"
#include "engine/routine.h"

namespace Client {

// Finds out which quality the device can afford, then enters the first game state. From then on, it updates the game's
// modules in every frame.
class Main final : public engine::Component {
protected:
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    engine::Routine Begin();
    bool inited_ = false;
};

}  // namespace Client
