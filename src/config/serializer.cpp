#include "config/serializer.h"

namespace {
constexpr int32_t MISSING_TEXT = -1;
}

void WriteSerializer::Mount(std::vector<uint32_t>& values) {
    writer_.WriteInt(int32_t(values.size()));
    for (uint32_t value : values) writer_.WriteVariable(value);
}

void WriteSerializer::Mount(std::span<ISerialiable* const> records) {
    writer_.WriteInt(int32_t(records.size()));
    for (auto* record : records) record->Serialize(*this);
}

void WriteSerializer::Mount(base::Text& value) {
    writer_.WriteInt(value.IsNull() ? MISSING_TEXT : int32_t(value.size()));
    writer_.WriteRawBytes(value);
}

// The list grows by single elements, so that a wrong count fails at the end of the data instead of allocating memory.
void ReadSerializer::Mount(std::vector<uint32_t>& values) {
    int32_t count = reader_.ReadInt();
    if (count < 0) throw CodedStreamError("NegativeSize");
    values.clear();
    while (count-- > 0) values.push_back(reader_.ReadVariable());
}

void ReadSerializer::Mount(std::span<ISerialiable* const> records) {
    int32_t count = reader_.ReadInt();
    if (count < 0 || size_t(count) > records.size()) throw CodedStreamError("More records than there is room for");
    for (auto* record : records.first(size_t(count))) record->Serialize(*this);
}

void ReadSerializer::Mount(base::Text& value) {
    int32_t length = reader_.ReadInt();
    if (length == MISSING_TEXT)
        value = nullptr;
    else
        value = reader_.ReadText(uint32_t(length));
}
