// Downloads bundles into the cache while the game runs, one after the other.
#pragma once

#include <deque>

#include "resources/asset_bundles.h"

namespace Framework {

class AssetBundleDownloadManager : public Current<AssetBundleDownloadManager> {
public:
    using IsObject = void;
    explicit AssetBundleDownloadManager(BundleAddresses addresses) : addresses_(std::move(addresses)) {}

    bool Switch = false;    // downloads run while it is true
    int64_t Totalbyte = 0;  // size of all bundles requested since Init

    void Init();
    void Download(const std::string& name, const engine::Hash128& hash, uint32_t crc, int size);
    // Called for each downloaded bundle. `error` is always empty, because failures aren't reported.
    using Listener = base::Callback<void(const std::string& name, const std::string& error)>;
    void RegisterListener(Listener listener) { downloadListener_.Add(std::move(listener)); }
    void UnRegisterListener(const Listener& listener) { downloadListener_.Remove(listener); }

    void Start();  // retries failed downloads, too
    void Stop();   // gives up the current download, which Start begins anew
    void Fini();
    void Tick();

    int64_t Downloadedbyte() const;
    float Progress() const;

private:
    BundleAddresses addresses_;
    int64_t downloadbyte_ = 0;  // size of the downloaded bundles
    std::shared_ptr<engine::BundleRequest> request_;
    base::Event<const std::string&, const std::string&> downloadListener_;
    struct Bundle {
        std::string name;
        engine::Hash128 hash;
        uint32_t crc;
        int size;
    };
    std::deque<Bundle> downloadList_;  // the first one is being downloaded, or comes next
    std::vector<Bundle> downloadFailedList_;
};

}  // namespace Framework
