/*
 * Reads and writes records as nested binary blocks, and compares records by their written form. A
 * record's Visit() names its fields in order, and the reader or writer that it is given handles
 * each one by its type. The reader keeps one position in the bytes and the block of the current
 * record, which Read() saves and restores around nested records. Names are ignored in reading and
 * plain writing, so the order of the calls in Visit() is the layout of the file; EssenceWriter
 * alone uses names, to leave fields out.
 */
#include "cinema/file/block_file.h"

#include <bit>
#include <cstring>

#include "base/format.h"
#include "base/log.h"

namespace Cinema {

using namespace base;

// Numbers are copied between memory and file byte by byte, without any swapping.
static_assert(std::endian::native == std::endian::little, "Cinema files are little-endian");

namespace {

constexpr size_t HEADER_SIZE = 10;  // length, version and type
// Read() calls itself for nested records, so without a limit a damaged file could exhaust the
// stack.
constexpr int MAX_DEPTH = 32;

class BlockReader final : public Fields {
public:
    // An intact file needs at most two reads of a byte, since Records() reads the header of a
    // listed record before Read() does so again. A file of 1000 bytes may cost 8010.
    explicit BlockReader(std::string_view bytes) : bytes_(bytes), budget_(bytes.size() * 8 + HEADER_SIZE) {}

    // Reads a header and then the fields. The type in the header isn't compared with the record;
    // only Records() uses it, to choose what to create. After an exception `depth_` and `block_`
    // stay as they are, so the reader can't be used again.
    void Read(StreamDataBase& record) {
        if (++depth_ > MAX_DEPTH) throw std::runtime_error("Its records stand too deep in one another");
        Block outer = std::exchange(block_, ReadHeader());
        record.Visit(*this);
        // Jumps over fields that a newer version has added at the end of the record, whatever
        // Visit() has consumed.
        position_ = block_.End();
        // Version() and HasMore() must speak of the outer record again, as its Visit() may still
        // ask for them after a nested one.
        block_ = outer;
        --depth_;
    }

    using Fields::operator();
    void operator()(const char*, int32_t& value) override { Take(value); }
    void operator()(const char*, CurveType& value) override { Take(value); }
    void operator()(const char*, float& value) override { Take(value); }
    void operator()(const char*, bool& value) override { value = Take<uint8_t>() != 0; }
    void operator()(const char*, std::string& value) override { value = TakeBytes(TakeLength()); }
    void operator()(const char*, Vector2& value) override { TakeFloats(value.x, value.y); }
    void operator()(const char*, Vector3& value) override { TakeFloats(value.x, value.y, value.z); }
    void operator()(const char*, Quaternion& value) override { TakeFloats(value.x, value.y, value.z, value.w); }
    void operator()(const char*, Color& value) override { TakeFloats(value.a, value.b, value.g, value.r); }

    // A key takes 20 bytes: two tangents, the mode, time and value. A count of zero or less leaves
    // the curve as it was, whereas TakeCount() throws for negative ones.
    void operator()(const char*, Curve& value) override {
        int32_t count = Take<int32_t>();
        if (count <= 0) return;
        // No space is reserved for `count` keys, so a huge count in a damaged file fails when the
        // bytes run out and not by a giant allocation.
        std::vector<Keyframe> keys;
        while (count-- > 0) {
            Keyframe& key = keys.emplace_back();
            TakeFloats(key.inTangent, key.outTangent);
            Take<int32_t>();  // the tangent mode, which only editors use
            TakeFloats(key.time, key.value);
            if (!std::isfinite(key.time)) throw std::runtime_error("A curve with a key at no time");
        }
        value.SetKeys(std::move(keys));
    }

    void operator()(const char* name, std::vector<Vector3>& value) override {
        value.clear();
        for (int32_t count = TakeCount(); count > 0; --count) (*this)(name, value.emplace_back());
    }

