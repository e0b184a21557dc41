// The same data in the classes of Protocol Buffers, to measure ours against.
#pragma once

#include <google/protobuf/message.h>
#include <malloc.h>

#include "base/schema.h"

namespace bench {

// Copies the fields that both know, by name. A field of ours that holds any record becomes the member of a oneof.
void CopyTo(google::protobuf::Message& reference, const base::Record& record);

// What `make` leaves allocated, in bytes, while its result lives.
template <class Make>
double MemoryOf(Make make) {
    size_t before = mallinfo2().uordblks;
    auto made = make();
    return double(mallinfo2().uordblks - before);
}

}  // namespace bench
