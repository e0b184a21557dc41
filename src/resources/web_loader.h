// Downloads files by URL. Requests for the same URL share one download, and only a few run at a time.
#pragma once

#include "base/callback.h"
#include "engine/assets/web_request.h"
#include "engine/engine.h"
#include "framework/module.h"

namespace Framework {

class WWWResource;
using WWWResourceRef = std::shared_ptr<WWWResource>;

// The download that all requests for a URL share.
class WWWResource : public std::enable_shared_from_this<WWWResource> {
public:
    explicit WWWResource(std::string path) : path_(std::move(path)) {}

    const std::string& Path() const { return path_; }
    float Progress() const { return progress_; }
    bool IsValid() const { return progress_ == 1; }                   // done, even if it failed
    std::shared_ptr<engine::WebRequest> WWW() const { return www_; }  // nullptr until it starts

    using Callback = base::Callback<void(WWWResourceRef)>;
    int ReferenceCount = 0;
    std::vector<Callback> LoadedCallback;  // called when the download has ended

    bool Update();  // returns whether it is done
    void LoadAsync();
    void Clear();

private:
    std::string path_;
    float progress_ = 0;
    std::shared_ptr<engine::WebRequest> www_;
};

class WWWLoader final : public IModule {
public:
    using IsObject = void;
    static constexpr int MAXIMUM_NUMBER_OF_PARALLEL_LOADING = 10;
    static WWWLoader& Instance() { return engine::Current().Service<WWWLoader>(); }

    // Returns nullptr for an empty path. If the download has already ended, the callback runs at once.
    WWWResourceRef LoadAsync(const std::string& path, WWWResource::Callback loadedCallback = nullptr);
    void Unload(const WWWResourceRef& resource);

    void Fini() override;
    void Update() override;

private:
    std::vector<WWWResourceRef> resources_;  // in the order of their first requests
};

}  // namespace Framework
