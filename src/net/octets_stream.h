// Octets with a read position, and the functions that write and read values in the wire format.
#pragma once

#include "base/shared.h"
#include "net/octets.h"

namespace Vortel::IO {
class Protocol;
}

namespace Vortel::Common {

class MarshalData;

// Thrown for input that is malformed or ends too early.
class MarshalException : public std::runtime_error {
public:
    MarshalException() : std::runtime_error("not enough bytes") {}
    using std::runtime_error::runtime_error;
};

// Values are big-endian, without padding. Floating-point numbers are sent as whole millionths, in 64 bits.
class OctetsStream : public Octets {
public:
    static constexpr int32_t MAXSPARE = 16384;

    OctetsStream() = default;
    explicit OctetsStream(int32_t size) : Octets(size) {}
    explicit OctetsStream(const Octets& o) : Octets(o) {}
    static OctetsStream wrap(Octets& o);  // takes over the content and leaves `o` empty

    int32_t position() const { return pos_; }
    int32_t position(int32_t p);
    int32_t remain() const { return size() - pos_; }
    bool eos() const { return pos_ >= size(); }

    // For input that may be incomplete: Begin marks the position, Rollback returns to it after a failed read, and
    // Commit confirms a successful one.
    OctetsStream& Begin();
    OctetsStream& Rollback();
    OctetsStream& Commit();  // also discards the bytes read so far, once there are MAXSPARE of them

    bool Equals(const OctetsStream& rhs) const { return CompareTo(rhs) == 0; }
    bool Equals(const Octets&) const { return false; }  // the classes differ

    // Writing: appends to the end.
    template <std::integral T>
    OctetsStream& marshal(T x);
    OctetsStream& marshal(double x);
    OctetsStream& marshal(float x);
    OctetsStream& compact_uint32(uint32_t x);
    OctetsStream& compact_sint32(int32_t x);
    // Strings and octets can be null: a presence byte comes first, then length and bytes.
    OctetsStream& marshal(std::nullopt_t);
    OctetsStream& marshal(const Octets& o) { return marshal(true).push(o); }
    OctetsStream& marshal(std::string_view str) { return marshal(true).push(str); }
    OctetsStream& marshal(std::string_view str, std::string_view charset) { return marshal(true).push(str, charset); }
    // Records can be null, too. The presence byte is followed by the class number, the serial if the record is a
    // message, and the fields.
    OctetsStream& marshal(const MarshalData* data);
    // Strings and octets without the presence byte.
    OctetsStream& push(Bytes bytes);
    OctetsStream& push(std::string_view str);
    OctetsStream& push(std::string_view str, std::string_view charset);

    // Reading: from the read position on.
    uint8_t unmarshal_byte() { return Fixed<uint8_t>(); }
    int8_t unmarshal_sbyte() { return Fixed<int8_t>(); }
    bool unmarshal_bool() { return Fixed<uint8_t>() == 1; }
    int16_t unmarshal_short() { return Fixed<int16_t>(); }
    uint16_t unmarshal_ushort() { return Fixed<uint16_t>(); }
    int32_t unmarshal_int() { return Fixed<int32_t>(); }
    uint32_t unmarshal_uint() { return Fixed<uint32_t>(); }
    int64_t unmarshal_long() { return Fixed<int64_t>(); }
    uint64_t unmarshal_ulong() { return Fixed<uint64_t>(); }
    float unmarshal_float() { return static_cast<float>(Fixed<int64_t>()) / 1'000'000.0f; }
    double unmarshal_double() { return static_cast<double>(Fixed<int64_t>()) / 1'000'000.0; }
    uint32_t uncompact_uint32();
    int32_t uncompact_sint32();
    bool unmarshal_presence() { return Fixed<uint8_t>() != 0; }
    std::optional<Octets> unmarshal_Octets();
    std::optional<std::string> unmarshal_String();
    OctetsStream& unmarshal(Octets& os);
    std::string popString();
    std::string popString(std::string_view charset);
    base::Shared<MarshalData> unmarshal_MarshalData();
    base::Shared<IO::Protocol> unmarshal_Protocol();
    // Read into the given object, ignoring the class number, and return it. If it is null, they create one. If null was
    // sent, they return null.
    base::Shared<MarshalData> unmarshal(base::Shared<MarshalData> data);
    base::Shared<IO::Protocol> unmarshal(base::Shared<IO::Protocol> protocol);
    // Return the next bytes without copying them, valid until the stream changes. PopBytes reads a length prefix first.
    Bytes PopBytes();
    const uint8_t* Take(uint32_t size);

    template <class T>
    static T Swapped(T x);

private:
    template <class T>
    void Put(T x);
    template <class T>
    T Peek() const;
    template <class T>
    T Fixed();
    void Need(uint32_t size) const;
    [[noreturn]] static void ThrowTooShort();

