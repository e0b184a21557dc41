// Reads and writes whole files on the device.
#pragma once

#include "base/common.h"

namespace engine::Files {

bool Exists(const std::string& path);
std::string Read(const std::string& path);  // fails with the path and the reason
// Replaces the file in one step: even after a crash, it holds either all of the new bytes or all of the old ones.
// Creates the folder if necessary. Other users of the machine can read the file only with Readers::All, which is for
// tools whose files are served.
enum class Readers { Owner, All };
void Write(const std::string& path, std::string_view bytes, Readers readers = Readers::Owner);
// The files in the folder whose names end with `ending`, such as ".bin", as sorted paths relative to the folder. None
// if the folder doesn't exist.
std::vector<std::string> List(const std::string& folder, std::string_view ending, bool withSubfolders = false);

// The path with all links followed, if that leads into the folder; otherwise nothing. Relative paths begin in the
// folder. Meant for paths that come from outside.
std::optional<std::string> Below(const std::string& folder, const std::string& path);
// Like Below, for the client's own folders: the writable folder, and the data folder, whose links may lead out of it.
// Fails for paths that are in neither.
std::string Own(const std::string& path);

}  // namespace engine::Files
