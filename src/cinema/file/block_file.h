// The bytes of cinema files: blocks in blocks. Each says how long it is, so that an older client passes over what a
// newer one has added.
#pragma once

#include "cinema/file/stream_data.h"

namespace Cinema {

// Fails with a text that says what is wrong. What was read by then stays in the record.
void ReadBlock(std::string_view bytes, StreamDataBase& record);
// In the latest layout.
std::string WriteBlock(const StreamDataBase& record);
// Whether records are of one kind and play the same; lists may have their records in any order. How values move on to
// the next key doesn't count, nor do resources and the game's own data.
bool AreEqual(const StreamDataBase& a, const StreamDataBase& b);

}  // namespace Cinema
