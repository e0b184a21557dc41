// The scene components that the client starts from.
#pragma once

#include "engine/component.h"
#include "engine/routine.h"

namespace Client {

// The scenes of tools have one, and start by it without the game.
class SceneEntry : public engine::Component {};

// Finds out what the device can afford, then enters the first game state; from then on, the modules get their frames.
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
