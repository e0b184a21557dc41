/*
 * Reads, replaces and lists whole files, and decides whether a path leads into a folder. Write
 * puts the bytes into a temporary file beside the target, flushes it and renames it over the
 * target, so its steps depend on their order. Failed system calls end in Fail, which takes the
 * reason from errno, so nothing may change errno in between. Own builds on Below and adds a check
 * of the data folder that looks at the text of the path alone.
 */
#include "engine/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <system_error>

#include "engine/engine.h"

namespace engine::Files {
namespace {

namespace fs = std::filesystem;

[[noreturn]] void Fail(const char* what, const std::string& path) {
    throw std::runtime_error(std::string("Can't ") + what + " " + path + ": " + std::generic_category().message(errno));
}

// Closes the file at the end of the scope. A negative number stands for a failed open and is left
// alone. It must not be copied, since each copy would close the same number.
struct Descriptor {
    int number;
    ~Descriptor() {
        if (number >= 0) close(number);
    }
};

void WriteAll(int file, std::string_view bytes, const std::string& path) {
    while (!bytes.empty()) {
        // The system may take fewer bytes than offered: if 4 of 10 are written, the next round
        // offers the remaining 6.
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) Fail("write", path);
        bytes.remove_prefix(size_t(written));
    }
}

}  // namespace

bool Exists(const std::string& path) {
    std::error_code ignored;
    return fs::exists(path, ignored);
}

std::string Read(const std::string& path) {
    // Streams needn't set errno when they fail, so a value left by an earlier call could be
    // reported as the reason.
    errno = 0;
    std::ifstream file(path, std::ios::binary);
    // Opening a folder as a stream can succeed, so folders are ruled out separately.
    if (!file || fs::is_directory(path)) Fail("read", path);
    std::string bytes(std::istreambuf_iterator<char>(file), {});
    if (file.bad()) Fail("read", path);
    return bytes;
}

void Write(const std::string& path, std::string_view bytes, Readers readers) {
    fs::path folder = fs::path(path).parent_path();
    // A bare name such as "a.bin" has an empty parent, which could be neither created nor opened
    // below.
    if (folder.empty()) folder = ".";
    fs::create_directories(folder);

    std::string newPath = path + ".new.XXXXXX";  // unique: other clients may write the same file meanwhile
    // The X's are replaced inside newPath itself, so it names the real file from here on. The file
    // starts out readable by its owner alone, which is why only Readers::All needs another step.
    Descriptor file{mkostemp(newPath.data(), O_CLOEXEC)};
    if (file.number < 0) Fail("write", newPath);
    try {
        if (readers == Readers::All) fchmod(file.number, 0644);
        WriteAll(file.number, bytes, newPath);
        // Without this flush before the rename, a power failure could leave the final name on a
        // file whose bytes never reached the disk.
        if (fsync(file.number) != 0) Fail("write", newPath);
        if (rename(newPath.c_str(), path.c_str()) != 0) Fail("replace", path);
    } catch (...) {
        unlink(newPath.c_str());
        throw;
    }
    // The rename survives a power failure only once the folder is written, too.
    Descriptor place{open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)};
    if (place.number >= 0) fsync(place.number);
}

std::vector<std::string> List(const std::string& folder, std::string_view ending, bool withSubfolders) {
    std::vector<std::string> paths;
    if (!fs::is_directory(folder)) return paths;
    for (auto at = fs::recursive_directory_iterator(folder); at != fs::recursive_directory_iterator(); ++at) {
        // The iterator forgets this setting when it advances, so it is made anew for each entry.
        if (!withSubfolders) at.disable_recursion_pending();
        if (at->is_regular_file() && at->path().filename().string().ends_with(ending))
            paths.push_back(at->path().lexically_relative(folder).generic_string());
    }
    std::sort(paths.begin(), paths.end());
    return paths;
}

std::optional<std::string> Below(const std::string& folder, const std::string& path) {
    std::error_code error;
    const fs::path root = folder.empty() ? fs::path() : fs::weakly_canonical(folder, error);
    const fs::path place = fs::weakly_canonical(root / path, error);  // links are followed
    // System calls end a path at a null character, so they would open another file than the one
    // checked here.
    if (root.empty() || error || path.find('\0') != path.npos) return std::nullopt;
    // Whole path components are compared: from /a/b, the place /a/b/c gives "c", but /a/bc gives
    // "../bc" and is refused, though its text begins like the folder.
    const fs::path inside = place.lexically_relative(root);
    if (inside.empty() || *inside.begin() == "..") return std::nullopt;
    return place.string();
}

std::string Own(const std::string& path) {
    Host& host = Current().GetHost();
    for (const std::string& folder : {host.WritableFolder(), host.DataFolder()})
        if (auto place = Below(folder, path)) return *place;
    // Links in the data folder may lead out of it, so a path in it is also accepted without following them.
    std::error_code error;
    // This resolves ".." in the text, so a path can't pass by merely beginning with the data
    // folder. A relative path stays relative, has no relation to the absolute folder and is
    // refused.
    const fs::path place = fs::path(path).lexically_normal();
    const fs::path inside = place.lexically_relative(fs::absolute(host.DataFolder(), error).lexically_normal());
    if (!inside.empty() && *inside.begin() != ".." && path.find('\0') == path.npos) return place.string();
    throw std::invalid_argument(path + " is none of the client's own places");
}

}  // namespace engine::Files
