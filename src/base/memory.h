// Settings of the memory allocator.
#pragma once

namespace base {

// Lets the process keep freed memory instead of returning it to the system: each frame needs again what the last one
// freed, and getting it from the system costs more than most work in a frame.
void KeepFreedMemory();

}  // namespace base
