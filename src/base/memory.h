// How the process deals with the system's memory.
#pragma once

namespace base {

// What is freed stays with the process: each frame needs again what the last one gave back, and getting it from the
// system costs more than most work in a frame.
void KeepFreedMemory();

}  // namespace base
