// Loads assets by path, for the whole client. A request returns a handle at once, and its callback runs in a later
// Update. All requests for a path share one asset, which is released when all their handles are.
#pragma once

#include "base/callback.h"
#include "base/ref.h"
#include "resources/current.h"

namespace Framework {

// The handle that a request returns. Once released, it has no path, progress or asset.
class Resource : public std::enable_shared_from_this<Resource> {
public:
    virtual ~Resource() = default;
    virtual const std::string& Path() const = 0;      // as requested
    virtual float Progress() const = 0;               // exactly 1 when loading has ended, even if it failed
    virtual bool IsValid() const = 0;                 // whether loading has ended
    virtual base::Living* Asset() const = 0;          // nullptr until loading has ended, and if it failed
    virtual bool IsAwaited() const { return false; }  // whether it has a callback that hasn't run yet
};
using ResourceRef = std::shared_ptr<Resource>;
using ResourceCallback = base::Callback<void(ResourceRef)>;

class ResourceInternal;

class ResourceHandle final : public Resource {
public:
    ResourceHandle(std::shared_ptr<ResourceInternal> entry, ResourceCallback callback)
        : LoadedCallback(std::move(callback)), internal_(std::move(entry)) {}

    const std::string& Path() const override;
    float Progress() const override;
    bool IsValid() const override;
    base::Living* Asset() const override;
    bool IsAwaited() const override { return isAwaited_; }

    ResourceCallback LoadedCallback;
    void Clear();

private:
    friend class ResourceManager;
    std::shared_ptr<ResourceInternal> internal_;
    bool isAwaited_ = false;
};

// The asset that all handles of a path share. Each kind of manager derives its own class, which starts to load in its
// constructor.
class ResourceInternal {
public:
    explicit ResourceInternal(std::string_view path) : path_(path) {}
    virtual ~ResourceInternal() = default;

    bool IsValid() const { return progress_ == 1; }
    bool HasFailed() const { return IsValid() && !asset_; }
    int refCount() const { return refCount_; }

protected:
    // Continues the load and returns its progress; 1 when it has ended.
    virtual float OnUpdate() = 0;
    virtual void OnClear() = 0;
    virtual base::Living* GetAsset() = 0;

private:
    friend class ResourceHandle;
    friend class ResourceManager;
    void Update();
    void Clear();

    std::string path_;
    float progress_ = 0;
    base::Ref<base::Living> asset_;
    std::vector<std::shared_ptr<ResourceHandle>> loadedCallbacks_;  // handles whose callbacks wait for the asset
    int refCount_ = 0;
};

class ResourceManager : public Current<ResourceManager> {
public:
    enum CleanFlag : int { None = 0, ResourceGC = 1, NativeGC = 2, LuaGC = 4, All = ResourceGC | LuaGC };
    static constexpr float LOAD_TIMEOUT_WHEN_CLEAR = 4;

    static ResourceManager& Instance();  // the one that Make has set; by default one for built-in assets
    virtual ~ResourceManager() = default;

    virtual void Init() {}
    virtual bool IsInited() { return true; }

    // Returns nullptr for an empty path. The callback runs in a later Update, even if the asset is already loaded.
    // After a failed load, the next request for the path loads it again.
    ResourceRef LoadAsync(std::string_view path, ResourceCallback loadedCallback = nullptr);
    // Releases a handle. The asset is released once it has loaded and has no handles left.
    void Unload(const ResourceRef& resource);
    // Frees unused memory in the next frame. Only the last call's flag counts.
    void Clean(CleanFlag flag);

    // To be called every frame.
    void Update();
    // Waits up to LOAD_TIMEOUT_WHEN_CLEAR seconds for assets that are still loading, then releases everything.
    void Clear();

    std::vector<std::string> AssetNames() const;

    // Runs the garbage collector of the scripts. Set by the client at startup.
    static std::function<void()> CollectScripts;

protected:
    virtual std::shared_ptr<ResourceInternal> CreateResource(std::string_view path) = 0;
    virtual void OnUpdate() {}
    virtual void OnClear() {}
    virtual void DoResourceCollect() {}

private:
    void UpdateLoading();
    void CallBack();
    void ApplyReleases();
    void DoClean();

    std::map<std::string, std::shared_ptr<ResourceInternal>, std::less<>> resources_;
    std::vector<std::shared_ptr<ResourceInternal>> loading_;  // the unfinished ones of resources_
    std::vector<std::shared_ptr<ResourceInternal>> pendingRemoveResources_;
    std::vector<std::shared_ptr<ResourceHandle>> loadedCallbacks_;
    std::vector<std::shared_ptr<ResourceHandle>> pendingLoadedCallbacks_;
    int needClean_ = -1;  // the frame in which Clean was called, or -1
    CleanFlag cleanFlag_ = None;
};

}  // namespace Framework
