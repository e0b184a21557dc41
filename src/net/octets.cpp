#include "net/octets.h"

#include <fmt/ranges.h>

#include "base/unicode.h"

namespace Vortel::Common {
namespace {

constexpr int64_t LARGEST = 1 << 30;

struct Encoding {
    std::string_view name;
    std::string (*encode)(std::string_view text);
    std::string (*decode)(std::string_view bytes);
};

std::string EncodeUtf16(std::string_view text) {
    std::string bytes;
    for (char16_t unit : base::ToUtf16(text)) {
        bytes += static_cast<char>(unit & 0xFF);
        bytes += static_cast<char>(unit >> 8);
    }
    return bytes;
}

std::string DecodeUtf16(std::string_view bytes) {
    std::u16string units;
    for (size_t i = 0; i < bytes.size(); i += 2) {
        bool whole = i + 1 < bytes.size();
        units += whole ? static_cast<char16_t>(uint8_t(bytes[i]) | uint8_t(bytes[i + 1]) << 8) : u'\xFFFD';
    }
    return base::ToUtf8(units);
}

const Encoding ENCODINGS[] = {
    {"UTF-8", [](std::string_view text) { return std::string(text); }, base::ToUtf8},
    {"UTF-16LE", EncodeUtf16, DecodeUtf16},
};

const Encoding* defaultCharset = &ENCODINGS[1];

const Encoding& FindEncoding(std::string_view name) {
    auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    for (const Encoding& encoding : ENCODINGS)
        if (std::ranges::equal(encoding.name, name, {}, lower, lower)) return encoding;
    throw std::invalid_argument("unknown text encoding '" + std::string(name) + "'");
}

std::string_view Text(Octets::Bytes bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}
Octets::Bytes Raw(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

void CheckRange(int64_t from, int64_t to, int64_t limit) {
    if (from < 0 || to < from || to > limit)
        throw std::out_of_range(fmt::format("octets {} to {} of {}", from, to, limit));
}

Octets::Bytes Part(Octets::Bytes data, int32_t pos, int32_t size) {
    CheckRange(pos, static_cast<int64_t>(pos) + size, static_cast<int64_t>(data.size()));
    return data.subspan(pos, size);
}

void Copy(uint8_t* to, Octets::Bytes from) {
    if (!from.empty()) memmove(to, from.data(), from.size());
}

}  // namespace

Octets::Octets(int32_t size) {
    Reallocate(Roundup(size));
}
Octets::Octets(Bytes rhs) : Octets(static_cast<int32_t>(std::min<size_t>(rhs.size(), LARGEST))) {
    replace(rhs);
}
Octets::Octets(std::string_view str) : Octets(Raw(defaultCharset->encode(str))) {}
Octets::Octets(Bytes rhs, int32_t pos, int32_t size) : Octets(Part(rhs, pos, size)) {}
Octets::Octets(const Octets& rhs, int32_t pos, int32_t size) : Octets(Part(rhs.Storage(), pos, size)) {}

Octets::Octets(const Octets& rhs) {
    if (!rhs.empty()) Octets(Bytes(rhs)).swap(*this);
}

Octets& Octets::operator=(Octets&& rhs) noexcept {
    if (this != &rhs) {
        Octets taken(std::move(rhs));
        swap(taken);
    }
    return *this;
}

Octets Octets::wrap(std::span<uint8_t> bytes, int32_t length) {
    CheckRange(0, length, static_cast<int64_t>(bytes.size()));
    CheckRange(0, static_cast<int64_t>(bytes.size()), LARGEST);
    Octets octets;
    octets.buffer_ = bytes.data();
    octets.count_ = length;
    octets.capacity_ = octets.written_ = static_cast<int32_t>(bytes.size());
    octets.owned_ = false;
    return octets;
}

Octets Octets::wrap(std::string_view str, std::string_view encoding) {
    std::string bytes = FindEncoding(encoding).encode(str);
    Octets octets;
    octets.Reallocate(static_cast<int32_t>(bytes.size()));
    return std::move(octets.replace(Raw(bytes)));
}

int32_t Octets::Roundup(int64_t size) {
    CheckRange(0, size, LARGEST);
    int32_t capacity = 16;
    while (capacity < size) capacity <<= 1;
    return capacity;
}

void Octets::Reallocate(int32_t capacity) {
    if (owned_) {
        void* grown = realloc(buffer_, std::max(capacity, 1));
        if (!grown) throw std::bad_alloc();
        buffer_ = static_cast<uint8_t*>(grown);
    } else {
        auto own = static_cast<uint8_t*>(malloc(std::max(capacity, 1)));
        if (!own) throw std::bad_alloc();
        Copy(own, *this);
        buffer_ = own;
        owned_ = true;
    }
    capacity_ = capacity;
    written_ = count_;  // the spare bytes lose their values, and read as 0 from now on
}

void Octets::Release() {
    if (owned_) free(buffer_);
}

void Octets::Grow(int64_t size) {
    if (size <= capacity_) return;
    Reallocate(Roundup(buffer_ ? size : std::max<int64_t>(size, DEFAULT_SIZE)));
}

void Octets::SettleSpare() const {
    int32_t known = std::max(written_, count_);
    if (known < capacity_) memset(buffer_ + known, 0, capacity_ - known);
    written_ = capacity_;
}

Octets::Bytes Octets::Storage() const {
    static constexpr uint8_t UNWRITTEN[DEFAULT_SIZE]{};
    if (!buffer_) return UNWRITTEN;
    SettleSpare();
    return {buffer_, static_cast<size_t>(capacity_)};
}

Octets& Octets::reserve(int32_t size) {
    CheckRange(0, size, LARGEST);
    Grow(size);
    return *this;
}

Octets& Octets::resize(int32_t size) {
    reserve(size);
    int32_t known = std::max(written_, count_);
    if (size > known) memset(buffer_ + known, 0, size - known);
    written_ = std::max(known, size);
    count_ = size;
    return *this;
}

Octets& Octets::swap(Octets& rhs) noexcept {
    std::swap(buffer_, rhs.buffer_);
    std::swap(count_, rhs.count_);
    std::swap(capacity_, rhs.capacity_);
    std::swap(written_, rhs.written_);
    std::swap(owned_, rhs.owned_);
    return *this;
}

Octets& Octets::replace(Bytes data) {
    CheckRange(0, static_cast<int64_t>(data.size()), LARGEST);
    int32_t size = static_cast<int32_t>(data.size());
    Grow(size);  // doesn't reallocate if `data` is a part of this buffer: that fits already
    Copy(buffer_, data);
    written_ = std::max({written_, count_, size});
    count_ = size;
    return *this;
}

Octets& Octets::replace(Bytes data, int32_t pos, int32_t size) {
    return replace(Part(data, pos, size));
}

Octets& Octets::erase(int32_t from, int32_t to) {
    CheckRange(from, to, count_);
    written_ = std::max(written_, count_);
    if (from == to) return *this;
    memmove(buffer_ + from, buffer_ + to, count_ - to);
    count_ -= to - from;
    return *this;
}

Octets& Octets::insert(int32_t from, Bytes data) {
    CheckRange(from, count_, count_);
    if (data.empty()) return *this;
    std::less<const uint8_t*> before;
    bool own = buffer_ && !before(data.data(), buffer_) && before(data.data(), buffer_ + capacity_);
    if (own) return insert(from, Octets(data));

    CheckRange(0, static_cast<int64_t>(data.size()), LARGEST);
    int32_t size = static_cast<int32_t>(data.size());
    Extend(size);
    memmove(buffer_ + from + size, buffer_ + from, count_ - size - from);
    Copy(buffer_ + from, data);
    return *this;
}

Octets& Octets::insert(int32_t from, Bytes data, int32_t pos, int32_t size) {
    return insert(from, Part(data, pos, size));
}

int32_t Octets::CompareTo(const Octets& rhs) const {
    if (count_ != rhs.count_) return count_ - rhs.count_;
    auto [ours, theirs] = std::mismatch(begin(), end(), rhs.begin());
    return ours == end() ? 0 : *ours - *theirs;
}

int32_t Octets::GetHashCode() const {
    uint32_t hash = 1;
    for (uint8_t byte : *this) hash = 31 * hash + byte;
    return static_cast<int32_t>(hash);
}

std::string Octets::ToString() const {
    return fmt::format("{:02x}", fmt::join(begin(), end(), ""));
}

std::string Octets::dump() const {
    std::string text;
    for (uint8_t byte : *this) text += std::to_string(byte) + ' ';
    return text;
}

std::span<uint8_t> Octets::array() {
    Grow(1);
    SettleSpare();
    return {buffer_, static_cast<size_t>(capacity_)};
}

uint8_t Octets::getByte(int32_t pos) const {
    CheckRange(pos, static_cast<int64_t>(pos) + 1, capacity());
    return pos < std::max(written_, count_) ? buffer_[pos] : 0;
}

void Octets::setByte(int32_t pos, uint8_t b) {
    CheckRange(pos, static_cast<int64_t>(pos) + 1, capacity());
    if (pos >= count_) array();
    buffer_[pos] = b;
}

std::string Octets::getString() const {
    return defaultCharset->decode(Text(*this));
}
std::string Octets::getString(int32_t pos, int32_t len) const {
    return defaultCharset->decode(Text(Part(Storage(), pos, len)));
}
std::string Octets::getString(std::string_view encoding) const {
    return FindEncoding(encoding).decode(Text(*this));
}
std::string Octets::getString(int32_t pos, int32_t len, std::string_view encoding) const {
    return FindEncoding(encoding).decode(Text(Part(Storage(), pos, len)));
}
std::string Octets::getUTF8String() const {
    return base::ToUtf8(Text(*this));
}

Octets& Octets::setString(std::string_view str) {
    std::string bytes = defaultCharset->encode(str);
    Octets exact;
    exact.Reallocate(static_cast<int32_t>(bytes.size()));
    exact.replace(Raw(bytes));
    return swap(exact);
}

void Octets::setDefaultCharset(std::string_view name) {
    defaultCharset = &FindEncoding(name);
}

}  // namespace Vortel::Common
