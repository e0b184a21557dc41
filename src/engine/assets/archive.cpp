#include "engine/assets/archive.h"

#include <zip.h>
#include <zlib.h>

namespace engine {
namespace {

struct ZipError : zip_error_t {
    ZipError() { zip_error_init(this); }
    ~ZipError() { zip_error_fini(this); }
    std::string Text() { return zip_error_strerror(this); }
};

}  // namespace

std::shared_ptr<Archive> Archive::Open(const std::string& path, const std::string& name) {
    std::shared_ptr<Archive> archive(new Archive(name));
    ZipError error;
    zip_source_t* source = zip_source_file_create(path.c_str(), 0, -1, &error);
    if (!source) archive->Fail(error.Text());
    archive->Open(source);
    return archive;
}

std::shared_ptr<Archive> Archive::FromBytes(std::string bytes, std::string name) {
    std::shared_ptr<Archive> archive(new Archive(std::move(name)));
    archive->bytes_ = std::move(bytes);
    ZipError error;
    zip_source_t* source = zip_source_buffer_create(archive->bytes_.data(), archive->bytes_.size(), 0, &error);
    if (!source) archive->Fail(error.Text());
    archive->Open(source);
    return archive;
}

void Archive::Open(zip_source_t* source) {
    ZipError error;
    zip_ = zip_open_from_source(source, ZIP_RDONLY, &error);
    if (!zip_) {
        zip_source_free(source);
        Fail(error.Text());
    }
    const auto count = uint64_t(zip_get_num_entries(zip_, 0));
    files_.reserve(count);
    for (uint64_t i = 0; i < count; ++i) files_.emplace_back(zip_get_name(zip_, i, 0));
}

Archive::~Archive() {
    if (zip_) zip_discard(zip_);
}

void Archive::Fail(const std::string& what) const {
    throw std::runtime_error(name_ + " can't be read: " + what);
}

std::string Archive::Read(size_t file) {
    std::lock_guard guard(lock_);
    const std::string& name = files_.at(file);
    zip_stat_t facts;
    if (zip_stat_index(zip_, file, 0, &facts) != 0) Fail(name + ": " + zip_strerror(zip_));
    std::unique_ptr<zip_file_t, decltype(&zip_fclose)> opened(zip_fopen_index(zip_, file, 0), &zip_fclose);
    if (!opened) Fail(name + ": " + zip_strerror(zip_));

    // The size is what the file says of itself, so memory follows what really comes.
    constexpr size_t STEP = 16 << 20;
    std::string bytes;
    while (bytes.size() < facts.size) {
        const size_t start = bytes.size();
        bytes.resize(std::min(facts.size, start + STEP));
        const zip_int64_t read = zip_fread(opened.get(), bytes.data() + start, bytes.size() - start);
        if (read <= 0) Fail(name + ": " + (read ? zip_error_strerror(zip_file_get_error(opened.get())) : "it is cut"));
        bytes.resize(start + size_t(read));
    }
    // The checksum is compared at the end of the file.
    char past;
    if (zip_fread(opened.get(), &past, 1) != 0) Fail(name + ": its checksum doesn't fit");
    return bytes;
}

std::string PackArchive(const std::vector<ArchiveFile>& files, bool compress) {
    // The library writes no empty archives, but reads them.
    if (files.empty()) return "PK\5\6" + std::string(18, '\0');
    ZipError error;
    auto fail = [&](const std::string& what) { throw std::runtime_error("Packing files failed: " + what); };
    zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, &error);
    if (!target) fail(error.Text());
    zip_source_keep(target);
    std::unique_ptr<zip_source_t, decltype(&zip_source_free)> kept(target, &zip_source_free);
    std::unique_ptr<zip_t, decltype(&zip_discard)> zip(zip_open_from_source(target, ZIP_TRUNCATE, &error),
                                                       &zip_discard);
    if (!zip) fail(error.Text());

    for (const ArchiveFile& file : files) {
        zip_source_t* source = zip_source_buffer(zip.get(), file.bytes.data(), file.bytes.size(), 0);
        const zip_int64_t index = zip_file_add(zip.get(), file.name.c_str(), source, ZIP_FL_ENC_UTF_8);
        if (index < 0) {
            zip_source_free(source);
            fail(file.name + ": " + zip_strerror(zip.get()));
        }
        const bool isPacked = file.name.ends_with(".png") || file.name.ends_with(".jpg") || file.name.ends_with(".ogg");
        zip_set_file_compression(zip.get(), uint64_t(index), compress && !isPacked ? ZIP_CM_DEFLATE : ZIP_CM_STORE, 9);
        constexpr uint16_t FIRST_DAY = 1 << 5 | 1;  // of 1980
        zip_file_set_dostime(zip.get(), uint64_t(index), 0, FIRST_DAY, 0);
    }
    if (zip_close(zip.get()) != 0) fail(zip_strerror(zip.get()));
    (void)zip.release();

    zip_stat_t facts;
    std::string bytes;
    if (zip_source_stat(target, &facts) == 0) bytes.resize(facts.size);
    if (zip_source_open(target) != 0 || zip_source_read(target, bytes.data(), bytes.size()) != int64_t(bytes.size()))
        fail("the result can't be read");
    zip_source_close(target);
    return bytes;
}

uint32_t Crc32(std::string_view bytes, uint32_t before) {
    return uint32_t(crc32_z(before, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

}  // namespace engine
