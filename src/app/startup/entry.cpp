/*
 * Starts the client from a scene component: connects the callbacks, waits for the quality check
 * and enters InitializationState. Until Begin has finished, the frame callbacks leave the game
 * alone, because `inited_` is still false.
 */
#include "app/startup/entry.h"

#include "app/game.h"
#include "app/startup/services.h"
#include "app/startup/start_states.h"
#include "base/describe.h"
#include "core/quality_manager.h"

namespace Client {

DESCRIBE(Main, "Client.Main") {
    type.base<engine::Component>();
}

void Main::OnStart() {
    StartRoutine(Begin());
}

engine::Routine Main::Begin() {
    ConnectRooms();
    co_await QualityManager::Instance().Init();
    GameStateManager::Instance().Change(std::make_shared<InitializationState>());
    inited_ = true;
}

void Main::OnUpdate() {
    if (inited_) Game::Instance().Update();
}

void Main::OnLateUpdate() {
    if (inited_) Game::Instance().LateUpdate();
}

}  // namespace Client
