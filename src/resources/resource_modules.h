// Modules that update the resource managers in the frame loop, and modules that preload assets.
#pragma once

#include "framework/module.h"
#include "resources/optional_resources.h"
#include "resources/resource_manager.h"

namespace Client {

// Updates the resource manager and the resource groups.
class ResourceAgent final : public Framework::IModule {
public:
    static ResourceAgent& Instance() { return engine::Current().Service<ResourceAgent>(); }

    void Init() override { Framework::ResourceManager::Instance().Init(); }
    bool IsInited() override { return Framework::ResourceManager::Instance().IsInited(); }
    void Fini() override;
    void Update() override;
};

class OptionalResourceAgent final : public Framework::IModule {
public:
    static OptionalResourceAgent& Instance() { return engine::Current().Service<OptionalResourceAgent>(); }

    void Init() override { OptionalResourceManager::Instance().Init(); }
    bool IsInited() override { return OptionalResourceManager::Instance().IsInited(); }
    void Fini() override { OptionalResourceManager::Instance().Fini(); }
    void Tick() override { OptionalResourceManager::Instance().Tick(); }
};

// Loads a list of assets, one after the other, once a script calls Begin.
class PreLoader : public Framework::IModule {
public:
    using IsObject = void;
    void Begin() { switch_ = true; }
    void Pause() { switch_ = false; }
    void Continue() { switch_ = true; }
    void End();

    bool IsInited() override { return isInited_; }
    void Fini() override;
    void Update() override;

protected:
    explicit PreLoader(const char* listPath) : listPath_(listPath) {}
    void LoadList();
    virtual void OnBegun(const Framework::ResourceRef& resource) { (void)resource; }
    virtual void OnLoaded(const Framework::ResourceRef& resource) { (void)resource; }
    bool isInited_ = false;

private:
    void OnList(Framework::ResourceRef list);

    const char* listPath_;
    Framework::ResourceRef pathResource_;
    std::deque<std::string> paths_;
    Framework::ResourceRef resource_;  // being loaded
    bool switch_ = false;
};

// Loads its assets once after each installation, so that their bundles are in the disk cache.
class ResourceDiskCachePreLoader final : public PreLoader {
public:
    static constexpr const char* PRELOAD_PATH = "preload/diskcache";
    static constexpr const char* PRELOAD_KEY = "PRELOAD_KEY";
    static ResourceDiskCachePreLoader& Instance() { return engine::Current().Service<ResourceDiskCachePreLoader>(); }

    ResourceDiskCachePreLoader() : PreLoader(PRELOAD_PATH) {}
    void Init() override;

protected:
    void OnLoaded(const Framework::ResourceRef& resource) override;
};

// Keeps its assets in memory, on devices that have enough of it.
class ResourceMemoryHoldPreLoader final : public PreLoader {
public:
    static constexpr const char* PRELOAD_PATH = "preload/memoryhold";
    static ResourceMemoryHoldPreLoader& Instance() { return engine::Current().Service<ResourceMemoryHoldPreLoader>(); }
    // Set by the client at startup.
    static std::function<bool()> IsMemoryLow;

    ResourceMemoryHoldPreLoader() : PreLoader(PRELOAD_PATH) {}
    void Init() override;
    void Fini() override;

protected:
    void OnBegun(const Framework::ResourceRef& resource) override { holdResources_.push_back(resource); }

private:
    std::vector<Framework::ResourceRef> holdResources_;
};

}  // namespace Client
