/*
 * Takes the client from the update screen's texts to the login, one game state at a time. Each
 * state stores its result in NetDataManager and changes to the next: texts, bundle cache, app
 * data, distribution, dispatch, then the lists of bundles and the bundles themselves, and finally
 * the game's modules. DispatchState skips the bundles if the resources are built in. The lists are
 * compared in DecompressAssetsState and used up in DownloadAssetsState, so these two depend on
 * their order. ResetState shuts the modules down and leads back to the first state.
 */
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

// Decides whether remote lists are fetched at all. The address comes from the distribution's
// configuration, so the answer is valid from DispatchState on.
bool HasResourceServer() {
    return !Data().RuntimeEnvironmentData.ResourceServerURL.empty();
}

AssetData ReadCheckSum(const std::string& content) {
    AssetData checkSum = AssetData::Read(content, AssetBundleConst::CheckSumFileName);
    // The hash is needed to request the list of bundles, so a checksum without one fails here,
    // where the message can say why.
    if (checkSum.Hash.IsEmpty()) throw std::runtime_error("the checksum names no hash");
    return checkSum;
}

}  // namespace

// The update screen's texts

std::string InitializationState::Url() const {
    return ShippedFileUrl(AssetBundleConst::LocalizationFilePath);
}

void InitializationState::Begin() {
    UpdateScreen().Open();
    LoadingState::Begin();
    // Clears the dot that LoadingState::Begin has just appended, along with any text left from an
    // earlier start.
    UpdateScreen().SetText("");
}

void InitializationState::TakeIn(const std::string& content) {
    Json texts = ParseJson(content, AssetBundleConst::LocalizationFilePath);
    // Checked before storing, because FillUpdateTexts looks languages up as members of this
    // object.
    if (!texts.is_object()) throw std::runtime_error("the texts are no JSON object");
    Data().RuntimeEnvironmentData.UpdateUILocalizationRawData = std::move(texts);
    FillUpdateTexts(ToText(GameLanguageAgent::GetGameLanguageId()));
    GoTo<StartUpCacheReadyState>();
}

// The message is fixed, because there are no localized texts yet.
void InitializationState::ShowFailure() {
    UpdateScreen().OpenMessageBox("Failed to Load Localization File", "Click the OK button to try again.", "OK",
                                  &StartAgain);
}

// The cache of bundles

void StartUpCacheReadyState::Begin() {
    // This is 150 days in seconds: 150 * 24 * 3600 = 12,960,000, which fits an int.
    constexpr int EXPIRATION_DELAY = 150 * 24 * 3600;
    BundleCache::Get().compresses = false;
    BundleCache::Get().SetExpirationDelay(EXPIRATION_DELAY);
    UpdateScreen().SetText(UpdateText("Loading"));
}

void StartUpCacheReadyState::NativeOnUpdate() {
    // The cache is polled without a time limit; the state simply stays until the cache is ready.
    if (BundleCache::Get().IsReady()) GoTo<LoadAppDataState>();
}

// The app's version and settings

std::string LoadAppDataState::Url() const {
    return ShippedFileUrl(AssetBundleConst::AppInfoFilePath);
}

void LoadAppDataState::TakeIn(const std::string& content) {
    // Filled as a local value, so that a parse error leaves the stored app data unchanged.
    AppData app;
    FromJson(ParseJson(content, AssetBundleConst::AppInfoFilePath), app);
    Data().appData = app;
    Data().RuntimeEnvironmentData.AppVersion = app.appVersion;
    GoTo<DownLoadDistributionState>();
}

