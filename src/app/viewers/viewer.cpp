/*
 * Brings up a private Game unless the running one already has inited modules, then polls it in
 * each frame until modules and tables are there; the frame that finds them ready calls Begin and,
 * right after it, Run.
 */
#include "app/viewers/viewer.h"

#include "app/startup/services.h"
#include "config/versioned_data.h"
#include "resources/back_ends.h"

namespace Client {

void Viewer::OnStart() {
    if (Game::Instance().GetInitedModuleCount() > 0) return;
    UseInstalledData();
    Framework::ResourceManager::Make<Framework::BuildInResourceManager>();
    own_.emplace(Modules()).Init();
}

bool Viewer::IsThere() {
    if (!own_) return true;
    if (!own_->IsInited()) return false;
    auto& data = VersionedDataModule::Instance();
    // The exchange lets this request go out once, although the function is polled.
    if (!std::exchange(hasTables_, true)) data.LoadVersionedData(VersionedDataModule::DEFAULT_VERSION);
    return data.IsInited();
}

void Viewer::OnUpdate() {
    if (own_) own_->Update();
    if (!isRunning_ && (isRunning_ = IsThere())) Begin();
    if (isRunning_) Run();
}

void Viewer::OnLateUpdate() {
    if (own_) own_->LateUpdate();
}

void Viewer::OnDestroy() {
    if (own_) own_->Fini();
}

}  // namespace Client
