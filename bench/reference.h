// For benchmarks that compare our records with classes of Protocol Buffers for the same data.
#pragma once

#include <google/protobuf/message.h>
#include <malloc.h>

#include "base/schema.h"

namespace bench {

// Copies all fields, by name; throws if `reference` lacks one. For a field that can hold records of different classes,
// `reference` has a oneof with a member for each class.
void CopyTo(google::protobuf::Message& reference, const base::Record& record);

// The bytes that the result of `make` takes in memory.
template <class Make>
double MemoryOf(Make make) {
    size_t before = mallinfo2().uordblks;
    auto made = make();
    return double(mallinfo2().uordblks - before);
}

}  // namespace bench
