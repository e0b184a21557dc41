#include "app/startup/start_states.h"

#include "app/game.h"
#include "app/startup/services.h"
#include "base/describe.h"
#include "core/net_data_manager.h"
#include "net/registries.h"
#include "resources/resource_manager.h"

namespace Client {

using Framework::ResourceManager;

void InitializationState::NativeOnEnter() {
    DescribeDevice(NetDataManager::Instance().NetMessageData);
    UseInstalledData();
}

void InitializationState::NativeOnUpdate() {
    GameStateManager::Instance().Change(std::make_shared<LoadGameState>());
}

void LoadGameState::NativeOnEnter() {
    Game::Instance().Init();
}

void LoadGameState::NativeOnUpdate() {
    if (!Game::Instance().IsInited()) return;
    auto& environment = NetDataManager::Instance().RuntimeEnvironmentData;
    if (environment.OfflineMode) {
        Vortel::DataList::RegisterDatas();
        Vortel::ProtocolList::RegisterProtocols();
    }
    GameStateManager::Instance().Change(environment.OfflineMode   ? "OfflineState"
                                        : environment.IsSDKMode() ? "LoginSDKState"
                                                                  : "LoginAccountState");
}

void LoadGameState::NativeOnLeave() {
    ResourceManager::Instance().Clean(ResourceManager::All);
}

void ResetState::NativeOnTick() {
    Game::Instance().Fini();
    ResourceManager::Instance().Clean(ResourceManager::All);
    GameStateManager::Instance().Change(std::make_shared<InitializationState>());
}

DESCRIBE(ResetState, "Client.ResetState") {
    type.base<GameState>().constructor<>();
}

}  // namespace Client
