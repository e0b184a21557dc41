// The two states of the game in which a battle is shown, and the request for its report.
#pragma once

#include "core/game_state.h"
#include "core/net/net_message_processor.h"

namespace Client {

class BattleGetReplayMessage final : public NetMessageProcessor {
public:
    BattleGetReplayMessage();
    void Send(int64_t replayid);

private:
    void OnReceive(const Protocol& protocol) override;  // goes on to the battle
    void OnError(const Protocol& protocol) override;    // goes back to the world
};

// Turns the report that is held into a battle, and waits until all it needs is there.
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
