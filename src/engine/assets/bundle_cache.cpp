#include "engine/assets/bundle_cache.h"

#include <unistd.h>

#include <charconv>
#include <filesystem>
#include <fstream>
#include <shared_mutex>

#include "base/format.h"
#include "engine/assets/background.h"
#include "engine/files.h"

namespace engine {

namespace fs = std::filesystem;

namespace {

std::shared_mutex dropping;  // exclusive while old versions are deleted, shared while one is added

constexpr int DEFAULT_DELAY = 150 * 24 * 3600;
constexpr const char* ASIDE = ".partly";  // the folder Bundles.partly holds files that aren't complete yet

// A cached version of a bundle. Its file is named by its hash, the checksum of the downloaded file, and the checksum of
// the cached file, which may be uncompressed.
struct Version {
    std::string hash;
    uint32_t cameAs = 0;
    uint32_t liesAs = 0;

    std::string Name() const { return base::Format("{0}-{1:X8}-{2:X8}", hash, cameAs, liesAs); }
    static std::optional<Version> Of(const std::string& name) {
        Version version{name.substr(0, 32)};
        if (name.size() != 50) return std::nullopt;
        std::from_chars(&name[33], &name[41], version.cameAs, 16);
        std::from_chars(&name[42], &name[50], version.liesAs, 16);
        return version.Name() == name ? std::optional(version) : std::nullopt;
    }
};

std::vector<fs::path> FilesIn(const fs::path& folder) {
    std::vector<fs::path> files;
    std::error_code error;
    for (fs::directory_iterator at(folder, error), end; !error && at != end; at.increment(error))
        files.push_back(at->path());
    return files;
}

// The last part of a URL's path: "fight.bundle" in "https://server/android/fight.bundle?version=2".
std::string FileName(const std::string& address) {
    const std::string path = address.substr(0, address.find_first_of("?#"));
    std::string name = path.substr(path.rfind('/') + 1);
    if (name.empty() || name[0] == '.') throw std::invalid_argument("\"" + name + "\" is no name for a bundle");
    return name;
}

uint32_t ChecksumOf(const fs::path& path) {
    errno = 0;
    std::ifstream file(path, std::ios::binary);
    // With too many files open, this one may still be intact. An error keeps the caller from deleting it.
    if (!file && (errno == EMFILE || errno == ENFILE))
        throw std::runtime_error(path.string() + " can't be read: " + std::generic_category().message(errno));
    char piece[1 << 16];
    uint32_t crc = 0;
    while (file.read(piece, sizeof piece) || file.gcount()) crc = Crc32({piece, size_t(file.gcount())}, crc);
    return crc;
}

void WriteFile(const fs::path& path, std::string_view bytes) {
    errno = 0;
    std::ofstream file(path, std::ios::binary);
    if (!file.write(bytes.data(), std::streamsize(bytes.size())).flush())
        throw std::runtime_error(path.string() + " can't be written: " + std::generic_category().message(errno));
}

fs::file_time_type FileTime(int64_t utcTicks) {
    constexpr int64_t UNIX_EPOCH = 621'355'968'000'000'000;
    using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
    return fs::file_time_type::clock::from_sys(std::chrono::sys_time<Ticks>(Ticks(utcTicks - UNIX_EPOCH)));
}

// The time of the last use never goes back. Otherwise, a start with a clock that is far behind would make the bundle
// look old, and the next start with the right time would delete it.
void MarkUsed(const fs::path& file, int64_t now) {
    std::error_code ignored;
    fs::last_write_time(file, std::max(FileTime(now), fs::last_write_time(file, ignored)), ignored);
}

}  // namespace

BundleCache::BundleCache(Engine& engine)
    : host_(engine.GetHost()), folder_(engine.GetHost().WritableFolder() + "/Bundles") {
    SetExpirationDelay(DEFAULT_DELAY);
}

std::string BundleCache::FolderOf(const std::string& address) const {
    return folder_ + "/" + FileName(address);
}

void BundleCache::SetExpirationDelay(int seconds) {
    ++tidying_;
    const auto now = FileTime(host_.UtcTicks());
    Background::Get().Run([this, folder = folder_, now, delay = std::chrono::seconds(seconds)] {
        std::lock_guard guard(dropping);
        std::error_code ignored;
        // A clock that is far ahead must not expire all bundles. So their age is measured from the last use of any
        // bundle if that is earlier than now.
        auto lastUse = fs::file_time_type::min();
        for (const fs::path& bundle : FilesIn(folder))
            for (const fs::path& file : FilesIn(bundle))
                lastUse = std::max(lastUse, fs::last_write_time(file, ignored));
        for (const fs::path& bundle : FilesIn(folder)) {
            for (const fs::path& file : FilesIn(bundle))
                if (!Version::Of(file.filename()) ||
                    fs::last_write_time(file, ignored) < std::min(now, lastUse) - delay)
                    fs::remove(file, ignored);
            fs::remove(bundle, ignored);  // does nothing unless the folder is empty
        }
        // Deletes files that a former run didn't finish. Recent ones stay, since another client may be writing them.
        const auto anHourAgo = fs::file_time_type::clock::now() - std::chrono::hours(1);
        for (const fs::path& file : FilesIn(folder + ASIDE))
            if (fs::last_write_time(file, ignored) < anHourAgo) fs::remove(file, ignored);
        return [this] { --tidying_; };
    });
}

bool BundleCache::Has(const std::string& address, const Hash128& hash) const {
    for (const fs::path& file : FilesIn(FolderOf(address)))
        if (auto version = Version::Of(file.filename()); version && version->hash == ToText(hash)) return true;
    return false;
}

void BundleCache::Keep(const std::string& address, const Hash128& hash) const {
    for (const fs::path& file : FilesIn(FolderOf(address)))
        if (auto version = Version::Of(file.filename()); version && version->hash == ToText(hash))
            MarkUsed(file, host_.UtcTicks());
}

bool BundleCache::HasAnyVersion(const std::string& address) const {
    for (const fs::path& file : FilesIn(FolderOf(address)))
        if (Version::Of(file.filename())) return true;
    return false;
}

bool BundleCache::HasRoomFor(uint64_t bytes) const {
    std::error_code ignored;  // then there seems to be room without end
    return fs::space(host_.WritableFolder(), ignored).available >= bytes;
}

BundleCache::Key BundleCache::KeyOf(const std::string& address, const Hash128& hash, uint32_t crc) const {
    return {FileName(address), hash, crc, FolderOf(address), host_.UtcTicks()};
}

std::shared_ptr<Archive> BundleCache::Open(const Key& key) {
    for (const fs::path& file : FilesIn(key.folder)) {
        auto version = Version::Of(file.filename());
        if (!version || version->hash != ToText(key.hash)) continue;
        if ((key.crc == 0 || key.crc == version->cameAs) && ChecksumOf(file) == version->liesAs) {
            MarkUsed(file, key.now);
            return Archive::Open(file, key.fileName);
        }
        std::error_code ignored;
        fs::remove(file, ignored);
    }
    return nullptr;
}

std::shared_ptr<Archive> BundleCache::Store(const Key& key, std::string bundle, bool compressed) {
    const uint32_t crc = Crc32(bundle);
    if (Hash128::Of(bundle) != key.hash)
        throw std::runtime_error(key.fileName + " isn't what it should be: its hash is wrong");
    if (key.crc != 0 && crc != key.crc) throw std::runtime_error(key.fileName + " came damaged: its checksum is wrong");

    auto archive = Archive::FromBytes(compressed ? std::string(bundle) : std::move(bundle), key.fileName);

    // The file is renamed only when it is complete. If a power failure damages it all the same, its checksum shows
    // that.
    static std::atomic<int> count = 0;
    const fs::path folder = fs::path(key.folder).parent_path().string() + ASIDE;
    const fs::path aside = folder / base::Format("{0}-{1}", getpid(), ++count);
    try {
        fs::create_directories(folder);
        compressed ? WriteFile(aside, bundle) : archive->Unpack(aside);
        const fs::path path = fs::path(key.folder) / Version{ToText(key.hash), crc, ChecksumOf(aside)}.Name();
        {
            std::shared_lock guard(dropping);
            fs::create_directories(key.folder);
            fs::rename(aside, path);
        }
        return Archive::Open(path, key.fileName);
    } catch (...) {
        std::error_code ignored;
        fs::remove(aside, ignored);
        throw;
    }
}

}  // namespace engine
