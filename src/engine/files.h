// Whole files on the device.
#pragma once

#include "base/common.h"

namespace engine::Files {

bool Exists(const std::string& path);
std::string Read(const std::string& path);  // fails with the path and the reason
// Whatever happens meanwhile, the file holds either all of the new bytes or all of the old ones. Makes its folder.
void Write(const std::string& path, std::string_view bytes);
// Paths below the folder, in ascending order, of the files whose names end like that (".bin"). A folder that isn't
// there has none.
std::vector<std::string> List(const std::string& folder, std::string_view ending, bool withSubfolders = false);

// Where the path leads when that is inside the folder, in which paths that begin nowhere begin. For what comes from
// outside.
std::optional<std::string> Below(const std::string& folder, const std::string& path);
// The same for what the client keeps on the device or ships with. Fails for other places.
std::string Own(const std::string& path);

}  // namespace engine::Files
