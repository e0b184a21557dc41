#include "base/memory.h"

#include <malloc.h>

namespace base {

void KeepFreedMemory() {
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 16 << 20);  // larger blocks still go back to the system when they are freed
    mallopt(M_TRIM_THRESHOLD, 128 << 20);
#endif
}

}  // namespace base
