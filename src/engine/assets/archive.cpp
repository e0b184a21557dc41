/*
 * Reads ZIP archives from a file or from memory through libzip, and writes new ones. Opening an
 * archive lists its entries and checks their total size. Read and Unpack then hold the lock and a
 * Reading, during which libzip fetches the file's bytes through ReadFile at the position at_.
 * PackArchive works without an Archive and builds the whole file in memory. Failures are reported
 * as exceptions.
 */
#include "engine/assets/archive.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zip.h>
#include <zlib.h>

#include "engine/files.h"

namespace engine {
namespace {

// Frees the error's text at the end of the scope. Text returns a copy, which may outlive it.
struct ZipError : zip_error_t {
    ZipError() { zip_error_init(this); }
    ~ZipError() { zip_error_fini(this); }
    std::string Text() { return zip_error_strerror(this); }
};

}  // namespace

std::shared_ptr<Archive> Archive::Open(const std::string& path, const std::string& name) {
    // The constructor is private, so std::make_shared can't call it.
    std::shared_ptr<Archive> archive(new Archive(name));
    archive->path_ = path;
    // libzip reads the archive's directory while it opens it, so the descriptor must be there
    // until Open is done. No lock is needed, as nobody else has the archive yet.
    Reading reading(*archive);
    ZipError error;
    auto read = [](void* state, void* data, zip_uint64_t length, zip_source_cmd_t command) {
        return zip_int64_t(ReadFile(state, data, length, command));
    };
    // The source keeps a plain pointer to the archive. That works because the destructor of the
    // archive discards zip_, and the source with it.
    zip_source_t* source = zip_source_function_create(read, archive.get(), &error);
    if (!source) archive->Fail(error.Text());
    archive->Open(source);
    return archive;
}

// The callback through which libzip reads the archive's file. Its commands to open and close the file don't touch
// descriptor_, which a Reading opens for each access.
int64_t Archive::ReadFile(void* state, void* data, uint64_t length, int command) {
    auto& archive = *static_cast<Archive*>(state);
    struct stat facts;
    switch (command) {
        case ZIP_SOURCE_OPEN:
            archive.at_ = 0;
            return 0;
        case ZIP_SOURCE_READ: {
            // The position comes from at_, because each Reading opens a new descriptor that starts
            // at 0. At the end of the file, pread gives 0; on failure it gives -1, which leaves
            // at_ unchanged.
            const ssize_t read = pread(archive.descriptor_, data, length, archive.at_);
            archive.at_ += std::max<ssize_t>(read, 0);
            return read;
        }
        case ZIP_SOURCE_SEEK:
        case ZIP_SOURCE_STAT:
            if (fstat(archive.descriptor_, &facts) != 0) return -1;
            if (command == ZIP_SOURCE_SEEK) {
                // `data` holds an offset and what it is relative to. An offset of -22 from the end
                // of a file of 1000 bytes gives 978. A target outside the file gives a negative
                // result.
                const int64_t to = zip_source_seek_compute_offset(uint64_t(archive.at_), uint64_t(facts.st_size), data,
                                                                  length, nullptr);
                if (to < 0) return -1;
                archive.at_ = to;
                return 0;
            }
            zip_stat_init(static_cast<zip_stat_t*>(data));
            static_cast<zip_stat_t*>(data)->size = uint64_t(facts.st_size);
            // Tells libzip that only the size is filled in.
            static_cast<zip_stat_t*>(data)->valid = ZIP_STAT_SIZE;
            return sizeof(zip_stat_t);
        case ZIP_SOURCE_TELL:
            return archive.at_;
        case ZIP_SOURCE_ERROR: {
            // libzip expects two ints here: its own error code and that of the system.
            const int error[2] = {ZIP_ER_READ, errno};
            memcpy(data, error, sizeof error);
            return sizeof error;
        }
        case ZIP_SOURCE_SUPPORTS:
            return zip_source_make_command_bitmap(ZIP_SOURCE_OPEN, ZIP_SOURCE_READ, ZIP_SOURCE_CLOSE, ZIP_SOURCE_STAT,
                                                  ZIP_SOURCE_ERROR, ZIP_SOURCE_FREE, ZIP_SOURCE_SEEK, ZIP_SOURCE_TELL,
                                                  ZIP_SOURCE_SUPPORTS, -1);
        // Closing and freeing end up here: the descriptor belongs to a Reading, and the state is
        // the archive itself.
        default:
            return 0;
    }
}

// An archive in memory needs no descriptor. There may be only one Reading at a time, since all of
// them share descriptor_. If opening fails, the destructor doesn't run, but descriptor_ is
// negative and nothing has to be closed.
Archive::Reading::Reading(Archive& from) : archive(from) {
    if (archive.path_.empty()) return;
    archive.descriptor_ = open(archive.path_.c_str(), O_RDONLY | O_CLOEXEC);
    if (archive.descriptor_ < 0) archive.Fail(std::generic_category().message(errno));
}

Archive::Reading::~Reading() {
    if (archive.descriptor_ >= 0) close(std::exchange(archive.descriptor_, -1));
}

bool Archive::IsThere() const {
    return path_.empty() || access(path_.c_str(), R_OK) == 0;
}

std::shared_ptr<Archive> Archive::FromBytes(std::string bytes, std::string name) {
    std::shared_ptr<Archive> archive(new Archive(std::move(name)));
    archive->bytes_ = std::move(bytes);
    ZipError error;
    // The 0 means that libzip neither copies nor frees the bytes, so bytes_ must stay unchanged as
    // long as zip_ is open.
    zip_source_t* source = zip_source_buffer_create(archive->bytes_.data(), archive->bytes_.size(), 0, &error);
    if (!source) archive->Fail(error.Text());
    archive->Open(source);
    return archive;
}

void Archive::Open(zip_source_t* source) {
    ZipError error;
    zip_ = zip_open_from_source(source, ZIP_RDONLY, &error);
    if (!zip_) {
        // libzip takes over the source only when opening succeeds. From then on, zip_ frees it,
        // also when one of the checks below throws.
        zip_source_free(source);
        Fail(error.Text());
    }
    // Against zip bombs: a small archive can unpack to more than fits into memory.
    constexpr uint64_t MOST_BYTES = 1 << 30;
    uint64_t size = 0;
    const auto count = uint64_t(zip_get_num_entries(zip_, 0));
    files_.reserve(count);
    for (uint64_t i = 0; i < count; ++i) {
        zip_stat_t facts;
        if (zip_stat_index(zip_, i, 0, &facts) != 0) Fail(zip_strerror(zip_));
        // Testing the single size first keeps the sum from overflowing: both summands are at most
        // 1 << 30.
        if (facts.size > MOST_BYTES || (size += facts.size) > MOST_BYTES) Fail("it is too large when it is unpacked");
        files_.emplace_back(facts.name);
    }
}

Archive::~Archive() {
    // Closes without writing. The members still exist at this point, so libzip can still use
    // bytes_ or call ReadFile.
    if (zip_) zip_discard(zip_);
}

void Archive::Fail(const std::string& what) const {
    throw std::runtime_error(name_ + " can't be read: " + what);
}

std::string Archive::Read(size_t file) {
    std::lock_guard guard(lock_);
    // The order of these locals matters: the entry is closed first, then the descriptor, and the
    // lock is released last.
    Reading reading(*this);
    const std::string& name = files_.at(file);
    zip_stat_t facts;
    if (zip_stat_index(zip_, file, 0, &facts) != 0) Fail(name + ": " + zip_strerror(zip_));
    std::unique_ptr<zip_file_t, decltype(&zip_fclose)> opened(zip_fopen_index(zip_, file, 0), &zip_fclose);
    if (!opened) Fail(name + ": " + zip_strerror(zip_));

    // The size in the archive may be false, so the buffer only grows with the bytes that really come.
    constexpr size_t STEP = 16 << 20;
    std::string bytes;
    while (bytes.size() < facts.size) {
        const size_t start = bytes.size();
        // For a file of 40 MiB, the buffer grows to 16, 32 and 40 MiB. If fewer bytes come than
        // asked for, it shrinks to them and the next round goes on from there.
        bytes.resize(std::min(facts.size, start + STEP));
        const zip_int64_t read = zip_fread(opened.get(), bytes.data() + start, bytes.size() - start);
        // A result of 0 means that the data ended before the stated size.
        if (read <= 0) Fail(name + ": " + (read ? zip_error_strerror(zip_file_get_error(opened.get())) : "it is cut"));
        bytes.resize(start + size_t(read));
    }
    // libzip compares the checksum only when it reaches the end of the file.
    char past;
    // A further byte fails here too, as the file is then longer than stated.
    if (zip_fread(opened.get(), &past, 1) != 0) Fail(name + ": its checksum doesn't fit");
    return bytes;
}

void Archive::Unpack(const std::string& path) {
    if (files_.empty()) return Files::Write(path, PackArchive({}));
    std::lock_guard guard(lock_);
    Reading reading(*this);
    int code = 0;
    std::unique_ptr<zip_t, decltype(&zip_discard)> target(zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code),
                                                          &zip_discard);
    auto fail = [&] { Fail("unpacking it failed: " + std::string(target ? zip_strerror(target.get()) : "no file")); };
    if (!target) fail();
    for (uint64_t i = 0; i < files_.size(); ++i) {
        // ZIP_FL_RECOMPRESS makes the source deliver unpacked data instead of the compressed
        // bytes. It is read only in zip_close, so the lock and the Reading must last until then.
        zip_source_t* file = zip_source_zip(target.get(), zip_, i, ZIP_FL_RECOMPRESS, 0, -1);
        if (!file) fail();
        // The source passes to the target only on success. A name that occurs twice makes this
        // fail.
        if (zip_file_add(target.get(), files_[i].c_str(), file, ZIP_FL_ENC_UTF_8) < 0) {
            zip_source_free(file);
            fail();
        }
        // The target starts empty and gets its entries in order, so both archives use the same
        // index.
        zip_set_file_compression(target.get(), i, ZIP_CM_STORE, 0);
    }
    // Does the actual writing. On success it also frees the target, which must then be released
    // below so that it isn't freed twice. On failure the target still exists and is discarded.
    if (zip_close(target.get()) != 0) fail();
    (void)target.release();
}

