#include "app/startup/start_states.h"

#include "app/game.h"
#include "app/startup/distribution.h"
#include "app/startup/services.h"
#include "base/describe.h"
#include "base/format.h"
#include "base/json.h"
#include "base/log.h"
#include "config/game_language.h"
#include "core/net_data_manager.h"
#include "core/quality_manager.h"
#include "core/start_files.h"
#include "engine/assets/bundle_cache.h"
#include "engine/assets/text_asset.h"
#include "net/registries.h"
#include "resources/back_ends.h"
#include "resources/optional_resources.h"

namespace Client {

using namespace base;
using engine::BundleCache, engine::BundleRequest;
using Framework::AssetBundleManager, Framework::AssetBundleManifest, Framework::ResourceManager;

namespace {

template <class State>
void GoTo() {
    GameStateManager::Instance().Change(std::make_shared<State>());
}

NetDataManager& Data() {
    return NetDataManager::Instance();
}

bool HasResourceServer() {
    return !Data().RuntimeEnvironmentData.ResourceServerURL.empty();
}

AssetData ReadCheckSum(const std::string& content) {
    AssetData checkSum = AssetData::Read(content, AssetBundleConst::CheckSumFileName);
    if (checkSum.Hash.IsEmpty()) throw std::runtime_error("the checksum names no hash");
    return checkSum;
}

// Without its folder, as the cache knows it.
std::string CachedName(const AssetData& bundle) {
    return bundle.File.substr(bundle.File.rfind('/') + 1);
}

}  // namespace

// The update screen's texts

std::string InitializationState::Url() const {
    return ShippedFileUrl(AssetBundleConst::LocalizationFilePath);
}

void InitializationState::NativeOnEnter() {
    ConnectRooms();
    UpdateScreen().Open();
    LoadingState::NativeOnEnter();
    UpdateScreen().SetText("");
}

void InitializationState::TakeIn(const std::string& content) {
    Json texts = ParseJson(content, AssetBundleConst::LocalizationFilePath);
    if (!texts.is_object()) throw std::runtime_error("the texts are no JSON object");
    Data().RuntimeEnvironmentData.UpdateUILocalizationRawData = std::move(texts);
    FillUpdateTexts(ToText(GameLanguageAgent::GetGameLanguageId()));
    GoTo<StartUpCacheReadyState>();
}

// There are no texts to say it with.
void InitializationState::ShowFailure() {
    UpdateScreen().OpenMessageBox("Failed to Load Localization File", "Click the OK button to try again.", "OK",
                                  &StartAgain);
}

// The cache of bundles

void StartUpCacheReadyState::NativeOnEnter() {
    constexpr int EXPIRATION_DELAY = 150 * 24 * 3600;
    BundleCache::Get().compresses = false;
    BundleCache::Get().SetExpirationDelay(EXPIRATION_DELAY);
    UpdateScreen().SetText(UpdateText("Loading"));
}

void StartUpCacheReadyState::NativeOnUpdate() {
    if (BundleCache::Get().IsReady()) GoTo<LoadAppDataState>();
}

// What the app says about itself

std::string LoadAppDataState::Url() const {
    return ShippedFileUrl(AssetBundleConst::AppInfoFilePath);
}

void LoadAppDataState::TakeIn(const std::string& content) {
    AppData app;
    FromJson(ParseJson(content, AssetBundleConst::AppInfoFilePath), app);
    Data().appData = app;
    Data().RuntimeEnvironmentData.AppVersion = app.appVersion;
    GoTo<DownLoadDistributionState>();
}

void DispatchState::NativeOnEnter() {
    UpdateScreen().SetText(UpdateScreen().Text() + ".");
    UseInstalledData();
    if (Data().appData.buildResource) {
        ResourceManager::Make<Framework::BuildInResourceManager>();
        GoTo<LoadGameState>();
    } else {
        ResourceManager::Make<Framework::AssetBundleResourceManager>();
        GoTo<LoadInnerAssetListState>();
    }
}

// The lists of bundles

std::string LoadInnerAssetListState::Url() const {
    return ShippedFileUrl(AssetBundleConst::InnerFilesPath);
}

void LoadInnerAssetListState::TakeIn(const std::string& content) {
    auto inner = std::make_shared<InnerFilesData>(InnerFilesData::Read(content, AssetBundleConst::InnerFilesPath));
    Data().InnerAssetsData = inner;
    if (inner->AssetMap.contains(AssetBundleConst::AssetRecordFileName)) return GoTo<LoadLocalCheckSumState>();
    if (!HasResourceServer()) throw std::runtime_error("app没有存储资源，也没有配置资源服务器");
    GoTo<DownLoadRemoteCheckSumState>();
}

std::string LoadLocalCheckSumState::Url() const {
    return ShippedBundlesUrl() + AssetBundleConst::CheckSumFileName;
}

void LoadLocalCheckSumState::TakeIn(const std::string& content) {
    Data().LocalCheckSumData = ReadCheckSum(content);
    GoTo<LoadLocalAssetListState>();
}

void AssetListState::Request(const std::string& url) {
    request_ = BundleRequest::Start(url, CheckSum()->Hash, CheckSum()->Crc);
}

std::string AssetListState::Content() {
    engine::AssetBundle* bundle = request_->Bundle();
    if (!bundle) throw std::runtime_error(request_->Error());
    auto* list = dynamic_cast<engine::TextAsset*>(bundle->Load(AssetBundleConst::AssetJsonFileName));
    const std::optional<std::string> content = list ? std::optional(std::string(list->Text())) : std::nullopt;
    bundle->Unload(true);
    if (!content) throw std::runtime_error(std::string("there is no ") + AssetBundleConst::AssetJsonFileName);
    return *content;
}

static std::shared_ptr<AssetsData> ReadAssetList(const std::string& content) {
    return std::make_shared<AssetsData>(AssetsData::Read(content, AssetBundleConst::AssetJsonFileName));
}

std::string LoadLocalAssetListState::Url() const {
    return ShippedBundlesUrl() + AssetBundleConst::AssetRecordFileName;
}

const std::optional<AssetData>& LoadLocalAssetListState::CheckSum() const {
    return Data().LocalCheckSumData;
}

void LoadLocalAssetListState::TakeIn(const std::string& content) {
    Data().LocalAssetData = ReadAssetList(content);
    if (HasResourceServer()) return GoTo<DownLoadRemoteCheckSumState>();
    Data().RemoteAssetData = Data().LocalAssetData;
    GoTo<DecompressAssetsState>();
}

std::string DownLoadRemoteCheckSumState::Url() const {
    return RemoteBundlesUrl() + AssetBundleConst::CheckSumFileName;
}

void DownLoadRemoteCheckSumState::TakeIn(const std::string& content) {
    Data().RemoteCheckSumData = ReadCheckSum(content);
    GoTo<DownLoadRemoteAssetListState>();
}

std::string DownLoadRemoteAssetListState::Url() const {
    return RemoteBundlesUrl() + AssetBundleConst::AssetRecordFileName;
}

const std::optional<AssetData>& DownLoadRemoteAssetListState::CheckSum() const {
    return Data().RemoteCheckSumData;
}

void DownLoadRemoteAssetListState::TakeIn(const std::string& content) {
    Data().RemoteAssetData = ReadAssetList(content);
    GoTo<DecompressAssetsState>();
}

// The bundles

void DecompressAssetsState::NativeOnEnter() {
    UpdateScreen().SetText(UpdateText("Decompressing"));
    UpdateScreen().ShowProgress();
    AssetsData& remote = *Data().RemoteAssetData;
    const AssetsData& local = *Data().LocalAssetData;
    AssetBundleManager::Make(ShippedBundlesUrl());
    AssetBundleManifest::Make(remote);
    Data().RuntimeEnvironmentData.ResVersion = remote.Version;

    for (const std::string& name : Data().InnerAssetsData->Assets) {
        auto* shipped = local.AssetMap.Find(name);
        auto* latest = remote.AssetMap.Find(name);
        if (shipped && latest && (*shipped)->HashString == (*latest)->HashString) remote.AssetMap.Remove(name);
    }
    Data().InnerAssetsData->Clear();
    GoTo<DownloadAssetsState>();
}

void DecompressAssetsState::NativeOnLeave() {
    UpdateScreen().SetProgressValue(0);
    UpdateScreen().HideProgress();
}

void DownloadAssetsState::NativeOnEnter() {
    UpdateScreen().SetText(UpdateText("Downloading"));
    UpdateScreen().ShowProgress();
    Choose();
    if (assets_.empty()) return GoTo<LoadGameState>();
    next_ = 0;
}

// An optional bundle comes while the game runs, unless the player has it already: then it is kept up to date.
bool DownloadAssetsState::IsWanted(AssetData& bundle) {
    const BundleCache& cache = BundleCache::Get();
    const bool isUpToDate = cache.Has(CachedName(bundle), bundle.Hash);
    if (!isUpToDate && bundle.optional && !cache.HasAnyVersion(CachedName(bundle))) return false;
    bundle.optional = false;
    return !isUpToDate;
}

void DownloadAssetsState::Choose() {
    AssetsData& remote = *Data().RemoteAssetData;
    for (auto& [file, bundle] : remote.AssetMap) {
        if (!IsWanted(*bundle)) continue;
        assets_.push_back(bundle);
        totalSize_ += uint64_t(std::max(bundle->Size, 0));
    }
    rootPath_ = HasResourceServer() ? RemoteBundlesUrl() : ShippedBundlesUrl();
    std::vector<std::shared_ptr<AssetData>> later;
    std::copy_if(remote.Assets.begin(), remote.Assets.end(), std::back_inserter(later),
                 [](auto& bundle) { return bundle->optional; });
    OptionalResourceManager::Make<AssetBundleOptionalResourceManager>(rootPath_, later);
    Data().LocalAssetData->Clear();
    remote.Clear();
}

void DownloadAssetsState::NativeOnUpdate() {
    if (!next_) return;
    uint64_t received = 0;
    for (auto& request : requests_) {
        if (!request) {
            if (*next_ == assets_.size()) continue;
            const AssetData& bundle = *assets_[(*next_)++];
            path_ = rootPath_ + bundle.File;
            if (bundle.Hash.IsEmpty()) return Fail(bundle.File + " has no hash in the list");
            request = BundleRequest::Start(path_, bundle.Hash, bundle.Crc);
        } else if (!request->IsDone()) {
            received += request->DownloadedBytes();
        } else if (!request->Error().empty()) {
            return Fail(request->Error());
        } else {
            baseSize_ += request->DownloadedBytes();
            request = nullptr;
        }
    }

    received += baseSize_;
    constexpr double MEGABYTE = 1024 * 1024;
    UpdateScreen().SetText(Format("{0:F3}M / {1:F3}M", double(received) / MEGABYTE, double(totalSize_) / MEGABYTE));
    if (totalSize_ > 0) UpdateScreen().SetProgressValue(float(double(received) / double(totalSize_)));

    const bool isIdle = std::none_of(requests_.begin(), requests_.end(), [](auto& request) { return bool(request); });
    if (isIdle && *next_ == assets_.size()) GoTo<LoadGameState>();
}

void DownloadAssetsState::Fail(const std::string& error) {
    next_ = std::nullopt;
    log::Error(Format("下载资源文件失败: {0}, {1}", path_, error));
    OpenFailureBox("DownloadFailed");
}

void DownloadAssetsState::NativeOnLeave() {
    UpdateScreen().SetProgressValue(0);
    UpdateScreen().HideProgress();
    requests_ = {};
    assets_.clear();
    next_ = std::nullopt;
    path_.clear();
    baseSize_ = totalSize_ = 0;
}

// The game

void LoadGameState::NativeOnEnter() {
    UpdateScreen().SetText(UpdateText("Entering"));
    UpdateScreen().ShowProgress();
    Game::Instance().Init();
}

void LoadGameState::NativeOnUpdate() {
    Game& game = Game::Instance();
    if (!game.IsInited()) {
        const float coming = float(game.GetInitedModuleCount() + 1) / float(game.GetModuleCount());
        return UpdateScreen().SetProgressValue(std::min(coming, 1.0f));
    }
    QualityManager::Instance().RestoreLatestConfig();
    if (Data().RuntimeEnvironmentData.OfflineMode) {
        Vortel::DataList::RegisterDatas();
        Vortel::ProtocolList::RegisterProtocols();
        GoTo<OfflineState>();
    } else if (RuntimeEnvironmentData::IsSDKMode()) {
        GoTo<LoginSDKState>();
    } else {
        GoTo<LoginAccountState>();
    }
}

void LoadGameState::NativeOnLeave() {
    UpdateScreen().SetProgressValue(0);
    UpdateScreen().HideProgress();
    ResourceManager::Instance().Clean(ResourceManager::All);
}

void ResetState::NativeOnEnter() {
    UpdateScreen().Open();
    UpdateScreen().SetText(UpdateText("Restarting"));
}

void ResetState::NativeOnTick() {
    Game::Instance().Fini();
    ResourceManager::Instance().Clean(ResourceManager::All);
    GoTo<InitializationState>();
}

// Scripts may create every state.
#define DESCRIBE_STATE(State)                 \
    DESCRIBE(State, "Client." #State) {       \
        type.base<GameState>().constructor(); \
    }
DESCRIBE_STATE(StartUpCacheReadyState)
DESCRIBE_STATE(LoadAppDataState)
DESCRIBE_STATE(DispatchState)
DESCRIBE_STATE(LoadInnerAssetListState)
DESCRIBE_STATE(LoadLocalCheckSumState)
DESCRIBE_STATE(LoadLocalAssetListState)
DESCRIBE_STATE(DownLoadRemoteCheckSumState)
DESCRIBE_STATE(DownLoadRemoteAssetListState)
DESCRIBE_STATE(DecompressAssetsState)
DESCRIBE_STATE(DownloadAssetsState)
DESCRIBE_STATE(LoadGameState)
DESCRIBE_STATE(ResetState)
DESCRIBE_STATE(OfflineState)
DESCRIBE_STATE(LoginSDKState)
DESCRIBE_STATE(LoginAccountState)
DESCRIBE_STATE(LoginRoleState)
DESCRIBE_STATE(NewUserAnimState)
DESCRIBE_STATE(RoleBornAnimState)
DESCRIBE_STATE(DistributionLoggingState)

DESCRIBE(InitializationState, "Client.InitializationState") {
    type.base<GameState>().constructor<>();
    type.function("FillUpdateUILocalizationData", &FillUpdateTexts);
}

}  // namespace Client
