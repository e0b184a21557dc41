/*
 * Gets bundles from the cache or the network, and loads assets out of them through the AssetStore.
 * A request goes from Start to LookedUp, which either finishes it or starts a download whose
 * answer leads to Finish. Do connects these steps: it runs the work and returns a function that
 * hands the outcome to the request. Bundle finally turns the archive into an AssetBundle.
 */
#include "engine/assets/asset_bundle.h"

#include "base/describe.h"
#include "engine/assets/asset_store.h"
#include "engine/assets/background.h"

namespace engine {

using namespace base;

// source_ is opened with the member archive_, because the parameter has been moved from by then.
AssetBundle::AssetBundle(std::shared_ptr<Archive> archive, const std::string& name)
    : archive_(std::move(archive)), source_(AssetStore::Get().Open(archive_, name)) {
    SetName(name);
}

std::vector<std::string> AssetBundle::AssetNames() const {
    return AssetStore::NamesIn(source_);
}

std::shared_ptr<AssetLoad> AssetBundle::LoadAsync(std::string_view name) {
    return AssetStore::Get().Load(source_, name);
}

// Blocks the caller until the asset's load has ended.
Living* AssetBundle::Load(std::string_view name) {
    auto load = LoadAsync(name);
    AssetStore::Get().Wait(*load);
    return load->Asset();
}

void AssetBundle::Unload(bool withAssets) {
    // A second call does nothing, as the first one destroyed the bundle.
    if (!IsAlive()) return;
    AssetStore::Get().Close(source_, withAssets);
    Destroy();
}

// Seconds without new data after which the download of a bundle fails.
constexpr double STALL_TIMEOUT = 30;

// Limit for a bundle whose size isn't in the list of bundles.
constexpr uint64_t MOST_BYTES = 256 << 20;

std::shared_ptr<BundleRequest> BundleRequest::Start(std::string url, const Hash128& hash, uint32_t crc, int links,
                                                    int64_t size) {
    auto request = std::make_shared<BundleRequest>();
    // A negative size becomes 0, which LookedUp treats as unknown.
    request->size_ = uint64_t(std::max<int64_t>(size, 0));
    // The key must be made before the url is moved away below.
    request->key_ = BundleCache::Get().KeyOf(url, hash, crc);
    request->url_ = std::move(url);
    request->links_ = links;
    // Without a hash, a bundle isn't cached, so the download starts at once. Otherwise the task
    // gets a copy of the key and doesn't need the request while it searches.
    if (hash.IsEmpty())
        request->LookedUp(nullptr, "");
    else
        Background::Get().Run([held = Held(request), key = request->key_] {
            return Do([&] { return BundleCache::Open(key); }, held, &BundleRequest::LookedUp);
        });
    return request;
}

// Runs the work right away and turns an exception into an error text. Only the returned function
// touches the request, and if the request is gone by then, it does nothing.
std::function<void()> BundleRequest::Do(const Work& work, const Held& held, Next next) {
    std::shared_ptr<Archive> archive;
    std::string error;
    try {
        archive = work();
    } catch (const std::exception& fault) {
        error = fault.what();
    }
    return [held, next, archive, error] {
        if (auto request = held.lock()) (*request.*next)(archive, error);
    };
}

// An archive means that the cache had the bundle, and an error that looking it up failed. With
// neither, the bundle has to be downloaded.
void BundleRequest::LookedUp(std::shared_ptr<Archive> archive, std::string error) {
    if (archive || !error.empty()) return Finish(std::move(archive), std::move(error));
    if (!key_.hash.IsEmpty() && !BundleCache::Get().HasRoomFor(size_))
        return Finish(nullptr, key_.fileName + " needs more storage than the device has left");
    // Captures copies, since the request may no longer exist when the answer arrives.
    auto store = [held = weak_from_this(), key = key_, compressed = BundleCache::Get().compresses](
                     std::string bytes, const std::string& failure) {
        auto work = [&] {
            // Do catches this, so a failed download reaches Finish as an error text.
            if (!failure.empty()) throw std::runtime_error(key.fileName + ": " + failure);
            if (key.hash.IsEmpty()) return Archive::FromBytes(std::move(bytes), key.fileName);
            return BundleCache::Store(key, std::move(bytes), compressed);
        };
        return Do(work, held, &BundleRequest::Finish);
    };
    // In the list of bundles, the size serves to show the progress and may be rounded. So the limit is far above it.
    const uint64_t mostBytes = size_ ? size_ * 2 + (1 << 20) : MOST_BYTES;
    // A bundle listed with 10 MiB may have up to 2 * 10 + 1 = 21 MiB.
    download_ = WebRequest::Start(
        url_, {.stallTimeout = STALL_TIMEOUT, .links = links_, .mostBytes = mostBytes, .takeAnswer = store});
}

void BundleRequest::Finish(std::shared_ptr<Archive> archive, std::string error) {
    archive_ = std::move(archive);
    error_ = std::move(error);
    isDone_ = true;
}

uint64_t BundleRequest::DownloadedBytes() const {
    return download_ ? download_->DownloadedBytes() : 0;
}

float BundleRequest::Progress() const {
    // Stays below 1 until Finish, because the downloaded bytes must still be opened or stored.
    return isDone_ ? 1 : download_ ? std::min(download_->Progress(), 0.999f) : 0;
}

AssetBundle* BundleRequest::Bundle() {
    // Taking the archive out of archive_ ensures that later calls don't make a second bundle.
    // Before the end of the request, or after a failure, there is no archive and nothing is made.
    if (archive_) bundle_ = &Asset::Make<AssetBundle>(std::exchange(archive_, nullptr), key_.fileName);
    return bundle_.Get();
}

DESCRIBE(AssetBundle, "AssetBundle") {
    type.base<Asset>();
    MEMBERS(Unload);
    type.method("GetAllAssetNames", &AssetBundle::AssetNames);
    type.method("LoadAsset", &AssetBundle::Load);
}

}  // namespace engine
