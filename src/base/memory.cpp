#include "base/memory.h"

#include <malloc.h>

namespace base {

void KeepFreedMemory() {
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 16 << 20);  // larger pieces still go back at once
    mallopt(M_TRIM_THRESHOLD, 128 << 20);
#endif
}

}  // namespace base
