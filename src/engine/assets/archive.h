// ZIP files: the format of bundles and of file containers.
#pragma once

#include "base/common.h"

struct zip;
struct zip_source;

namespace engine {

struct ArchiveFile {
    std::string name;
    std::string bytes;
};

// A folder or an archive from which the files of assets are read. Can be used by any thread.
class AssetFiles {
public:
    virtual ~AssetFiles() = default;
    virtual const std::vector<std::string>& Files() const = 0;
    virtual std::string Read(size_t file) = 0;
};

// The files of a folder and its subfolders. A folder x.container counts as one file.
std::shared_ptr<AssetFiles> OpenFolder(const std::string& path);

// A device allows few open files, so the archive's file is only open while something is read from it.
class Archive final : public AssetFiles {
public:
    // Both fail when the archive can't be read. `name` appears in the error messages.
    static std::shared_ptr<Archive> Open(const std::string& path, const std::string& name);
    static std::shared_ptr<Archive> FromBytes(std::string bytes, std::string name);
    ~Archive() override;

    const std::vector<std::string>& Files() const override { return files_; }  // in the order of the archive
    std::string Read(size_t file) override;                                    // fails when its checksum doesn't fit
    bool IsThere() const;                                                      // the system may have deleted its file

    // Writes an archive with the same files to `path`, but uncompressed.
    void Unpack(const std::string& path);

private:
    explicit Archive(std::string name) : name_(std::move(name)) {}
    void Open(zip_source* source);
    [[noreturn]] void Fail(const std::string& what) const;
    static int64_t ReadFile(void* archive, void* data, uint64_t length, int command);

    // Keeps the archive's file open as long as this object exists.
    struct Reading {
        explicit Reading(Archive& archive);
        ~Reading();
        Archive& archive;
    };

    std::string name_;
    std::string path_;  // of its file; empty when the archive is in bytes_
    std::string bytes_;
    int descriptor_ = -1;
    int64_t at_ = 0;
    std::vector<std::string> files_;
    std::mutex lock_;  // guards zip_ and the descriptor
    zip* zip_ = nullptr;
};

// The same files always give the same bytes. Files that are compressed already (pictures, sounds) are stored as they
// are.
std::string PackArchive(const std::vector<ArchiveFile>& files, bool compress = true);

uint32_t Crc32(std::string_view bytes, uint32_t before = 0);  // `before`: the checksum of the bytes before these

}  // namespace engine
