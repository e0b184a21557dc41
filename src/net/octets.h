// The network library's growable byte buffer.
#pragma once

#include "base/common.h"

namespace Vortel::Common {

class OctetsStream;

// The bytes between the size and the capacity are spare. They keep what was written to them until the buffer grows;
// unwritten ones read as zero. Positions and lengths that are out of range throw std::out_of_range and change nothing.
class Octets {
public:
    using Bytes = std::span<const uint8_t>;  // an Octets converts to it

    static constexpr int32_t DEFAULT_SIZE = 128;

    Octets() = default;                                    // empty, capacity DEFAULT_SIZE
    explicit Octets(int32_t size);                         // empty, capacity at least `size`
    explicit Octets(Bytes rhs);                            // a copy
    explicit Octets(std::string_view str);                 // encoded as set by setDefaultCharset
    Octets(Bytes rhs, int32_t pos, int32_t size);          // a copy of a part
    Octets(const Octets& rhs, int32_t pos, int32_t size);  // the same; the part may include spare bytes of rhs
    Octets(const Octets& rhs);
    Octets(Octets&& rhs) noexcept { swap(rhs); }
    Octets& operator=(const Octets& rhs) { return this == &rhs ? *this : replace(Bytes(rhs)); }
    Octets& operator=(Octets&& rhs) noexcept;
    ~Octets() { Release(); }

    // Uses the caller's array as the buffer until it has to grow. The array must outlive that use.
    static Octets wrap(std::span<uint8_t> bytes, int32_t length);
    static Octets wrap(std::span<uint8_t> bytes) { return wrap(bytes, static_cast<int32_t>(bytes.size())); }
    static Octets wrap(std::string_view str, std::string_view encoding);

    int32_t size() const { return count_; }
    int32_t capacity() const { return buffer_ ? capacity_ : DEFAULT_SIZE; }
    bool empty() const { return count_ == 0; }
    const uint8_t* data() const { return buffer_; }
    uint8_t* data() { return buffer_; }
    const uint8_t* begin() const { return buffer_; }
    uint8_t* begin() { return buffer_; }
    const uint8_t* end() const { return buffer_ + count_; }
    uint8_t* end() { return buffer_ + count_; }

    Octets& reserve(int32_t size);  // grows the capacity, if needed, to a power of two, at least 16
    Octets& resize(int32_t size);   // spare bytes that become content keep their values
    Octets& clear();
    Octets& swap(Octets& rhs) noexcept;
    Octets& replace(Bytes data);
    Octets& replace(Bytes data, int32_t pos, int32_t size);
    Octets& replace(const Octets& data, int32_t pos, int32_t size) { return replace(data.Storage(), pos, size); }
    Octets& push_back(uint8_t data);
    Octets& erase(int32_t from, int32_t to);
    Octets& insert(int32_t from, Bytes data);
    Octets& insert(int32_t from, Bytes data, int32_t pos, int32_t size);
    Octets& insert(int32_t from, const Octets& data, int32_t pos, int32_t size) {
        return insert(from, data.Storage(), pos, size);
    }
    // Appends `size` uninitialised bytes and returns the first of them. The caller must write them, or cut them off
    // again with resize.
    uint8_t* Extend(int32_t size);

    Octets Clone() const { return *this; }
    // By length first, then by the first byte that differs.
    int32_t CompareTo(const Octets& rhs) const;
    bool Equals(const Octets& rhs) const { return CompareTo(rhs) == 0; }
    bool Equals(const OctetsStream&) const { return false; }  // the classes differ
    int32_t GetHashCode() const;
    std::string ToString() const;  // lower-case hexadecimal
    std::string dump() const;      // decimal, with a space after each byte

    std::vector<uint8_t> getBytes() const { return {begin(), end()}; }
    std::span<uint8_t> array();  // the whole buffer, with its spare bytes
    uint8_t getByte(int32_t pos) const;
    void setByte(int32_t pos, uint8_t b);

    // Strings are UTF-8 in parameters and results. In the buffer they have the given encoding, "UTF-8" or "UTF-16LE",
    // or else the default one. Malformed bytes are read as U+FFFD.
    std::string getString() const;
    std::string getString(int32_t pos, int32_t len) const;
    std::string getString(std::string_view encoding) const;
    std::string getString(int32_t pos, int32_t len, std::string_view encoding) const;
    std::string getUTF8String() const;
    Octets& setString(std::string_view str);
    static void setDefaultCharset(std::string_view name);

private:
    static int32_t Roundup(int64_t size);
    void Reallocate(int32_t capacity);
    void Release();
    void Grow(int64_t size);
    void SettleSpare() const;
    Bytes Storage() const;

    uint8_t* buffer_ = nullptr;  // null until it is needed
    int32_t count_ = 0;
    int32_t capacity_ = 0;
    mutable int32_t written_ = 0;  // bytes from max(written_, count_) on are uninitialised
    bool owned_ = true;
};

inline uint8_t* Octets::Extend(int32_t size) {
    if (size > capacity_ - count_) [[unlikely]]
        Grow(static_cast<int64_t>(count_) + size);
    uint8_t* end = buffer_ + count_;
    count_ += size;
    return end;
}

inline Octets& Octets::push_back(uint8_t data) {
    *Extend(1) = data;
    return *this;
}

inline Octets& Octets::clear() {
    written_ = std::max(written_, count_);
    count_ = 0;
    return *this;
}

}  // namespace Vortel::Common
