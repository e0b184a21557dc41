// Assets by path, as all of the client gets them: a request returns a handle at once, and its callback comes in a later
// frame. One load serves all requests for a path, and ends when all of them are released.
#pragma once

#include "base/callback.h"
#include "base/ref.h"
#include "resources/current.h"

namespace Framework {

// What a request returns. Released, it reads as one that never was.
class Resource : public std::enable_shared_from_this<Resource> {
public:
    virtual ~Resource() = default;
    virtual const std::string& Path() const = 0;      // as it was asked for
    virtual float Progress() const = 0;               // exactly 1 when it is done, well or not
    virtual bool IsValid() const = 0;                 // whether it is done
    virtual base::Living* Asset() const = 0;          // nullptr when it failed
    virtual bool IsAwaited() const { return false; }  // whether its callback is still to come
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

// What all handles of a path share. A back end derives its own and starts to load when it makes one.
class ResourceInternal {
public:
    explicit ResourceInternal(std::string_view path) : path_(path) {}
    virtual ~ResourceInternal() = default;

    bool IsValid() const { return progress_ == 1; }
    bool HasFailed() const { return IsValid() && !asset_; }
    int refCount() const { return refCount_; }

protected:
    // Goes on with the load and says how far it is; 1 when it is done.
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
    std::vector<std::shared_ptr<ResourceHandle>> loadedCallbacks_;  // handles that wait
    int refCount_ = 0;
};

class ResourceManager : public Current<ResourceManager> {
public:
    enum CleanFlag : int { None = 0, ResourceGC = 1, NativeGC = 2, LuaGC = 4, All = ResourceGC | LuaGC };
    static constexpr float LOAD_TIMEOUT_WHEN_CLEAR = 4;

    static ResourceManager& Instance();  // the one for built-in assets, unless another was started
    virtual ~ResourceManager() = default;

    virtual void Init() {}
    virtual bool IsInited() { return true; }

    // None for an empty path. The callback comes in a later Update, also when the asset is there already. A load that
    // has failed isn't handed out again: the next one starts anew.
    ResourceRef LoadAsync(std::string_view path, ResourceCallback loadedCallback = nullptr);
    // An entry is let go once it has loaded and all its handles are released.
    void Unload(const ResourceRef& resource);
    // In the next frame. Only the last flag of a frame counts.
    void Clean(CleanFlag flag);

    // Every frame.
    void Update();
    // Lets go of everything, and waits a while for what is still loading.
    void Clear();

    std::vector<std::string> AssetNames() const;

    // The room of the scripts fills in how their memory is tidied.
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
    std::vector<std::shared_ptr<ResourceInternal>> loading_;  // those of them that aren't done
    std::vector<std::shared_ptr<ResourceInternal>> pendingRemoveResources_;
    std::vector<std::shared_ptr<ResourceHandle>> loadedCallbacks_;
    std::vector<std::shared_ptr<ResourceHandle>> pendingLoadedCallbacks_;
    int needClean_ = -1;  // the frame in which it was asked for
    CleanFlag cleanFlag_ = None;
};

}  // namespace Framework
