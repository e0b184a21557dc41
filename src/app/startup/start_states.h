// From the start of the client to the login, which is up to the scripts, and back.
#pragma once

#include "core/game_state.h"

namespace Client {

// Says where this run gets its data from.
class InitializationState final : public GameState {
public:
    InitializationState() : GameState("InitializationState") {}
    void NativeOnEnter() override;
    void NativeOnUpdate() override;
};

// Brings up the modules, one in each frame at most.
class LoadGameState final : public GameState {
public:
    LoadGameState() : GameState("LoadGameState") {}
    void NativeOnEnter() override;
    void NativeOnUpdate() override;
    void NativeOnLeave() override;
};

// Ends the modules and starts the client again.
class ResetState final : public GameState {
public:
    ResetState() : GameState("ResetState") {}
    void NativeOnTick() override;
};

}  // namespace Client