    int32_t pos_ = 0;
    int32_t tranpos_ = 0;
};

template <class T>
T OctetsStream::Swapped(T x) {
    static_assert(std::endian::native == std::endian::little);
    if constexpr (sizeof(T) == 1) return x;
    if constexpr (sizeof(T) == 2) return static_cast<T>(__builtin_bswap16(x));
    if constexpr (sizeof(T) == 4) return static_cast<T>(__builtin_bswap32(x));
    if constexpr (sizeof(T) == 8) return static_cast<T>(__builtin_bswap64(x));
}

template <class T>
void OctetsStream::Put(T x) {
    x = Swapped(x);
    memcpy(Extend(sizeof x), &x, sizeof x);
}

inline void OctetsStream::Need(uint32_t size) const {
    if (static_cast<int64_t>(size) > remain()) [[unlikely]]
        ThrowTooShort();
}

template <class T>
T OctetsStream::Peek() const {
    Need(sizeof(T));
    T x;
    memcpy(&x, data() + pos_, sizeof x);
    return Swapped(x);
}

template <class T>
T OctetsStream::Fixed() {
    T x = Peek<T>();
    pos_ += sizeof(T);
    return x;
}

template <std::integral T>
OctetsStream& OctetsStream::marshal(T x) {
    if constexpr (std::is_same_v<T, bool>)
        Put<uint8_t>(x);
    else
        Put(x);
    return *this;
}

inline OctetsStream& OctetsStream::marshal(std::nullopt_t) {
    return marshal(false);
}

inline OctetsStream& OctetsStream::marshal(double x) {
    double millionths = x * 1'000'000.0;
    bool fits = std::abs(millionths) < 0x1p63;
    return marshal(fits ? static_cast<int64_t>(millionths) : std::numeric_limits<int64_t>::min());
}

inline OctetsStream& OctetsStream::marshal(float x) {
    float millionths = x * 1'000'000.0f;
    bool fits = std::abs(millionths) < 0x1p63f;
    return marshal(fits ? static_cast<int64_t>(millionths) : std::numeric_limits<int64_t>::min());
}

inline OctetsStream& OctetsStream::compact_uint32(uint32_t x) {
    if (x < 0x40) return marshal(static_cast<uint8_t>(x));
    if (x < 0x4000) return marshal(static_cast<uint16_t>(x | 0x8000));
    if (x < 0x20000000) return marshal(x | 0xC0000000);
    return marshal(uint8_t{0xE0}).marshal(x);
}

// The bit after the length prefix is the sign, and the magnitude follows.
inline OctetsStream& OctetsStream::compact_sint32(int32_t x) {
    bool negative = x < 0;
    uint32_t n = negative ? 0u - static_cast<uint32_t>(x) : static_cast<uint32_t>(x);
    if (n < 0x40) return marshal(static_cast<uint8_t>(n | (negative ? 0x40 : 0)));
    if (n < 0x2000) return marshal(static_cast<uint16_t>(n | (negative ? 0xA000 : 0x8000)));
    if (n < 0x10000000) return marshal(n | (negative ? 0xD0000000 : 0xC0000000));
    return marshal(static_cast<uint8_t>(negative ? 0xF0 : 0xE0)).marshal(n);
}

inline uint32_t OctetsStream::uncompact_uint32() {
    uint8_t first = Peek<uint8_t>();
    if (first < 0x80) return Fixed<uint8_t>();
    if (first < 0xC0) return Fixed<uint16_t>() & 0x3FFF;
    if (first < 0xE0) return Fixed<uint32_t>() & 0x1FFFFFFF;
    ++pos_;
    return Fixed<uint32_t>();
}

inline int32_t OctetsStream::uncompact_sint32() {
    uint8_t first = Peek<uint8_t>();
    uint32_t n;
    bool negative;
    if (first < 0x80) {
        n = Fixed<uint8_t>() & 0x3F;
        negative = first & 0x40;
    } else if (first < 0xC0) {
        n = Fixed<uint16_t>() & 0x1FFF;
        negative = first & 0x20;
    } else {
        negative = first & 0x10;
        if (first < 0xE0) {
            n = Fixed<uint32_t>() & 0x0FFFFFFF;
        } else {
            ++pos_;
            n = Fixed<uint32_t>();
        }
    }
    return static_cast<int32_t>(negative ? 0u - n : n);
}

inline OctetsStream& OctetsStream::push(Bytes bytes) {
    compact_uint32(static_cast<uint32_t>(bytes.size()));
    insert(size(), bytes);
    return *this;
}

inline OctetsStream& OctetsStream::push(std::string_view str) {
    compact_uint32(static_cast<uint32_t>(str.size()));
    if (!str.empty()) memcpy(Extend(static_cast<int32_t>(str.size())), str.data(), str.size());
    return *this;
}

inline Octets::Bytes OctetsStream::PopBytes() {
    uint32_t length = uncompact_uint32();
    return {Take(length), length};
}

inline const uint8_t* OctetsStream::Take(uint32_t size) {
    Need(size);
    pos_ += static_cast<int32_t>(size);
    return data() + pos_ - size;
}

}  // namespace Vortel::Common
