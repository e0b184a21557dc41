// Assets that come from elsewhere: a bundle is a ZIP file of them.
#pragma once

#include "engine/assets/assets.h"
#include "engine/assets/bundle_cache.h"
#include "engine/assets/web_request.h"
#include "engine/graphics/asset.h"

namespace engine {

struct AssetSource;

// An opened bundle. Its assets find what they need in it, in the other open bundles and among the built-in assets.
class AssetBundle : public Asset {
public:
    AssetBundle(std::shared_ptr<Archive> archive, const std::string& name);

    bool IsThere() const { return archive_->IsThere(); }  // the system may delete what the cache holds
    std::vector<std::string> AssetNames() const;
    std::shared_ptr<AssetLoad> LoadAsync(std::string_view name);
    base::Living* Load(std::string_view name);  // waits for it; nullptr when it fails

    // Ends it, and whatever was loaded from it if that is wanted.
    void Unload(bool withAssets);

private:
    std::shared_ptr<Archive> archive_;
    AssetSource& source_;
};

// Gets a bundle: from the cache when the version of that hash is there, otherwise from its address and into the cache.
// One without a hash is not kept. Who lets go of the request ends it. `size` is what the list of bundles says: what
// goes far beyond it is refused.
class BundleRequest : public std::enable_shared_from_this<BundleRequest> {
public:
    // `links` says how many such downloads may run at a time; 0 for any number.
    static std::shared_ptr<BundleRequest> Start(std::string url, const Hash128& hash = {}, uint32_t crc = 0,
                                                int links = 0, int64_t size = 0);

    bool IsDone() const { return isDone_; }
    const std::string& Error() const { return error_; }
    const std::string& Url() const { return url_; }
    uint64_t DownloadedBytes() const;
    float Progress() const;
    // nullptr unless it came well. The first call opens it; a bundle that nobody asks for stays in the cache only.
    AssetBundle* Bundle();

private:
    using Work = std::function<std::shared_ptr<Archive>()>;
    using Next = void (BundleRequest::*)(std::shared_ptr<Archive> archive, std::string error);
    void Run(Work work, Next next);
    void LookedUp(std::shared_ptr<Archive> archive, std::string error);
    void Downloaded();
    void Finish(std::shared_ptr<Archive> archive, std::string error);

    std::string url_;
    int links_ = 0;
    uint64_t mostBytes_ = 0;
    BundleCache::Key key_;
    std::shared_ptr<WebRequest> download_;
    std::shared_ptr<Archive> archive_;
    base::Ref<AssetBundle> bundle_;
    std::string error_;
    bool isDone_ = false;
};

}  // namespace engine