    void operator()(const char*, StreamDataBase& record) override { Read(record); }

    int Version() const override { return block_.version; }

protected:
    void Records(const char*, RecordList& list) override {
        list.Clear();
        for (int32_t count = TakeCount(); count > 0; --count) {
            size_t start = position_;
            Block block = ReadHeader();
            if (StreamDataBase* record = list.Add(block.type)) {
                // Goes back to the header, because Read() expects to read it itself.
                position_ = start;
                Read(*record);
            } else {
                log::Error(Format("错误的属性数据类型 {0:X}", block.type));
                // An unknown type costs only this record: its stated length leads to the next one.
                position_ = block.End();
            }
        }
    }
    bool HasMore() const override { return position_ < block_.End(); }

private:
    struct Block {
        size_t start = 0;
        int32_t size = 0;
        int16_t version = 0;
        int32_t type = 0;
        size_t End() const { return start + size_t(size); }
    };

    Block ReadHeader() {
        Block block;
        block.start = position_;
        Take(block.size);
        Take(block.version);
        Take(block.type);
        // A length includes its own header. With a size of 0, End() would be the start of the
        // record, and skipping it would lead back to the same header; a negative size would become
        // a huge one in End().
        if (block.size < int32_t(HEADER_SIZE)) throw std::runtime_error(Format("A record of {0} bytes", block.size));
        return block;
    }

    // In a damaged file, a record can read past the end that its block states. The next record begins at that end and
    // reads the same bytes again; the budget limits this.
    std::string_view TakeBytes(size_t count) {
        // The position can already lie past the end, as Read() and Records() jump to an End() that
        // isn't checked. Testing this first keeps the subtraction from wrapping around.
        if (position_ > bytes_.size() || count > bytes_.size() - position_)
            throw std::runtime_error(Format("It ends at byte {0}, in the middle of a record", bytes_.size()));
        if (count > budget_) throw std::runtime_error("Its records overlap");
        budget_ -= count;
        position_ += count;
        return bytes_.substr(position_ - count, count);
    }
    template <class Number>
    void Take(Number& value) {
        // Numbers can begin at any byte, so they are copied instead of read through a pointer that
        // might be misaligned.
        std::memcpy(&value, TakeBytes(sizeof value).data(), sizeof value);
    }
    template <class Number>
    Number Take() {
        Number value;
        Take(value);
        return value;
    }
    template <class... Floats>
    void TakeFloats(Floats&... values) {
        (Take(values), ...);
    }
    int32_t TakeCount() {
        int32_t count = Take<int32_t>();
        if (count < 0) throw std::runtime_error(Format("A list of {0} records", count));
        return count;
    }
    // Variable length: seven bits in each byte, the lowest first. The top bit says that another byte follows.
    uint32_t TakeLength() {
        uint32_t length = 0;
        // Five bytes are enough for 32 bits. The bytes AC 02 give 0x2C + (2 << 7) = 300.
        for (int shift = 0; shift < 35; shift += 7) {
            uint8_t byte = Take<uint8_t>();
            length |= uint32_t(byte & 0x7F) << shift;
            if (byte < 0x80) return length;
        }
        throw std::runtime_error("The length of a text has no end");
    }

    std::string_view bytes_;
    size_t position_ = 0;
    size_t budget_;  // bytes that may still be read, repeated ones included
    int depth_ = 0;
    Block block_;
};

class BlockWriter : public Fields {
public:
    std::string bytes;

    void Write(StreamDataBase& record) {
        size_t start = bytes.size();
        // Holds the place of the length, which is known only after the fields and nested records
        // are written. A record with a single int32_t ends up with 14: 10 for the header and 4 for
        // the value.
        Put(int32_t(0));
        Put(LATEST_VERSION);
        Put(record.TypeId());
        record.Visit(*this);
        auto size = int32_t(bytes.size() - start);
        // `start` is an offset because `bytes` may have moved to new memory as it grew.
        std::memcpy(bytes.data() + start, &size, sizeof size);
    }

