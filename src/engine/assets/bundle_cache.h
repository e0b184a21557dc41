// The cache of downloaded bundles, by their file names and hashes.
#pragma once

#include "engine/assets/archive.h"
#include "engine/assets/hash128.h"
#include "engine/engine.h"

namespace engine {

// Open never returns damaged files: it deletes them. Until then, Has counts them as present.
class BundleCache {
public:
    explicit BundleCache(Engine& engine);
    static BundleCache& Get() { return Current().Service<BundleCache>(); }

    // Whether new bundles stay compressed, as they came. Uncompressed ones take more space, but load faster.
    bool compresses = true;
    // Deletes bundles whose last use was more than `seconds` before the latest use of any bundle. The cache isn't ready
    // until that is done.
    void SetExpirationDelay(int seconds);
    bool IsReady() const { return tidying_ == 0; }

    // Bundles are identified by their URL or path, of which only the file name counts.
    bool Has(const std::string& address, const Hash128& hash) const;
    bool HasAnyVersion(const std::string& address) const;
    void Keep(const std::string& address, const Hash128& hash) const;  // marks it as used now
    bool HasRoomFor(uint64_t bytes) const;                             // whether the device has that much storage left

    // One version of a bundle. A checksum of 0 is not compared.
    struct Key {
        std::string fileName;
        Hash128 hash;
        uint32_t crc;
        std::string folder;
        int64_t now;  // UTC ticks; becomes the time of the last use
    };
    Key KeyOf(const std::string& address, const Hash128& hash, uint32_t crc) const;

    // These two can be used by any thread. Open returns nullptr when the version isn't there.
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
