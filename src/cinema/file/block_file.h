// The binary format of cinema files: nested blocks. Each begins with its length, so that an older client can skip what
// a newer version has added.
#pragma once

#include "cinema/file/stream_data.h"

namespace Cinema {

// Throws with a text that says what is wrong. The record keeps what was read until then.
void ReadBlock(std::string_view bytes, StreamDataBase& record);
// Writes the latest version of the layout.
std::string WriteBlock(const StreamDataBase& record);
// Compares type and content, whatever the order of records in their lists. Ignores the curves and `mUsedOriginValue` of
// key values, the cinema's resources and its user data.
bool AreEqual(const StreamDataBase& a, const StreamDataBase& b);

}  // namespace Cinema
