#include "net/security/decompress.h"

#include "net/octets_stream.h"
#include "net/security/compress.h"

namespace Vortel::Common::Security {
namespace {

constexpr int END_BITS = 10;   // length of the code that ends a block
constexpr int32_t AHEAD = 16;  // bytes beyond the end that may be read or written, as memory is accessed in steps of 8

// Reads codes bit by bit. A code counts as received only if at least 8 more bits follow it.
class BitReader {
public:
    BitReader(const Octets& input, size_t position)
        : data_(input.data()), position_(position), end_(input.size() * 8) {}

    size_t Position() const { return position_; }
    size_t Left() const { return end_ - position_; }
    bool Has(size_t count) const { return Left() >= count + 8; }
    void Take(size_t count) { position_ += count; }
    void TakeRestOfByte() { position_ = (position_ + 7) & ~size_t{7}; }

    // The next bits, starting at the top bit. At least 57 of them are valid.
    uint64_t Peek() const {
        uint64_t wire;
        memcpy(&wire, data_ + position_ / 8, sizeof wire);
        return __builtin_bswap64(wire) << (position_ & 7);
    }

private:
    const uint8_t* data_;
    size_t position_;
    size_t end_;
};

// Skips the first `from` bits of `word`, counted from the top bit, and returns the next `count`.
uint32_t Bits(uint64_t word, int from, int count) {
    return static_cast<uint32_t>(word << from >> 1 >> (63 - count));
}

// Codes of copy offsets, indexed by the two bits after the leading 11. A code begins with `prefix` fixed bits; the
// next `bits` bits hold the offset minus `first`.
constexpr struct {
    int prefix, bits;
    uint32_t first;
} OFFSETS[] = {{3, 13, 320}, {3, 13, 320}, {4, 8, 64}, {4, 6, 0}};

// Indexed by offset. Masking 8 bytes with `keep` and multiplying them by `repeat` repeats the first `offset` bytes.
constexpr struct {
    uint64_t keep, repeat;
} PATTERNS[] = {{0, 0},
                {0xFF, 0x0101010101010101},
                {0xFFFF, 0x0001000100010001},
                {0xFFFFFF, 0x0001000001000001},
                {0xFFFFFFFF, 0x0000000100000001},
                {0xFFFFFFFFFF, 0x0000010000000001},
                {0xFFFFFFFFFFFF, 0x0001000000000001},
                {0xFFFFFFFFFFFFFF, 0x0100000000000001},
                {~uint64_t{0}, 1}};

// Gives the same result as copying byte by byte: if the copy overlaps its source, the first `offset` bytes repeat.
void CopyBack(uint8_t* to, uint32_t offset, uint32_t length) {
    auto [keep, repeat] = PATTERNS[std::min(offset, 8u)];
    uint64_t bytes;
    memcpy(&bytes, to - offset, 8);
    bytes = (bytes & keep) * repeat;
    memcpy(to, &bytes, 8);
    if (length <= 8) return;
    uint32_t period = offset < 8 ? (7 + offset) / offset * offset : offset;
    for (uint32_t done = 8; done < length; done += 8) memcpy(to + done, to + done - period, 8);
}

// Decodes to the end of the block, or of the received data if that comes first. `out` has room for the rest of a full
// block. Returns the end of the output, and whether the block is complete.
std::pair<uint8_t*, bool> DecodeBlock(BitReader& reader, const uint8_t* block, uint8_t* out) {
    const uint8_t* full = block + MPPC_HIST_LEN;
    while (reader.Has(8)) {
        uint64_t word = reader.Peek();

        // Bytes below 0x80 are their own code, so a run of them is copied at once.
        if (int literals = std::countl_zero((word & 0x8080808080808000) | 0x80) / 8) {
            size_t arrived = reader.Left() / 8 - 1;
            size_t count = std::min<size_t>({static_cast<size_t>(literals), arrived, static_cast<size_t>(full - out)});
            if (count == 0) throw MarshalException("a compressed block is too long");
            uint64_t bytes = __builtin_bswap64(word);
            memcpy(out, &bytes, sizeof bytes);
            out += count;
            reader.Take(count * 8);
            continue;
        }
        if (Bits(word, 0, 2) == 0b10) {
            if (!reader.Has(9)) break;
            if (out == full) throw MarshalException("a compressed block is too long");
            *out++ = static_cast<uint8_t>(0x80 | Bits(word, 2, 7));
            reader.Take(9);
            continue;
        }

        auto& kind = OFFSETS[Bits(word, 2, 2)];
        uint32_t offset = kind.first + Bits(word, kind.prefix, kind.bits);
        int bits = kind.prefix + kind.bits;
        if (offset == 0) {
            if (!reader.Has(bits)) break;
            reader.Take(bits);
            reader.TakeRestOfByte();
            return {out, true};
        }

        // Length 3 is a 0 bit. A longer one has n bits below its top bit, and is coded as n-1 ones, a zero, and those n
        // bits.
        int ones = std::countl_one(word << bits);
        int low = ones ? ones + 1 : 0;
        if (ones > 11 && reader.Left() >= static_cast<size_t>(bits) + 12)
            throw MarshalException("a compressed block has an unknown length code");
        if (ones > 11 || !reader.Has(bits + ones + 1 + low)) break;
        uint32_t length = (1u << low | Bits(word, bits + ones + 1, low)) + (ones ? 0 : 2);
        if (offset > out - block || length > full - out)
            throw MarshalException("a compressed block copies from outside itself");
        CopyBack(out, offset, length);
        out += length;
        reader.Take(bits + ones + 1 + low);
    }
    return {out, false};
}

}  // namespace

// A session replaces its decompressor only between messages. All that can still arrive for the old one is then the end
// code of its last block, padded to a whole byte.
int32_t DecompressARC4Security::Owed() const {
    int32_t end = static_cast<int32_t>(usedBits_ + END_BITS + 7) / 8;
    return block_.empty() ? foreign_ : std::max(0, end - input_.size());
}

Octets& DecompressARC4Security::Update(Octets& data) {
    int32_t foreign = std::min(foreign_, data.size());
    data.erase(0, foreign);
    foreign_ -= foreign;
    if (arc4_) arc4_->Update(data);
    input_.insert(input_.size(), data);
    input_.reserve(input_.size() + AHEAD);
    BitReader reader(input_, usedBits_);

    output_.replace(block_);
    int32_t given = output_.size();
    int32_t start = 0;  // of the current block, in output_
    bool ended = true;
    while (ended) {
        if (start > MAX_EXPANSION) throw MarshalException("compressed data expands too far");
        int32_t size = output_.size();
        output_.Extend(MPPC_HIST_LEN + AHEAD);
        uint8_t* end;
        std::tie(end, ended) = DecodeBlock(reader, output_.data() + start, output_.data() + size);
        output_.resize(static_cast<int32_t>(end - output_.data()));
        if (ended) start = output_.size();
    }

    block_.replace(Octets::Bytes(output_).subspan(start));
    input_.erase(0, static_cast<int32_t>(reader.Position() / 8));
    usedBits_ = reader.Position() % 8;
    return data.swap(output_.erase(0, given));
}

}  // namespace Vortel::Common::Security
