#include "config/versioned_data.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "config/config_data_manager.h"
#include "config/localization.h"
#include "engine/assets/text_asset.h"

using namespace base;
using namespace Framework;

void ConfigDataAgent::Init() {
    ConfigDataManager::Instance().Init();
}
bool ConfigDataAgent::IsInited() {
    return ConfigDataManager::Instance().IsValid();
}
void ConfigDataAgent::Release() {
    ConfigDataManager::Instance().Release();
}

void LocalizationAgent::Init() {
    Release();
    Load(LocalizationManager::Instance().GetResourcePath());
}
void LocalizationAgent::Load(const std::string& path) {
    resource_ = ResourceManager::Instance().LoadAsync(path, {this, &LocalizationAgent::OnLoaded});
}
// A language without texts of its own gets the default ones; without those, players see the texts' keys.
void LocalizationAgent::OnLoaded(ResourceRef resource) {
    LocalizationManager& texts = LocalizationManager::Instance();
    auto* file = dynamic_cast<engine::TextAsset*>(resource->Asset());
    const std::string path = resource->Path();
    if (file) texts.Parse(file->Text());
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
    if (file) return;
    log::Error(Format("Failed to Find Resource: {0}.txt", path));
    path == texts.GetDefaultPath() ? texts.Parse("") : Load(texts.GetDefaultPath());
}
bool LocalizationAgent::IsInited() {
    return LocalizationManager::Instance().IsInited();
}
void LocalizationAgent::Release() {
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
    LocalizationManager::Instance().UnLoad();
}

VersionedDataModule::VersionedDataModule() {
    SetAgent(Tables, std::make_unique<ConfigDataAgent>());
    SetAgent(Texts, std::make_unique<LocalizationAgent>());
}

void VersionedDataModule::Init() {
    agents_[Texts]->Init();
}

void VersionedDataModule::LoadVersionedData(int versionId) {
    if (versionId == version_) return;
    Fini();
    version_ = versionId;
    if (version_ == NONE) Init();
}

bool VersionedDataModule::IsInited() {
    if (version_ == NONE) return agents_[Texts]->IsInited();
    if (loading_ != KINDS) LoadProcess();
    return loading_ == KINDS;
}

// Starts the next agent once the current one has finished.
void VersionedDataModule::LoadProcess() {
    if (loading_ != NONE && agents_[loading_] && !agents_[loading_]->IsInited()) return;
    ++loading_;
    if (loading_ != KINDS && agents_[loading_]) agents_[loading_]->Init();
}

float VersionedDataModule::GetProgress() const {
    return std::min(1.0f, float(loading_ + 1) / float(KINDS));
}

std::string VersionedDataModule::VersionedDataResourcePath() const {
    return Format("{0}/{1}", VersionedDataResourcePathRoot, CurrnetVersion());
}

void VersionedDataModule::Fini() {
    version_ = NONE;
    loading_ = NONE;
    for (auto& agent : agents_)
        if (agent) LogErrors([&] { agent->Release(); });
}

DESCRIBE(LocalizationAgent, "LocalizationAgent") {
    PROPERTIES(Instance);
}

DESCRIBE(VersionedDataModule, "VersionedDataModule") {
    using Module = VersionedDataModule;
    PROPERTIES(Instance);
    type.constant("DEFAULT_VERSION", Module::DEFAULT_VERSION);
    type.constant("VersionedDataResourcePathRoot", Module::VersionedDataResourcePathRoot);
    MEMBERS(Init, IsInited, Fini, Tick, Update, LateUpdate, LoadVersionedData, GetProgress);
    PROPERTIES(CurrnetVersion, VersionedDataResourcePath);
}
