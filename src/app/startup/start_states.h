// The states from the launch of the client to the login, in their order, and the way back to the first one.
//
//   Initialization > StartUpCacheReady > LoadAppData > DownLoadDistribution > Dispatch
//   Dispatch: with built-in assets > LoadGame, otherwise
//     LoadInnerAssetList [> LoadLocalCheckSum > LoadLocalAssetList] [> DownLoadRemoteCheckSum >
//     DownLoadRemoteAssetList] > DecompressAssets > DownloadAssets > LoadGame
//   LoadGame > Offline, LoginSDK or LoginAccount, which are the scripts'
//
// The first brackets are for an app that ships with bundles, the second for one that has a resource server.
#pragma once

#include <deque>

#include "app/startup/loading_state.h"
#include "resources/asset_list.h"

namespace Client {

// Loads the texts of the update screen.
class InitializationState final : public LoadingState {
public:
    InitializationState() : LoadingState("InitializationState", "本地化文本加载失败: {0}, {1}") {}
    void FillUpdateUILocalizationData(const std::string& language) const { FillUpdateTexts(language); }

protected:
    void Begin() override;
    std::string Url() const override;
    void TakeIn(const std::string& content) override;
    void ShowFailure() override;
};

class StartUpCacheReadyState final : public StartState {
public:
    StartUpCacheReadyState() : StartState("StartUpCacheReadyState") {}
    void NativeOnUpdate() override;

private:
    void Begin() override;
};

class LoadAppDataState final : public LoadingState {
public:
    LoadAppDataState() : LoadingState("LoadAppDataState", "加载启动文件失败: {0}, {1}") {}

protected:
    std::string Url() const override;
    void TakeIn(const std::string& content) override;
};

// DownLoadDistributionState is in distribution.h.

// Says where this run gets its assets, scripts and tables from.
class DispatchState final : public StartState {
public:
    DispatchState() : StartState("DispatchState") {}

private:
    void Begin() override;
};

class LoadInnerAssetListState final : public LoadingState {
public:
    LoadInnerAssetListState() : LoadingState("LoadInnerAssetListState", "加载本地资源列表文件失败: {0}, {1}") {}

protected:
    std::string Url() const override;
    void TakeIn(const std::string& content) override;
};

class LoadLocalCheckSumState final : public LoadingState {
public:
    LoadLocalCheckSumState() : LoadingState("LoadLocalCheckSumState", "加载本地校验文件失败: {0}, {1}") {}

protected:
    std::string Url() const override;
    void TakeIn(const std::string& content) override;
};

// A list of bundles comes in a bundle itself, which its checksum tells from others.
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

class LoadLocalAssetListState final : public AssetListState {
public:
    LoadLocalAssetListState() : AssetListState("LoadLocalAssetListState", "加载本地资源列表文件失败: {0}, {1}") {}

protected:
    std::string Url() const override;
    const std::optional<AssetData>& CheckSum() const override;
    void TakeIn(const std::string& content) override;
};

class DownLoadRemoteCheckSumState final : public LoadingState {
public:
    DownLoadRemoteCheckSumState() : LoadingState("DownLoadRemoteCheckSumState", "下载远程校验文件失败: {0}, {1}", 20) {}

protected:
    std::string Url() const override;
    void TakeIn(const std::string& content) override;
};

class DownLoadRemoteAssetListState final : public AssetListState {
public:
    DownLoadRemoteAssetListState()
        : AssetListState("DownLoadRemoteAssetListState", "下载远程资源列表文件失败: {0}, {1}", 30) {}

protected:
    std::string Url() const override;
    const std::optional<AssetData>& CheckSum() const override;
    void TakeIn(const std::string& content) override;
};

// Brings bundles into the cache, a few at a time, and shows how far it is. Then the next state follows.
class BundlesState : public StartState {
public:
    void NativeOnUpdate() override;
    void NativeOnLeave() override;

protected:
    // `failure` is the log's line for a failure. The texts of what is shown begin with `text` and `box`.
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
    std::optional<size_t> next_;  // none while it is idle or stopped
    std::deque<std::shared_ptr<engine::BundleRequest>> requests_;
    uint64_t baseSize_ = 0;  // of those that have come
    uint64_t totalSize_ = 0;
};

// Unpacks the bundles that the app ships with in their latest version.
class DecompressAssetsState final : public BundlesState {
public:
    DecompressAssetsState()
        : BundlesState("DecompressAssetsState", "解压本地资源文件失败: {0}, {1}", "Decompressing",
                       "DecompressionFailed", 10) {}

private:
    std::vector<std::shared_ptr<AssetData>> Choose() override;
    void GoOn() override;
};

// Fetches all other bundles that aren't there in their latest version.
class DownloadAssetsState final : public BundlesState {
public:
    DownloadAssetsState()
        : BundlesState("DownloadAssetsState", "下载资源文件失败: {0}, {1}", "Downloading", "DownloadFailed", 5) {}

private:
    std::vector<std::shared_ptr<AssetData>> Choose() override;
    void ShowSizes(uint64_t received, uint64_t total) const override;
    void GoOn() override;
};

// Brings up the modules, one in each frame at most.
class LoadGameState final : public StartState {
public:
    LoadGameState() : StartState("LoadGameState") {}
    void NativeOnUpdate() override;
    void NativeOnLeave() override;

private:
    void Begin() override;
};

// Ends the modules and starts the client again.
class ResetState final : public GameState {
public:
    ResetState() : GameState("ResetState") {}
    void NativeOnEnter() override;
    void NativeOnTick() override;
};

// What happens in these is up to their scripts.
struct OfflineState final : GameState {
    OfflineState() : GameState("OfflineState") {}
};
struct LoginSDKState final : GameState {
    LoginSDKState() : GameState("LoginSDKState") {}
};
struct LoginAccountState final : GameState {
    LoginAccountState() : GameState("LoginAccountState") {}
};
struct LoginRoleState final : GameState {
    LoginRoleState() : GameState("LoginRoleState") {}
};
struct NewUserAnimState final : GameState {
    NewUserAnimState() : GameState("NewUserAnimState") {}
};
struct RoleBornAnimState final : GameState {
    RoleBornAnimState() : GameState("RoleBornAnimState") {}
};
struct DistributionLoggingState final : GameState {
    DistributionLoggingState() : GameState("DistributionLoggingState") {}
};

}  // namespace Client
