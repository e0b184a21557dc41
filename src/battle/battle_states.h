// The game states in which a battle is loaded and played, and the request for its report.
#pragma once

#include "core/game_state.h"
#include "core/net/net_message_processor.h"

namespace Client {

class BattleGetReplayMessage final : public NetMessageProcessor {
public:
    BattleGetReplayMessage();
    void Send(int64_t replayid);

private:
    void OnReceive(const Protocol& protocol) override;  // enters BattleLoadingState
    void OnError(const Protocol& protocol) override;    // returns to the world map
};

// Builds a battle from the report in NetDataManager, and waits until its scene, units and cutscenes are loaded.
class BattleLoadingState final : public GameState {
public:
    BattleLoadingState() : GameState("BattleLoadingState") {}

    void NativeOnEnter() override;
    void NativeOnTick() override;
    void NativeOnLeave() override;

private:
    void Load();
    bool inited_ = false;
};

class BattleState final : public GameState {
public:
    BattleState() : GameState("BattleState") {}

    void NativeOnEnter() override;
    void NativeOnUpdate() override;
    void NativeOnLeave() override;
};

}  // namespace Client
