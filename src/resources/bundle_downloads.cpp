/*
 * Queues asset bundles and fetches them one at a time. Download appends to the queue, Start sets
 * Switch, and from then on Tick settles the finished request and begins the next one. A failed
 * bundle waits in a second list for the next Start. Init has to come before Download, because it
 * resets the byte count that Download adds to.
 */
#include "resources/bundle_downloads.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"

namespace Framework {

using namespace base;

void AssetBundleDownloadManager::Init() {
    Totalbyte = 0;
    downloadbyte_ = 0;
    Switch = false;
}

void AssetBundleDownloadManager::Download(const std::string& name, const engine::Hash128& hash, uint32_t crc,
                                          int size) {
    if (!IsBundleName(name)) throw std::invalid_argument("\"" + name + "\" is no name for a bundle");
    Totalbyte += size;
    downloadList_.push_back({name, hash, crc, size});
}

void AssetBundleDownloadManager::Start() {
    Switch = true;
    // Totalbyte has included these bundles since Download, so only the queue grows. They go behind
    // those still waiting.
    for (auto& bundle : std::exchange(downloadFailedList_, {})) downloadList_.push_back(std::move(bundle));
    log::Info("AssetBundleDownloadManager begin Download");
}

void AssetBundleDownloadManager::Stop() {
    Switch = false;
    // The bundle itself stays at the front of the queue, because Tick removes it only when its
    // request is done.
    request_ = nullptr;
    log::Info("AssetBundleDownloadManager stop Download");
}

void AssetBundleDownloadManager::Fini() {
    Switch = false;
    request_ = nullptr;
    downloadList_.clear();
}

void AssetBundleDownloadManager::Tick() {
    if (!Switch) return;
    if (request_ && request_->IsDone()) {
        const Bundle bundle = std::move(downloadList_.front());
        downloadList_.pop_front();
        // Clears request_ before the listeners run, or Downloadedbyte would count this bundle
        // twice.
        const std::string error = std::exchange(request_, nullptr)->Error();
        if (error.empty()) {
            downloadbyte_ += bundle.size;
            downloadListener_(bundle.name, error);
        } else {
            log::Error(Format("download asset bundle {0} error {1}", bundle.name, error));
            downloadFailedList_.push_back(bundle);
        }
    }
    if (request_ || downloadList_.empty()) return;
    const Bundle& next = downloadList_.front();
    request_ = engine::BundleRequest::Start(addresses_.Of(next.name), next.hash, next.crc, 0, next.size);
}

int64_t AssetBundleDownloadManager::Downloadedbyte() const {
    return downloadbyte_ + (request_ ? int64_t(request_->DownloadedBytes()) : 0);
}

float AssetBundleDownloadManager::Progress() const {
    // With bundles of 300 and 100 bytes, the first complete and 50 bytes of the second loaded,
    // this is 350 / 400 = 0.875.
    return Totalbyte == 0 ? 1 : float(Downloadedbyte()) / float(Totalbyte);
}

DESCRIBE(AssetBundleDownloadManager, "Framework.AssetBundleDownloadManager") {
    MEMBERS(Switch, Totalbyte, Download, Start, Stop);
    PROPERTIES(Downloadedbyte, Progress);
    type.staticProperty("Instance", &AssetBundleDownloadManager::Find);
}

}  // namespace Framework
