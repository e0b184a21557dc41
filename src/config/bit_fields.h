// Records whose fields are a given number of bits wide, packed without gaps, lowest bit first.
//
//   struct Cell {
//       uint32_t kind, level;
//       static constexpr auto BIT_FIELDS = std::tuple{BitLen{&Cell::kind, 3}, BitLen{&Cell::level, 6}};
//   };
#pragma once

#include "base/common.h"

template <class Record, class Value>
struct BitLen {
    Value Record::*field;
    int length;
};
template <class Record, class Value>
BitLen(Value Record::*, int) -> BitLen<Record, Value>;

namespace BitFieldConvert {

constexpr uint32_t MaxValue(int bits) {
    return bits < 1 ? 0 : bits >= 32 ? 0xFFFFFFFF : (1u << bits) - 1;
}

// Calls visit(field, length) for the fields in their order.
template <class Record, class Visit>
constexpr void EachField(Visit visit) {
    std::apply([&](auto... marked) { (visit(marked.field, marked.length), ...); }, Record::BIT_FIELDS);
}

// The size of a packed record, in bytes.
template <class Record>
constexpr int SIZEOF() {
    int bits = 0;
    EachField<Record>([&](auto, int length) { bits += length; });
    return (bits + 7) / 8;
}

template <class Record>
std::vector<uint8_t> ToBytes(const Record& record) {
    std::vector<uint8_t> bytes(SIZEOF<Record>());
    int at = 0;
    EachField<Record>([&](auto field, int length) {
        auto value = static_cast<uint32_t>(record.*field);
        for (int bit = 0; bit < length; ++bit, ++at) bytes[at / 8] |= (value >> bit & 1) << at % 8;
    });
    return bytes;
}

template <class Record>
void FromBytes(std::span<const uint8_t> bytes, Record& record) {
    if (bytes.size() < static_cast<size_t>(SIZEOF<Record>()))
        throw std::invalid_argument("Too few bytes for a packed record");
    int at = 0;
    EachField<Record>([&](auto field, int length) {
        uint32_t value = 0;
        for (int bit = 0; bit < length; ++bit, ++at) value |= (bytes[at / 8] >> at % 8 & 1u) << bit;
        record.*field = static_cast<std::remove_reference_t<decltype(record.*field)>>(value);
    });
}

}  // namespace BitFieldConvert
