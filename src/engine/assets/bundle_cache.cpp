#include "engine/assets/bundle_cache.h"

#include <charconv>
#include <filesystem>
#include <fstream>

#include "base/format.h"
#include "engine/assets/background.h"
#include "engine/files.h"

namespace engine {

namespace fs = std::filesystem;

namespace {

std::mutex writing;  // one thread at a time adds and drops files

constexpr int DEFAULT_DELAY = 150 * 24 * 3600;

// A version's file is named by its hash, its checksum as it came and its checksum as it lies there.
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

uint32_t ChecksumOf(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> piece(1 << 20);
    uint32_t crc = 0;
    while (file.read(piece.data(), std::streamsize(piece.size())) || file.gcount())
        crc = Crc32({piece.data(), size_t(file.gcount())}, crc);
    return crc;
}

fs::file_time_type FileTime(int64_t utcTicks) {
    constexpr int64_t UNIX_EPOCH = 621'355'968'000'000'000;
    using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
    return fs::file_time_type::clock::from_sys(std::chrono::sys_time<Ticks>(Ticks(utcTicks - UNIX_EPOCH)));
}

}  // namespace

BundleCache::BundleCache(Engine& engine)
    : host_(engine.GetHost()), folder_(engine.GetHost().WritableFolder() + "/Bundles") {
    SetExpirationDelay(DEFAULT_DELAY);
}

std::string BundleCache::FolderOf(const std::string& fileName) const {
    if (fileName.empty() || fileName[0] == '.' || fileName.find('/') != fileName.npos)
        throw std::invalid_argument("\"" + fileName + "\" is no name for a bundle");
    return folder_ + "/" + fileName;
}

void BundleCache::SetExpirationDelay(int seconds) {
    ++tidying_;
    const auto oldest = FileTime(host_.UtcTicks()) - std::chrono::seconds(seconds);
    Background::Get().Run([this, folder = folder_, oldest] {
        std::lock_guard guard(writing);
        std::error_code ignored;
        for (const fs::path& bundle : FilesIn(folder)) {
            for (const fs::path& file : FilesIn(bundle))
                // What is no version was being written when a former run ended.
                if (!Version::Of(file.filename()) || fs::last_write_time(file, ignored) < oldest)
                    fs::remove(file, ignored);
            fs::remove(bundle, ignored);  // if it is empty
        }
        return [this] { --tidying_; };
    });
}

bool BundleCache::Has(const std::string& fileName, const Hash128& hash) const {
    for (const fs::path& file : FilesIn(FolderOf(fileName)))
        if (auto version = Version::Of(file.filename()); version && version->hash == ToText(hash)) return true;
    return false;
}

bool BundleCache::HasAnyVersion(const std::string& fileName) const {
    for (const fs::path& file : FilesIn(FolderOf(fileName)))
        if (Version::Of(file.filename())) return true;
    return false;
}

BundleCache::Key BundleCache::KeyOf(const std::string& fileName, const Hash128& hash, uint32_t crc) const {
    return {fileName, hash, crc, FolderOf(fileName), host_.UtcTicks()};
}

std::shared_ptr<Archive> BundleCache::Open(const Key& key) {
    for (const fs::path& file : FilesIn(key.folder)) {
        auto version = Version::Of(file.filename());
        if (!version || version->hash != ToText(key.hash)) continue;
        std::error_code ignored;
        if ((key.crc == 0 || key.crc == version->cameAs) && ChecksumOf(file) == version->liesAs) {
            fs::last_write_time(file, FileTime(key.now), ignored);
            return Archive::Open(file, key.fileName);
        }
        fs::remove(file, ignored);
    }
    return nullptr;
}

std::shared_ptr<Archive> BundleCache::Store(const Key& key, std::string bundle, bool compressed) {
    const uint32_t crc = Crc32(bundle);
    if (Hash128::Of(bundle) != key.hash)
        throw std::runtime_error(key.fileName + " isn't what it should be: its hash is wrong");
    if (key.crc != 0 && crc != key.crc) throw std::runtime_error(key.fileName + " came damaged: its checksum is wrong");
    std::vector<ArchiveFile> files;
    auto archive = Archive::FromBytes(bundle, key.fileName);
    for (size_t i = 0; i < archive->Files().size(); ++i) files.push_back({archive->Files()[i], archive->Read(i)});
    if (!compressed) bundle = PackArchive(files, false);

    const Version version{ToText(key.hash), crc, Crc32(bundle)};
    const std::string path = key.folder + "/" + version.Name();
    std::lock_guard guard(writing);
    Files::Write(path, bundle);
    return Archive::Open(path, key.fileName);
}

}  // namespace engine