    using Fields::operator();
    void operator()(const char*, int32_t& value) override { Put(value); }
    void operator()(const char*, CurveType& value) override { Put(value); }
    void operator()(const char*, float& value) override { Put(value); }
    void operator()(const char*, bool& value) override { Put(uint8_t(value)); }
    void operator()(const char*, Vector2& value) override { Put(value.x, value.y); }
    void operator()(const char*, Vector3& value) override { Put(value.x, value.y, value.z); }
    void operator()(const char*, Quaternion& value) override { Put(value.x, value.y, value.z, value.w); }
    void operator()(const char*, Color& value) override { Put(value.a, value.b, value.g, value.r); }

    void operator()(const char*, std::string& value) override {
        auto length = uint32_t(value.size());
        for (; length >= 0x80; length >>= 7) Put(uint8_t(length | 0x80));
        Put(uint8_t(length));
        bytes += value;
    }
    void operator()(const char*, Curve& value) override {
        Put(int32_t(value.Keys().size()));
        for (const Keyframe& key : value.Keys()) Put(key.inTangent, key.outTangent, int32_t(0), key.time, key.value);
    }
    void operator()(const char* name, std::vector<Vector3>& value) override {
        Put(int32_t(value.size()));
        for (Vector3& each : value) (*this)(name, each);
    }
    void operator()(const char*, StreamDataBase& record) override { Write(record); }

protected:
    void Records(const char*, RecordList& list) override {
        Put(int32_t(list.Size()));
        for (size_t i = 0; i < list.Size(); ++i) Write(list.At(i));
    }

private:
    // Writes as many bytes as the argument's type has, so each call must pass the very type that
    // BlockReader takes, hence the casts to int32_t and uint8_t.
    template <class... Numbers>
    void Put(const Numbers&... values) {
        (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    }
};

// Writes only what AreEqual() compares, and sorts the records of each list.
class EssenceWriter final : public BlockWriter {
public:
    using BlockWriter::operator();
    void operator()(const char* name, bool& value) override {
        // The names here and below must match those in the Visit() methods: a field renamed there
        // would count in comparisons again.
        if (std::string_view(name) != "usedOriginValue") BlockWriter::operator()(name, value);
    }
    void operator()(const char* name, std::string& value) override {
        if (std::string_view(name) != "userData") BlockWriter::operator()(name, value);
    }
    void operator()(const char*, Curve&) override {}

protected:
    void Records(const char* name, RecordList& list) override {
        if (std::string_view(name) == "resources") return;
        std::vector<std::string> records;
        for (size_t i = 0; i < list.Size(); ++i) {
            // Each record gets its own writer so that it can be sorted as a whole. The order
            // itself has no meaning; it only has to be the same for both sides.
            EssenceWriter writer;
            writer.Write(list.At(i));
            records.push_back(std::move(writer.bytes));
        }
        std::sort(records.begin(), records.end());
        for (const std::string& record : records) bytes += record;
    }
};

}  // namespace

void ReadBlock(std::string_view bytes, StreamDataBase& record) {
    // Bytes after the end of the first block are ignored.
    BlockReader(bytes).Read(record);
}

std::string WriteBlock(const StreamDataBase& record) {
    BlockWriter writer;
    writer.Write(const_cast<StreamDataBase&>(record));  // writing doesn't change it
    // A member isn't moved on return by itself; without std::move the text would be copied.
    return std::move(writer.bytes);
}

// Different types differ through the type in the header. Floats are compared by their bits, so 0
// and -0 count as different.
bool AreEqual(const StreamDataBase& a, const StreamDataBase& b) {
    EssenceWriter first, second;
    first.Write(const_cast<StreamDataBase&>(a));
    second.Write(const_cast<StreamDataBase&>(b));
    return first.bytes == second.bytes;
}

}  // namespace Cinema
