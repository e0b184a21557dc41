// The states from the launch of the client to the login, in their order, and the way back to the first one.
//
//   Initialization > StartUpCacheReady > LoadAppData > DownLoadDistribution > Dispatch
//   Dispatch: with built-in assets > LoadGame, otherwise
//     LoadInnerAssetList [> LoadLocalCheckSum > LoadLocalAssetList] [> DownLoadRemoteCheckSum >
//     DownLoadRemoteAssetList] > DecompressAssets > DownloadAssets > LoadGame
//   LoadGame > Offline, LoginSDK or LoginAccount, which scripts control
//
// The first brackets are for an app that ships with bundles, the second for one that has a resource server.
#pragma once

#include <deque>

#include "app/startup/loading_state.h"
#include "resources/asset_list.h"

namespace Client {

// Loads the texts of the update screen.
struct InitializationState final : LoadingState {
    InitializationState() : LoadingState("InitializationState", "本地化文本加载失败: {0}, {1}") {}
    void FillUpdateUILocalizationData(const std::string& language) const { FillUpdateTexts(language); }
    void Begin() override;
    std::string Url() const override;
    void TakeIn(const std::string& content) override;
    void ShowFailure() override;
};

struct StartUpCacheReadyState final : StartState {
    StartUpCacheReadyState() : StartState("StartUpCacheReadyState") {}
    void NativeOnUpdate() override;
    void Begin() override;
};

struct LoadAppDataState final : LoadingState {
    LoadAppDataState() : LoadingState("LoadAppDataState", "加载启动文件失败: {0}, {1}") {}
    std::string Url() const override;
    void TakeIn(const std::string& content) override;
};

// DownLoadDistributionState is in distribution.h.

// Decides where this run gets its assets, scripts and tables from.
struct DispatchState final : StartState {
    DispatchState() : StartState("DispatchState") {}
    void Begin() override;
};

struct LoadInnerAssetListState final : LoadingState {
    LoadInnerAssetListState() : LoadingState("LoadInnerAssetListState", "加载本地资源列表文件失败: {0}, {1}") {}
    std::string Url() const override;
    void TakeIn(const std::string& content) override;
};

struct LoadLocalCheckSumState final : LoadingState {
    LoadLocalCheckSumState() : LoadingState("LoadLocalCheckSumState", "加载本地校验文件失败: {0}, {1}") {}
    std::string Url() const override;
    void TakeIn(const std::string& content) override;
};

// Loads a list of bundles, which is itself in a bundle. The checksum file says which version of it is the right one.
class AssetListState : public LoadingState {
protected:
    using LoadingState::LoadingState;
    virtual const std::optional<AssetData>& CheckSum() const = 0;

    void Request(const std::string& url) override;
    bool IsRequested() const override { return bool(request_); }
    bool IsDone() const override { return request_->IsDone(); }
    std::string Content() override;
    void Close() override { request_ = nullptr; }

private:
    std::shared_ptr<engine::BundleRequest> request_;
};

struct LoadLocalAssetListState final : AssetListState {
    LoadLocalAssetListState() : AssetListState("LoadLocalAssetListState", "加载本地资源列表文件失败: {0}, {1}") {}
    std::string Url() const override;
    const std::optional<AssetData>& CheckSum() const override;
    void TakeIn(const std::string& content) override;
};

struct DownLoadRemoteCheckSumState final : LoadingState {
    DownLoadRemoteCheckSumState() : LoadingState("DownLoadRemoteCheckSumState", "下载远程校验文件失败: {0}, {1}", 20) {}
    std::string Url() const override;
    void TakeIn(const std::string& content) override;
};

struct DownLoadRemoteAssetListState final : AssetListState {
    DownLoadRemoteAssetListState()
        : AssetListState("DownLoadRemoteAssetListState", "下载远程资源列表文件失败: {0}, {1}", 30) {}
    std::string Url() const override;
    const std::optional<AssetData>& CheckSum() const override;
    void TakeIn(const std::string& content) override;
};

// Loads bundles into the cache, several at a time, and shows the progress. Then the next state follows.
class BundlesState : public StartState {
public:
    void NativeOnUpdate() override;
    void NativeOnLeave() override;

protected:
    // `failure` is the format of the error in the log, `text` the key of the text that is shown at first, `box` the
    // kind of message box for a failure (OpenFailureBox), and `links` the limit of parallel downloads.
    BundlesState(const std::string& name, const char* failure, const char* text, const char* box, int links)
        : StartState(name), failure_(failure), text_(text), box_(box), links_(links) {}

    void Begin() override;
    virtual std::vector<std::shared_ptr<AssetData>> Choose() = 0;
    virtual void ShowSizes(uint64_t /*received*/, uint64_t /*total*/) const {}
    virtual void GoOn() = 0;

private:
    void Fail(const std::string& path, const std::string& error);

    const char *failure_, *text_, *box_;
    const int links_;
    std::vector<std::shared_ptr<AssetData>> assets_;
    std::optional<size_t> next_;  // index in assets_; empty while nothing is to be loaded
    std::deque<std::shared_ptr<engine::BundleRequest>> requests_;
    uint64_t baseSize_ = 0;  // bytes of the bundles that have been loaded
    uint64_t totalSize_ = 0;
};

// Unpacks those bundles of the app that are still up to date and not in the cache yet.
struct DecompressAssetsState final : BundlesState {
    DecompressAssetsState()
        : BundlesState("DecompressAssetsState", "解压本地资源文件失败: {0}, {1}", "Decompressing",
                       "DecompressionFailed", 10) {}
    std::vector<std::shared_ptr<AssetData>> Choose() override;
    void GoOn() override;
};

// Downloads the bundles whose latest version is neither in the app nor in the cache. Optional bundles are skipped if
// the cache has no version of them at all.
struct DownloadAssetsState final : BundlesState {
    DownloadAssetsState()
        : BundlesState("DownloadAssetsState", "下载资源文件失败: {0}, {1}", "Downloading", "DownloadFailed", 5) {}
    std::vector<std::shared_ptr<AssetData>> Choose() override;
    void ShowSizes(uint64_t received, uint64_t total) const override;
    void GoOn() override;
};

// Initializes the modules, at most one in each frame.
struct LoadGameState final : StartState {
    LoadGameState() : StartState("LoadGameState") {}
    void NativeOnUpdate() override;
    void NativeOnLeave() override;
    void Begin() override;
};

// Ends the modules and starts the client again.
struct ResetState final : GameState {
    ResetState() : GameState("ResetState") {}
    void NativeOnEnter() override;
    void NativeOnTick() override;
    // The server or a script may still request another state before the first tick: such requests are ignored.
    bool LeadsTo(std::string_view state) const override { return state == "InitializationState"; }
};

}  // namespace Client
