// Bundles that were fetched before, each kept under its file name and its hash.
#pragma once

#include "engine/assets/archive.h"
#include "engine/assets/hash128.h"
#include "engine/engine.h"

namespace engine {

// It never hands out a file that isn't whole: one that was damaged is dropped as if it had never been there.
class BundleCache {
public:
    explicit BundleCache(Engine& engine);
    static BundleCache& Get() { return Current().Service<BundleCache>(); }

    // Whether new ones are kept packed, as they came, or unpacked, which takes room and saves time.
    bool compresses = true;
    // How long one is kept while others are used. Drops the older ones; until that is done, the cache isn't ready.
    void SetExpirationDelay(int seconds);
    bool IsReady() const { return tidying_ == 0; }

    // Bundles go by their address or path; only the file name in it counts.
    bool Has(const std::string& address, const Hash128& hash) const;
    bool HasAnyVersion(const std::string& address) const;
    void Keep(const std::string& address, const Hash128& hash) const;  // it counts as used now

    // One version of a bundle. A checksum of 0 is not compared.
    struct Key {
        std::string fileName;
        Hash128 hash;
        uint32_t crc;
        std::string folder;
        int64_t now;  // for the expiration
    };
    Key KeyOf(const std::string& address, const Hash128& hash, uint32_t crc) const;

    // These two are for any thread.
    static std::shared_ptr<Archive> Open(const Key& key);
    // Fails when the bundle isn't the one that its hash names, is too large or can't be written.
    static std::shared_ptr<Archive> Store(const Key& key, std::string bundle, bool compressed);

private:
    std::string FolderOf(const std::string& address) const;

    Host& host_;
    std::string folder_;
    int tidying_ = 0;
};

}  // namespace engine
