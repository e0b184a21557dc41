#include "net/security/compress.h"

namespace Vortel::Common::Security {
namespace {

class BitWriter {
public:
    explicit BitWriter(uint8_t* out) : out_(out) {}

    // Appends the `count` low bits of `value`. Always writes 8 bytes, so the buffer must be longer than the output.
    void Put(uint64_t value, int count) {
        bits_ |= value << (64 - used_ - count);
        uint64_t wire = __builtin_bswap64(bits_);
        memcpy(out_, &wire, sizeof wire);
        used_ += count;
        out_ += used_ / 8;
        bits_ <<= used_ & ~7;
        used_ &= 7;
    }

    // Completes the last byte with zero bits and returns the end of the output.
    uint8_t* End() { return used_ ? out_ + 1 : out_; }

private:
    uint8_t* out_;
    uint64_t bits_ = 0;
    int used_ = 0;  // bits of *out_ that are final
};

void PutLiteral(BitWriter& writer, uint8_t byte) {
    if (byte < 0x80)
        writer.Put(byte, 8);
    else
        writer.Put(0x100 | (byte & 0x7F), 9);
}

void PutOffset(BitWriter& writer, uint32_t offset) {
    if (offset < 64)
        writer.Put(0x3C0 | offset, 10);
    else if (offset < 320)
        writer.Put(0xE00 | (offset - 64), 12);
    else
        writer.Put(0xC000 | (offset - 320), 16);
}

// Length 3 is a 0 bit. A longer one has n bits below its top bit, and is coded as n-1 ones, a zero, and those n bits.
void PutLength(BitWriter& writer, uint32_t length) {
    if (length == 3) return writer.Put(0, 1);
    int low = std::bit_width(length) - 1;
    writer.Put(((1u << low) - 2) << low | (length - (1u << low)), 2 * low);
}

uint32_t Hash(const uint8_t* bytes) {
    uint32_t mixed = bytes[0] << 8 ^ bytes[1] << 4 ^ bytes[2];
    return mixed * 40543 >> 4 & 0x1FFF;
}

uint32_t CommonLength(const uint8_t* a, const uint8_t* b, const uint8_t* end) {
    const uint8_t* start = b;
    while (end - b >= 8) {
        uint64_t x, y;
        memcpy(&x, a, 8);
        memcpy(&y, b, 8);
        if (x != y) return static_cast<uint32_t>(b - start) + std::countr_zero(x ^ y) / 8;
        a += 8;
        b += 8;
    }
    while (b < end && *a == *b) ++a, ++b;
    return static_cast<uint32_t>(b - start);
}

}  // namespace

Octets& CompressARC4Security::Update(Octets& data) {
    if (data.empty()) return data;
    output_.clear();
    Octets::Bytes rest = data;
    bool windowFull = true;
    while (windowFull) {
        size_t size = std::min<size_t>(rest.size(), MPPC_HIST_LEN - position_);
        CompressBlock(rest.first(size));
        rest = rest.subspan(size);
        position_ = (position_ + size) % MPPC_HIST_LEN;
        windowFull = size > 0 && position_ == 0;
    }
    data.swap(output_);
    if (arc4_) arc4_->Update(data);
    return data;
}

void CompressARC4Security::CompressBlock(Octets::Bytes block) {
    int32_t before = output_.size();
    int32_t worst = static_cast<int32_t>(block.size() * 9 / 8) + 3;
    BitWriter writer(output_.Extend(worst + 8));
    const uint8_t* start = block.data();
    const uint8_t* end = start + block.size();
    const uint8_t* at = start;
    while (end - at > 2) {
        uint32_t here = position_ + static_cast<uint32_t>(at - start);
        uint32_t candidate = std::exchange(latest_[Hash(at)], static_cast<uint16_t>(here));
        uint32_t length = 0;
        if (candidate >= position_ && candidate < here) length = CommonLength(start + (candidate - position_), at, end);
        if (length < 3) {
            PutLiteral(writer, *at++);
        } else {
            PutOffset(writer, here - candidate);
            PutLength(writer, length);
            at += length;
        }
    }
    while (at < end) PutLiteral(writer, *at++);
    PutOffset(writer, 0);  // ends the block
    output_.resize(before + static_cast<int32_t>(writer.End() - (output_.data() + before)));
}

}  // namespace Vortel::Common::Security