void DispatchState::Begin() {
    // Each loading step adds a dot to the text set by StartUpCacheReadyState: "Loading" has become
    // "Loading.." after the app data and the distribution, and becomes "Loading..." here.
    UpdateScreen().SetText(UpdateScreen().Text() + ".");
    UseInstalledData();
    if (Data().appData.buildResource) {
        // The resource manager has to exist before the next state, since LoadGameState initialises
        // the modules and cleans the manager when it is left.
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
    // The app ships its own list of bundles if the record file is among the shipped files. Its
    // checksum must be loaded before the list, which is requested with it.
    if (inner->AssetMap.contains(AssetBundleConst::AssetRecordFileName)) return GoTo<LoadLocalCheckSumState>();
    if (!HasResourceServer()) throw std::runtime_error("app没有存储资源，也没有配置资源服务器");
    // An empty list stands for "nothing shipped". DecompressAssetsState then finds no match and
    // leaves all bundles to the download, but its check for both lists still passes.
    Data().LocalAssetData = std::make_shared<AssetsData>();
    GoTo<DownLoadRemoteCheckSumState>();
}

std::string LoadLocalCheckSumState::Url() const {
    return ShippedFileUrl(AssetBundleConst::CheckSumFilePath);
}

void LoadLocalCheckSumState::TakeIn(const std::string& content) {
    Data().LocalCheckSumData = ReadCheckSum(content);
    GoTo<LoadLocalAssetListState>();
}

void AssetListState::Request(const std::string& url) {
    // Guards against a script that enters this state without the checksum state before it.
    if (!CheckSum()) throw std::logic_error("The checksum of the list of bundles hasn't been loaded");
    // The list is itself packed in a bundle, so it is requested with the hash, CRC and size that
    // the checksum file names for it.
    request_ = BundleRequest::Start(url, CheckSum()->Hash, CheckSum()->Crc, 0, CheckSum()->Size);
}

std::string AssetListState::Content() {
    engine::AssetBundle* bundle = request_->Bundle();
    if (!bundle) throw std::runtime_error(request_->Error());
    auto* list = dynamic_cast<engine::TextAsset*>(bundle->Load(AssetBundleConst::AssetJsonFileName));
    // The text is copied before the bundle is unloaded. A missing asset is reported only after
    // that, so the bundle is unloaded in both cases.
    const std::optional<std::string> content = list ? std::optional(std::string(list->Text())) : std::nullopt;
    bundle->Unload(true);
    if (!content) throw std::runtime_error(std::string("there is no ") + AssetBundleConst::AssetJsonFileName);
    return *content;
}

static std::shared_ptr<AssetsData> ReadAssetList(const std::string& content) {
    return std::make_shared<AssetsData>(AssetsData::Read(content, AssetBundleConst::AssetJsonFileName));
}

std::string LoadLocalAssetListState::Url() const {
    return ShippedFileUrl(AssetBundleConst::AssetRecordFilePath);
}

const std::optional<AssetData>& LoadLocalAssetListState::CheckSum() const {
    return Data().LocalCheckSumData;
}

void LoadLocalAssetListState::TakeIn(const std::string& content) {
    Data().LocalAssetData = ReadAssetList(content);
    if (HasResourceServer()) return GoTo<DownLoadRemoteCheckSumState>();
    // Without a server the shipped list also serves as the latest one. Both pointers then share
    // one object, so a change to either list shows in the other.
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

void BundlesState::Begin() {
    UpdateScreen().SetText(UpdateText(text_));
    UpdateScreen().ShowProgress();
    // Choose also prepares the managers that the following states need, so it has to run even if
    // it returns no bundle.
    assets_ = Choose();
    // Negative sizes count as 0; a plain cast to uint64_t would turn -1 into a huge total. The
    // 64-bit sum has room for more than 4 GB.
    for (auto& bundle : assets_) totalSize_ += uint64_t(std::max(bundle->Size, 0));
    // `next_` stays empty here, so NativeOnUpdate does nothing if it is called before the state is
    // left.
    if (assets_.empty()) return GoOn();
    next_ = 0;
}

// Starts many more requests than downloads may run at a time, so that downloads go on while other bundles are looked up
// or stored in the cache.
void BundlesState::NativeOnUpdate() {
    // `next_` is the index of the next bundle to request. It is empty before the start, after a
    // failure and after leaving.
    if (!next_) return;
    constexpr size_t UNDER_WAY = 1000;
    // Tops the requests up to the limit. Of 2500 bundles, the first update starts 1000; if 30 of
    // them finish, the next update starts 30 more.
    while (requests_.size() < UNDER_WAY && *next_ < assets_.size()) {
        const AssetData& bundle = *assets_[(*next_)++];
        const std::string path = AssetBundleManager::Find()->Addresses().Of(bundle.File);
        // The hash identifies the version to fetch, so a bundle without one stops the state
        // instead of being requested.
        if (bundle.Hash.IsEmpty()) return Fail(path, "it has no hash in the list");
        requests_.push_back(BundleRequest::Start(path, bundle.Hash, bundle.Crc, links_, bundle.Size));
    }
    uint64_t received = 0;
    // A finished request adds its bytes to `baseSize_` once and is dropped, while running ones are
    // counted anew in each update. With 10 MB finished and 3 MB of another bundle received,
    // `baseSize_` is 10 MB and the sum below is 13 MB.
    for (auto& request : requests_) {
        (request->IsDone() ? baseSize_ : received) += request->DownloadedBytes();
        if (!request->IsDone()) continue;
        if (!request->Error().empty()) return Fail(request->Url(), request->Error());
        // Set to null rather than erased, because erasing here would invalidate the loop's
        // iterators.
        request = nullptr;
    }
    std::erase(requests_, nullptr);

    received += baseSize_;
    ShowSizes(received, totalSize_);
    // The total is 0 if the list gives no sizes; the bar then stays where it is and nothing is
    // divided by zero.
    if (totalSize_ > 0) UpdateScreen().SetProgressValue(float(double(received) / double(totalSize_)));
    // Both conditions are needed: the requests can run out in one update while later bundles
    // haven't been requested yet.
    if (requests_.empty() && *next_ == assets_.size()) GoOn();
}

void BundlesState::Fail(const std::string& path, const std::string& error) {
    // Stops further updates, so that a single box opens. The client waits in this state until the
    // box's button starts it again.
    next_ = std::nullopt;
    log::Error(Format(failure_, path, error));
    OpenFailureBox(box_);
}

void BundlesState::NativeOnLeave() {
    UpdateScreen().SetProgressValue(0);
    UpdateScreen().HideProgress();
    requests_.clear();
    assets_.clear();
    next_ = std::nullopt;
    // The sizes are sums, so they must return to 0 in case the same state object is entered again.
    baseSize_ = totalSize_ = 0;
}

// Scripts may have let go of the lists.
static bool HasLists() {
    return Data().LocalAssetData && Data().RemoteAssetData;
}

// Sorts the shipped bundles: those whose hash equals the latest one are used from the app, and the
// others are left in the remote map for DownloadAssetsState. If A has the same hash in both lists
// and B has a new one, A is registered as shipped and returned unless it is cached, while B is
// left to be downloaded.
std::vector<std::shared_ptr<AssetData>> DecompressAssetsState::Choose() {
    if (!Data().InnerAssetsData || !HasLists()) throw std::logic_error("The lists of bundles haven't been loaded");
    AssetsData& remote = *Data().RemoteAssetData;
    const AssetsData& local = *Data().LocalAssetData;
    Data().RuntimeEnvironmentData.ResVersion = remote.Version;
    AssetBundleManifest::Make(remote);
    // This has to see the complete map, so it comes before the loop that removes the shipped
    // bundles.
    for (auto& [file, bundle] : remote.AssetMap) BundleCache::Get().Keep(file, bundle->Hash);

    // An empty remote address tells that there is no server; RemoteBundlesUrl() isn't asked for in
    // that case.
    Framework::BundleAddresses addresses(ShippedBundlesUrl(), HasResourceServer() ? RemoteBundlesUrl() : "");
    std::vector<std::shared_ptr<AssetData>> packed;
    for (const std::string& name : Data().InnerAssetsData->Assets) {
        auto* shipped = local.AssetMap.Find(name);
        auto* latest = remote.AssetMap.Find(name);
        // A name missing from either list is skipped as well. For a match, the optional flag is
        // cleared below, because DownloadAssetsState picks the bundles for later by that flag from
        // `Assets`, which still holds this one.
        if (!shipped || !latest || (*shipped)->HashString != (*latest)->HashString) continue;
        (*latest)->optional = false;
        addresses.AddShipped(name);
        if (!BundleCache::Get().Has(name, (*latest)->Hash)) packed.push_back(*latest);
        // Removal comes last, because `latest` points into this map, and so does `shipped` when
        // both lists are the same object.
        remote.AssetMap.Remove(name);
    }
    // The addresses must be complete before they are moved into the manager, where
    // BundlesState::NativeOnUpdate looks up each path.
    AssetBundleManager::Make(std::move(addresses));
    Data().InnerAssetsData->Clear();
    return packed;
}

void DecompressAssetsState::GoOn() {
    GoTo<DownloadAssetsState>();
}

// Optional bundles are downloaded while the game runs. Those that the player already has are updated at the start.
static bool IsWanted(AssetData& bundle) {
    const BundleCache& cache = BundleCache::Get();
    const bool isUpToDate = cache.Has(bundle.File, bundle.Hash);
    if (!isUpToDate && bundle.optional && !cache.HasAnyVersion(bundle.File)) return false;
    bundle.optional = false;
    return !isUpToDate;
}

std::vector<std::shared_ptr<AssetData>> DownloadAssetsState::Choose() {
    if (!AssetBundleManager::Find() || !HasLists())
        throw std::logic_error("The lists of bundles haven't been compared");
    AssetsData& remote = *Data().RemoteAssetData;
    std::vector<std::shared_ptr<AssetData>> now, later;
    for (auto& [file, bundle] : remote.AssetMap)
        if (IsWanted(*bundle)) now.push_back(bundle);
    // Runs after the loop above, because IsWanted clears the flags of bundles that are current or
    // about to be updated. What is still optional here goes to the optional resource manager.
    std::copy_if(remote.Assets.begin(), remote.Assets.end(), std::back_inserter(later),
                 [](auto& bundle) { return bundle->optional; });
    OptionalResourceManager::Make<AssetBundleOptionalResourceManager>(AssetBundleManager::Find()->Addresses(), later);
    // The lists are emptied once both selections are made. The bundles in `now` survive, since the
    // vector shares their ownership.
    Data().LocalAssetData->Clear();
    remote.Clear();
    return now;
}

void DownloadAssetsState::ShowSizes(uint64_t received, uint64_t total) const {
    constexpr double MEGABYTE = 1024 * 1024;
    // Shows three decimals: 1,572,864 of 3,145,728 bytes gives "1.500M / 3.000M".
    UpdateScreen().SetText(Format("{0:F3}M / {1:F3}M", double(received) / MEGABYTE, double(total) / MEGABYTE));
}

void DownloadAssetsState::GoOn() {
    GoTo<LoadGameState>();
}

// The game

void LoadGameState::Begin() {
    UpdateScreen().SetText(UpdateText("Entering"));
    UpdateScreen().ShowProgress();
    // Only begins the initialisation; NativeOnUpdate waits for IsInited() and shows how far it is.
    Game::Instance().Init();
}

void LoadGameState::NativeOnUpdate() {
    Game& game = Game::Instance();
    if (!game.IsInited()) {
        // Counts the module that is being initialised as well: with 3 of 10 done, the bar shows
        // 0.4. Once all 10 are done the result would be 1.1, hence the cap.
        const float coming = float(game.GetInitedModuleCount() + 1) / float(game.GetModuleCount());
        return UpdateScreen().SetProgressValue(std::min(coming, 1.0f));
    }
    QualityManager::Instance().RestoreLatestConfig();
    const char* next = RuntimeEnvironmentData::IsSDKMode() ? "LoginSDKState" : "LoginAccountState";
    // Offline mode overrides the choice of login. Its data and protocols are registered before the
    // change, so that OfflineState finds them.
    if (Data().RuntimeEnvironmentData.OfflineMode) {
        Vortel::DataList::RegisterDatas();
        Vortel::ProtocolList::RegisterProtocols();
        next = "OfflineState";
    }
    // Chosen by name, because these states are declared further down with SCRIPTED_STATE and get
    // their behaviour from scripts.
    GameStateManager::Instance().Change(next);
}

void LoadGameState::NativeOnLeave() {
    UpdateScreen().SetProgressValue(0);
    UpdateScreen().HideProgress();
    ResourceManager::Instance().Clean(ResourceManager::All);
}

void ResetState::NativeOnEnter() {
    UpdateScreen().Open();
    // Entering just shows the text; the shutdown itself follows in NativeOnTick.
    UpdateScreen().SetText(UpdateText("Restarting"));
}

void ResetState::NativeOnTick() {
    // The modules must be shut down before InitializationState is entered. If any still counted as
    // initialised, StartState::NativeOnEnter would change back to ResetState instead of beginning.
    Game::Instance().Fini();
    ResourceManager::Instance().Clean(ResourceManager::All);
    GoTo<InitializationState>();
}

// Scripts may create every state. What happens in a SCRIPTED_STATE is up to its script.
#define DESCRIBE_STATE(State)                 \
    DESCRIBE(State, "Client." #State) {       \
        type.base<GameState>().constructor(); \
    }
// Declares a state whose C++ side consists of its name, and describes it so that scripts can
// create it. The name passed to GameState is the one that GameStateManager::Change is given, such
// as "OfflineState".
#define SCRIPTED_STATE(State)          \
    struct State final : GameState {   \
        State() : GameState(#State) {} \
    };                                 \
    DESCRIBE_STATE(State)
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
SCRIPTED_STATE(OfflineState)
SCRIPTED_STATE(LoginSDKState)
SCRIPTED_STATE(LoginAccountState)
SCRIPTED_STATE(LoginRoleState)
SCRIPTED_STATE(NewUserAnimState)
SCRIPTED_STATE(RoleBornAnimState)
SCRIPTED_STATE(DistributionLoggingState)

DESCRIBE(InitializationState, "Client.InitializationState") {
    type.base<GameState>().constructor<>();
    MEMBERS(FillUpdateUILocalizationData);
}

}  // namespace Client
