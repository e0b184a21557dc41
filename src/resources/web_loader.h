// Files by address: one download serves all who ask for it, and few run at a time.
#pragma once

#include "base/callback.h"
#include "engine/assets/web_request.h"
#include "engine/engine.h"
#include "framework/module.h"

namespace Framework {

class WWWResource;
using WWWResourceRef = std::shared_ptr<WWWResource>;

// What all who ask for an address hold.
class WWWResource : public std::enable_shared_from_this<WWWResource> {
public:
    explicit WWWResource(std::string path) : path_(std::move(path)) {}

    const std::string& Path() const { return path_; }
    float Progress() const { return progress_; }
    bool IsValid() const { return progress_ == 1; }                   // done, well or not
    std::shared_ptr<engine::WebRequest> WWW() const { return www_; }  // none before its turn has come

    using Callback = base::Callback<void(WWWResourceRef)>;
    int ReferenceCount = 0;
    std::vector<Callback> LoadedCallback;  // of those that wait

    bool Update();  // says whether it is done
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

    // None for an empty path. The callback comes at once when the file is there already.
    WWWResourceRef LoadAsync(const std::string& path, WWWResource::Callback loadedCallback = nullptr);
    void Unload(const WWWResourceRef& resource);

    void Fini() override;
    void Update() override;

private:
    std::vector<WWWResourceRef> resources_;  // in the order in which they were asked for
};

}  // namespace Framework
