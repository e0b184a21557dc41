// ZIP files: what bundles and containers of files are.
#pragma once

#include "base/common.h"

struct zip;
struct zip_source;

namespace engine {

struct ArchiveFile {
    std::string name;
    std::string bytes;
};

// Where the files of assets are read from; for any thread.
class AssetFiles {
public:
    virtual ~AssetFiles() = default;
    virtual const std::vector<std::string>& Files() const = 0;
    virtual std::string Read(size_t file) = 0;
};

// The files of a folder, also in its subfolders. A folder x.container counts as one file.
std::shared_ptr<AssetFiles> OpenFolder(const std::string& path);

// A device allows few open files: an archive's own is open only while something is read from it.
class Archive final : public AssetFiles {
public:
    // The name is for messages. What can't be read fails with it.
    static std::shared_ptr<Archive> Open(const std::string& path, const std::string& name);
    static std::shared_ptr<Archive> FromBytes(std::string bytes, std::string name);
    ~Archive() override;

    const std::vector<std::string>& Files() const override { return files_; }  // in their order
    std::string Read(size_t file) override;                                    // fails when its checksum doesn't fit
    bool IsThere() const;                                                      // its file may be deleted at any time

    // Writes an archive of the same files that aren't packed, one after the other.
    void Unpack(const std::string& path);

private:
    explicit Archive(std::string name) : name_(std::move(name)) {}
    void Open(zip_source* source);
    [[noreturn]] void Fail(const std::string& what) const;
    static int64_t ReadFile(void* archive, void* data, uint64_t length, int command);

    // While one of these lives, so does the file's descriptor.
    struct Reading {
        explicit Reading(Archive& archive);
        ~Reading();
        Archive& archive;
    };

    std::string name_;
    std::string path_;  // or else
    std::string bytes_;
    int descriptor_ = -1;
    int64_t at_ = 0;
    std::vector<std::string> files_;
    std::mutex lock_;  // guards zip_ and the descriptor
    zip* zip_ = nullptr;
};

// The same files always give the same bytes. What is packed already (pictures, sounds) isn't packed again.
std::string PackArchive(const std::vector<ArchiveFile>& files, bool compress = true);

uint32_t Crc32(std::string_view bytes, uint32_t before = 0);  // goes on from the bytes before

}  // namespace engine
