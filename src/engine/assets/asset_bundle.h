// Bundles: ZIP files of assets that are fetched from a URL.
#pragma once

#include "engine/assets/assets.h"
#include "engine/assets/bundle_cache.h"
#include "engine/assets/web_request.h"
#include "engine/graphics/asset.h"

namespace engine {

struct AssetSource;

// An opened bundle. Other assets that its assets need are looked up in the bundle itself, in the other open bundles and
// among the built-in assets.
class AssetBundle : public Asset {
public:
    AssetBundle(std::shared_ptr<Archive> archive, const std::string& name);

    bool IsThere() const { return archive_->IsThere(); }  // false once the system has deleted the cached file
    std::vector<std::string> AssetNames() const;
    std::shared_ptr<AssetLoad> LoadAsync(std::string_view name);
    base::Living* Load(std::string_view name);  // waits until the asset is loaded; nullptr when that fails

    // Closes the bundle. `withAssets` also destroys the assets that were loaded from it.
    void Unload(bool withAssets);

private:
    std::shared_ptr<Archive> archive_;
    AssetSource& source_;
};

// Fetches a bundle: from the cache if that has the version with this hash, otherwise from its URL, after which it is
// cached. A bundle without a hash isn't cached. Releasing the request cancels it. `size` is the one in the list of
// bundles; a bundle that is far larger is refused.
class BundleRequest : public std::enable_shared_from_this<BundleRequest> {
public:
    // `links` limits how many downloads run at the same time (WebOptions::links); 0 for no limit.
    static std::shared_ptr<BundleRequest> Start(std::string url, const Hash128& hash = {}, uint32_t crc = 0,
                                                int links = 0, int64_t size = 0);

    bool IsDone() const { return isDone_; }
    const std::string& Error() const { return error_; }
    const std::string& Url() const { return url_; }
    uint64_t DownloadedBytes() const;
    float Progress() const;
    // Opens the bundle once it is fetched; returns nullptr before, and if fetching it has failed. Not needed just to
    // fill the cache.
    AssetBundle* Bundle();

private:
    using Work = std::function<std::shared_ptr<Archive>()>;
    using Next = void (BundleRequest::*)(std::shared_ptr<Archive> archive, std::string error);
    using Held = std::weak_ptr<BundleRequest>;
    // Does the work on this thread and returns how the request gets its result, on the main thread.
    static std::function<void()> Do(const Work& work, const Held& held, Next next);
    void LookedUp(std::shared_ptr<Archive> archive, std::string error);
    void Finish(std::shared_ptr<Archive> archive, std::string error);

    std::string url_;
    int links_ = 0;
    uint64_t size_ = 0;  // as the list of bundles gives it; 0 if it isn't known
    BundleCache::Key key_;
    std::shared_ptr<WebRequest> download_;
    std::shared_ptr<Archive> archive_;
    base::Ref<AssetBundle> bundle_;
    std::string error_;
    bool isDone_ = false;
};

}  // namespace engine
