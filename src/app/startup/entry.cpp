#include "app/startup/entry.h"

#include "app/game.h"
#include "app/startup/start_states.h"
#include "base/describe.h"

namespace Client {

DESCRIBE(Main, "Client.Main") {
    type.base<engine::Component>();
}

void Main::OnStart() {
    GameStateManager::Instance().Change(std::make_shared<InitializationState>());
}

void Main::OnUpdate() {
    if (inited_) Game::Instance().Update();
}

void Main::OnLateUpdate() {
    if (inited_) Game::Instance().LateUpdate();
    inited_ = true;
}

}  // namespace Client