std::string PackArchive(const std::vector<ArchiveFile>& files, bool compress) {
    // libzip reads empty archives, but doesn't write them.
    if (files.empty()) return "PK\5\6" + std::string(18, '\0');
    ZipError error;
    auto fail = [&](const std::string& what) { throw std::runtime_error("Packing files failed: " + what); };
    zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, &error);
    if (!target) fail(error.Text());
    // zip_close gives up one reference to the target. This second one keeps the finished bytes
    // readable afterwards.
    zip_source_keep(target);
    std::unique_ptr<zip_source_t, decltype(&zip_source_free)> kept(target, &zip_source_free);
    std::unique_ptr<zip_t, decltype(&zip_discard)> zip(zip_open_from_source(target, ZIP_TRUNCATE, &error),
                                                       &zip_discard);
    if (!zip) fail(error.Text());

    for (const ArchiveFile& file : files) {
        // The source refers to the bytes in `files` without a copy, and they are read only in
        // zip_close.
        zip_source_t* source = zip_source_buffer(zip.get(), file.bytes.data(), file.bytes.size(), 0);
        const zip_int64_t index = zip_file_add(zip.get(), file.name.c_str(), source, ZIP_FL_ENC_UTF_8);
        if (index < 0) {
            zip_source_free(source);
            fail(file.name + ": " + zip_strerror(zip.get()));
        }
        const bool isPacked = file.name.ends_with(".png") || file.name.ends_with(".jpg") || file.name.ends_with(".ogg");
        zip_set_file_compression(zip.get(), uint64_t(index), compress && !isPacked ? ZIP_CM_DEFLATE : ZIP_CM_STORE, 9);
        // In a DOS date, the day takes the bits from 0, the month those from 5 and the years since
        // 1980 those from 9. Month 1 and day 1 give 32 + 1 = 33.
        constexpr uint16_t FIRST_DAY = 1 << 5 | 1;  // January 1, 1980; fixed, so that equal files give equal bytes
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

// While libzip 1.7 opens its first archive, other threads may get archives that they can't write. So that happens here,
// before there are other threads.
static const bool IS_READY = (PackArchive({{"first", ""}}), true);

// Can go through data in pieces: Crc32("b", Crc32("a")) equals Crc32("ab"). crc32_z takes the
// length as a size_t, so long data isn't cut to 32 bits.
uint32_t Crc32(std::string_view bytes, uint32_t before) {
    return uint32_t(crc32_z(before, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

}  // namespace engine
