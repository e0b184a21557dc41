#include "net/security/decompress.h"

#include "net/octets_stream.h"
#include "net/security/compress.h"

namespace Vortel::Common::Security {
namespace {

constexpr int32_t AHEAD = 16;  // how far reading and copying in steps of 8 bytes may pass the end

// Gives the bits as codes. A code counts as arrived only when 8 more bits stand behind it.
class BitReader {
public:
    BitReader(const Octets& input, size_t position)
        : data_(input.data()), position_(position), end_(input.size() * 8) {}

    size_t Position() const { return position_; }
    size_t Left() const { return end_ - position_; }
    bool Has(size_t count) const { return Left() >= count + 8; }
    void Take(size_t count) { position_ += count; }
    void TakeRestOfByte() { position_ = (position_ + 7) & ~size_t{7}; }

    // The next bits, from the top; 57 of them are good.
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

uint32_t Bits(uint64_t word, int from, int count) {
    return static_cast<uint32_t>(word << from >> (64 - count));
}

// Byte by byte in effect: a copy that reaches into itself repeats its start.
void CopyBack(uint8_t* to, uint32_t offset, uint32_t length) {
    const uint8_t* end = to + length;
    const uint8_t* from = to - offset;
    if (offset < 8) {
        for (int i = 0; i < 8; ++i) to[i] = from[i];
        to += 8;
        from = to - (7 + offset) / offset * offset;
    }
    for (; to < end; to += 8, from += 8) memcpy(to, from, 8);
}

// Decodes up to the end of the block or of what has arrived. `out` has room for what the block may still hold.
// Returns where the output ended, and whether the block did.
std::pair<uint8_t*, bool> DecodeBlock(BitReader& reader, const uint8_t* block, uint8_t* out) {
    const uint8_t* full = block + MPPC_HIST_LEN;
    while (reader.Has(8)) {
        uint64_t word = reader.Peek();

        // A run of literals below 0x80 stands in the stream as it is.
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

        uint32_t offset;
        int bits;
        if (Bits(word, 0, 4) == 0b1111)
            offset = Bits(word, 4, 6), bits = 10;
        else if (Bits(word, 0, 4) == 0b1110)
            offset = Bits(word, 4, 8) + 64, bits = 12;
        else
            offset = Bits(word, 3, 13) + 320, bits = 16;
        if (!reader.Has(bits)) break;
        if (offset == 0) {
            reader.Take(bits);
            reader.TakeRestOfByte();
            return {out, true};
        }

        int ones = std::countl_one(word << bits);
        if (ones > 11) {
            if (reader.Left() < static_cast<size_t>(bits) + 12) break;
            throw MarshalException("a compressed block has an unknown length code");
        }
        int low = ones + 1;
        if (!reader.Has(bits + (ones ? 2 * low : 1))) break;
        uint32_t length = ones ? 1u << low | Bits(word, bits + low, low) : 3;
        if (offset > out - block || length > full - out)
            throw MarshalException("a compressed block copies from outside itself");
        CopyBack(out, offset, length);
        out += length;
        reader.Take(bits + (ones ? 2 * low : 1));
    }
    return {out, false};
}

}  // namespace

Octets& DecompressARC4Security::Update(Octets& data) {
    if (arc4_) arc4_->Update(data);
    input_.insert(input_.size(), data);
    input_.reserve(input_.size() + AHEAD);
    BitReader reader(input_, usedBits_);

    output_.replace(block_);
    int32_t given = output_.size();
    int32_t start = 0;  // of the current block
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
