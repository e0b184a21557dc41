/*
 * Holds a private Game only if no module of the running one is inited at construction; its owner
 * calls Update and polls IsInited, which asks for the tables once the modules are up.
 */
#include "app/viewers/viewer_game.h"

#include "app/startup/services.h"
#include "config/versioned_data.h"
#include "resources/back_ends.h"

namespace Client {

ViewerGame::ViewerGame(std::vector<Framework::IModule*> modules) {
    if (Game::Instance().GetInitedModuleCount() > 0) return;
    UseInstalledData();
    Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
    own_.emplace(std::move(modules)).Init();
}

ViewerGame::~ViewerGame() {
    if (own_) own_->Fini();
}

bool ViewerGame::IsInited() {
    // Without a Game of its own it reports ready at once, and the updates do nothing.
    if (!own_) return true;
    if (!own_->IsInited()) return false;
    auto& data = VersionedDataModule::Instance();
    if (!std::exchange(hasTables_, true)) data.LoadVersionedData(VersionedDataModule::DEFAULT_VERSION);
    return data.IsInited();
}

void ViewerGame::Update() {
    if (own_) own_->Update();
}

void ViewerGame::LateUpdate() {
    if (own_) own_->LateUpdate();
}

}  // namespace Client
