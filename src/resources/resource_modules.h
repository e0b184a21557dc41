// The modules that tie the resources into the frame loop, and those that load what is needed before it is needed.
#pragma once

#include "framework/module.h"
#include "resources/optional_resources.h"
#include "resources/resource_manager.h"

namespace Client {

// Drives the resource manager and the groups.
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

// Walks through a list of assets, one at a time, when a script begins it.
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
    Framework::ResourceRef resource_;  // under way
    bool switch_ = false;
};

// Once for each installation: brings the bundles of its assets into the cache.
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

// Holds its assets in memory, on devices that have enough of it.
class ResourceMemoryHoldPreLoader final : public PreLoader {
public:
    static constexpr const char* PRELOAD_PATH = "preload/memoryhold";
    static ResourceMemoryHoldPreLoader& Instance() { return engine::Current().Service<ResourceMemoryHoldPreLoader>(); }
    // The room that judges the device fills it in.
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
