/*
 * Turns records into bytes and back by walking their schemas, so no class needs code of its own
 * for its fields. The functions at the end set up a Writer or a Reader on a stream, let it handle
 * one field or all fields, and close it. In both classes, Values chooses the form by the kind of
 * value and comes back to itself through records, lists and maps. The two must mirror each other
 * exactly, because the bytes carry no tags by which a mismatch could be noticed. Both work on raw
 * pointers into the stream's buffer, so the stream's own size or position is right only after
 * Close.
 */
#include "net/wire_form.h"

#include "base/unicode.h"
#include "net/logger.h"
#include "net/protocol.h"

namespace Vortel::Common {
namespace {

using base::As;
using base::Kind;
using base::SharedAny;
using base::Text;
using base::ValueType;
using IO::Protocol;

// Views raw memory as adjacent values of T. Nothing checks the type here: the caller must have
// chosen T by the kind of value.
template <class T>
std::span<const T> Span(const void* values, size_t count) {
    return {static_cast<const T*>(values), count};
}
template <class T>
std::span<T> Span(void* values, size_t count) {
    return {static_cast<T*>(values), count};
}

// True for a message that has no fields and writes its body itself.
bool IsOpaque(const base::Schema& schema) {
    return &schema == &IO::LuaProtocol::SCHEMA;
}

// Only abstract classes have derived ones. A record declared with any other class is of exactly that class, so no
// virtual call is needed.
const base::Schema& SchemaOf(const base::Schema& declared, const MarshalData& record) {
    // `create` is empty for an abstract class, and only then is the object itself asked.
    return declared.create ? declared : record.GetSchema();
}

// The type as which a T is sent. Doubles are sent as whole millionths.
template <class T>
using WireOf =
    std::conditional_t<std::is_same_v<T, double>, int64_t, std::conditional_t<std::is_same_v<T, bool>, uint8_t, T>>;

// Cuts off what is smaller than a millionth: 1.5 gives 1500000, and 0.0000019 gives 1. Casting a
// number that doesn't fit is undefined in C++, so those, infinities and NaN give the smallest
// int64 instead. NaN gets there because any comparison with it is false.
int64_t Millionths(double number) {
    double millionths = number * 1'000'000.0;
    return std::abs(millionths) < 0x1p63 ? static_cast<int64_t>(millionths) : std::numeric_limits<int64_t>::min();
}

template <class T>
inline void WriteRun(uint8_t* to, const void* numbers, size_t count) {
// Most runs are short, so vectorising and unrolling don't pay.
#pragma clang loop vectorize(disable) unroll(disable)
    for (auto from = static_cast<const T*>(numbers); count; --count, ++from, to += sizeof(WireOf<T>)) {
        WireOf<T> wire;
        if constexpr (std::is_same_v<T, double>)
            wire = Millionths(*from);
        else
            wire = *from;
        wire = OctetsStream::Swapped(wire);
        // Copied as bytes because `to` can be at any address, aligned for T or not.
        memcpy(to, &wire, sizeof wire);
    }
}

// The reverse of WriteRun. The caller must have checked that count values of the wire's size, not
// of T's size, are there to read.
template <class T>
inline void ReadRun(const uint8_t* from, void* numbers, size_t count) {
    for (auto to = static_cast<T*>(numbers); count; --count, ++to, from += sizeof(WireOf<T>)) {
        WireOf<T> wire;
        memcpy(&wire, from, sizeof wire);
        wire = OctetsStream::Swapped(wire);
        // 1500000 becomes 1.5 again. For a bool, any byte other than 1 reads as false.
        if constexpr (std::is_same_v<T, double>)
            *to = static_cast<double>(wire) / 1'000'000.0;
        else if constexpr (std::is_same_v<T, bool>)
            *to = wire == 1;
        else
            *to = wire;
    }
}

// Extends the stream in large steps, writes into that space directly, and cuts off the unused rest in the end.
class Writer {
public:
    // From here until Close, the stream is longer than what has been written, so nothing else may
    // append to it.
    explicit Writer(OctetsStream& os) : os_(os) { Open(STEP); }

    void Fields(const base::Record& record, const base::Schema& schema) {
        // A field's `run` counts the consecutive fields that are written together with it. Only
        // the first one's address is taken, so they must have one type and lie next to each other
        // in the record. Three ints with a run of 3 become a single block of 12 bytes. A run of 0
        // would never end the loop.
        const base::Field* field = schema.fields.data();
        for (const base::Field* end = field + schema.fields.size(); field < end; field += field->run)
            Values(*field->type, field->In(record), field->run);
    }

    // Writes one field, whatever its run is.
    void Field(const base::Record& record, const base::Field& field) { Values(*field.type, field.In(record), 1); }

    void Close() { os_.resize(static_cast<int32_t>(at_ - os_.data())); }

private:
    static constexpr size_t STEP = 256;

    void Open(size_t size) {
        at_ = os_.Extend(static_cast<int32_t>(size));
        end_ = at_ + size;
    }
    [[gnu::noinline]] void Grow(size_t size) {
        // Close comes first, so that size() below counts only bytes really written. The new room
        // is at least as large as those, which keeps the copying low when much is written: with
        // 300 bytes written and 4 wanted, 556 are opened.
        Close();
        Open(std::max<size_t>(size, os_.size()) + STEP);
    }
    // Reserves `size` bytes, which the caller must fill, and returns their start. That pointer
    // holds only until the next call, because Grow can move the buffer.
    uint8_t* Room(size_t size) {
        if (size > static_cast<size_t>(end_ - at_)) [[unlikely]]
            Grow(size);
        at_ += size;
        return at_ - size;
    }

    template <class T>
    void Put(T number) {
        number = OctetsStream::Swapped(number);
        memcpy(Room(sizeof number), &number, sizeof number);
    }
    void Byte(uint8_t byte) { *Room(1) = byte; }

    // The top bits of the first byte tell the length: 5 is sent as 05, and 300, which is 0x12C, as
    // 81 2C. Numbers from 0x40 to 0x7F take two bytes here, so 100 goes out as 80 64, although the
    // Reader would also take them as one.
    [[gnu::always_inline]] void Compact(uint32_t number) {
        if (number < 0x40) return Byte(static_cast<uint8_t>(number));
        if (number < 0x4000) return Put(static_cast<uint16_t>(number | 0x8000));
        LongCompact(number);
    }
    [[gnu::noinline]] void LongCompact(uint32_t number) {
        // Four bytes whose top bits are 110, so 0x4000 becomes C0 00 40 00. Larger numbers don't
        // leave those bits free and follow whole after a byte E0.
        if (number < 0x20000000) return Put(number | 0xC0000000);
        Byte(0xE0);
        Put(number);
    }

    // Serials from 0 to 63 take one byte. Others, including negative ones, are left to the
    // stream's signed form.
    void Serial(int32_t serial) {
        if (serial >= 0 && serial < 0x40) return Byte(static_cast<uint8_t>(serial));
        Outside([&] { os_.compact_sint32(serial); });
    }

    // Lets `write` append to the stream directly.
    template <class Write>
    void Outside(Write write) {
        // Without Close, `write` would append after the unused rest of the room. Open then starts
        // behind whatever it has added, as the old pointers no longer hold.
        Close();
        write();
        Open(STEP);
    }

    void Bytes(const void* bytes, size_t size) {
        Byte(1);
        Compact(static_cast<uint32_t>(size));
        // An empty value may have no address, and memcpy must not be given a null pointer even for
        // 0 bytes.
        if (size) memcpy(Room(size), bytes, size);
    }

    // Most strings are short: their presence byte, length and characters are written in one step.
    void Characters(std::string_view text) {
        // The limit must be that of Compact's one-byte form, because the length is stored below as
        // a plain byte. "abc" becomes 01 03 61 62 63.
        if (text.size() >= 0x40) return Bytes(text.data(), text.size());
        uint8_t* to = Room(text.size() + 2);
        *to++ = 1;
        *to++ = static_cast<uint8_t>(text.size());
        memcpy(to, text.data(), text.size());
    }

    template <class T>
    void Numbers(const void* numbers, size_t count) {
        // Room is reserved once for the whole run, so WriteRun needs no checks of its own.
        WriteRun<T>(Room(count * sizeof(WireOf<T>)), numbers, count);
    }

    // Writes adjacent values of one type: the elements of a list, or consecutive fields.
    [[gnu::always_inline]] void Values(const ValueType& type, const void* values, size_t count) {
        switch (type.kind) {
            case Kind::Int:
                return Numbers<int32_t>(values, count);
            case Kind::Long:
                return Numbers<int64_t>(values, count);
            case Kind::String:
                for (auto& text : Span<Text>(values, count)) text.IsNull() ? Byte(0) : Characters(text);
                return;
            case Kind::Record:
                for (auto& record : Span<SharedAny>(values, count))
                    Record(*type.record, static_cast<const MarshalData*>(record.Object()));
                return;
            case Kind::List:
                // The zero byte is the same as the count that List would write, so this is just a
                // shortcut. An empty list and a missing one can't be told apart by the Reader.
                for (auto& list : Span<base::AnyList>(values, count)) list.empty() ? Byte(0) : List(type, list);
                return;
            default:
                return RareValues(type, values, count);
        }
    }

    // Not a part of Values, because that is inlined into the loop over the fields, and a small loop is faster.
    [[gnu::noinline]] void RareValues(const ValueType& type, const void* values, size_t count) {
        switch (type.kind) {
            case Kind::Bool:
                return Numbers<bool>(values, count);
            case Kind::Byte:
                return Numbers<uint8_t>(values, count);
            case Kind::Short:
                return Numbers<int16_t>(values, count);
            case Kind::Double:
                return Numbers<double>(values, count);
            case Kind::Octets:
                for (auto& octets : Span<base::Nullable<Octets>>(values, count))
                    octets.IsNull() ? Byte(0) : Bytes(octets.data(), octets.size());
                return;
            case Kind::Map:
                // The C++ type of the map isn't known here, so the next one is found by the size
                // in its description.
                for (size_t i = 0; i < count; ++i) Map(type, static_cast<const char*>(values) + i * type.size);
                return;
            case Kind::Box:
                // A box has no presence byte: only the list in it is written. The Reader does the
                // same.
                for (auto& box : Span<SharedAny>(values, count))
                    List(*type.element, As<base::AnyList>(type.unbox(const_cast<SharedAny*>(&box))));
                return;
            default:
                throw std::logic_error("a value that has no wire form");
        }
    }

    // The count is followed by the elements in one call, so numbers go out as one block. The ints
    // 1 and 2 become 02 00 00 00 01 00 00 00 02.
    [[gnu::noinline]] void List(const ValueType& type, const base::AnyList& list) {
        Compact(static_cast<uint32_t>(list.size()));
        Values(*type.element, list.Elements(), list.size());
    }

    [[gnu::noinline]] void Map(const ValueType& type, const void* map) {
        auto elements = type.container->elements(map);
        Compact(static_cast<uint32_t>(elements.size));
        auto entry = static_cast<const char*>(elements.first);
        for (size_t i = 0; i < elements.size; ++i, entry += type.container->stride) {
            // Keys and values alternate both in memory and on the wire, so they are written one by
            // one and not as runs.
            Value(*type.key, entry);
            Value(*type.element, entry + type.container->valueOffset);
        }
    }
    // Keeps one shared copy of Values, which would otherwise be inlined at both calls in Map.
    [[gnu::noinline]] void Value(const ValueType& type, const void* value) { Values(type, value, 1); }

    // Null is a single 0. Otherwise a 1 is followed by the class number, or by a message's type
    // and serial, and then by the fields.
    [[gnu::noinline]] void Record(const base::Schema& declared, const MarshalData* record) {
        if (!record) return Byte(0);
        auto& schema = SchemaOf(declared, *record);
        Byte(1);
        if (IsMessage(schema)) {
            auto message = static_cast<const Protocol*>(record);
            Compact(static_cast<uint32_t>(message->GetProtocolType()));
            Serial(message->GetSerial());
        } else {
            Compact(static_cast<uint32_t>(schema.number));
        }
        // marshal appends to the stream itself, so the Writer has to let go of it meanwhile.
        if (IsOpaque(schema)) return Outside([&] { record->marshal(os_); });
        Fields(*record, schema);
    }

    OctetsStream& os_;
    uint8_t* at_;
    uint8_t* end_;
};

// Reads from the stream's buffer without copying it first. Input that ends too early throws a
// MarshalException. The record being read then stays partly filled, and since Close isn't reached,
// the stream's position can lag behind what was read.
class Reader {
public:
    explicit Reader(OctetsStream& os) : os_(os), at_(os.data() + os.position()), end_(os.end()) {}

    void Fields(base::Record& record, const base::Schema& schema) {
        // Records can contain records: without this limit, malformed input could exhaust the stack.
        if (++depth_ > MAXIMUM_DEPTH) throw MarshalException("records nested too deeply");
        const base::Field* field = schema.fields.data();
        // Steps by the same runs as the Writer, so a run is read as one block too.
        for (const base::Field* end = field + schema.fields.size(); field < end; field += field->run)
            Values(*field->type, field->In(record), field->run);
        // An exception skips this, which does no harm, as the Reader is given up with it.
        --depth_;
    }

    void Field(base::Record& record, const base::Field& field) { Values(*field.type, field.In(record), 1); }

    void Close() { os_.position(static_cast<int32_t>(at_ - os_.data())); }

private:
    static constexpr int MAXIMUM_DEPTH = 1000;

    size_t Remain() const { return static_cast<size_t>(end_ - at_); }
    const uint8_t* Take(size_t size) {
        // Compares sizes instead of advancing at_ first, because a huge size could carry the
        // pointer past the buffer.
        if (size > Remain()) [[unlikely]]
            throw MarshalException();
        at_ += size;
        return at_ - size;
    }
    uint8_t Byte() { return *Take(1); }

    uint32_t Compact() {
        if (at_ < end_ && *at_ < 0x80) return *at_++;
        // 81 2C gives 0x01 << 8 | 0x2C, which is 300.
        if (Remain() >= 2 && *at_ < 0xC0) {
            at_ += 2;
            return (at_[-2] & 0x3Fu) << 8 | at_[-1];
        }
        // Longer forms, and input that ends early, are left to the stream. It must first learn how
        // far this Reader has come, and at_ must then follow it.
        Close();
        uint32_t number = os_.uncompact_uint32();
        at_ = os_.data() + os_.position();
        return number;
    }

    int32_t Serial() {
        // The limit is 0x40 and not 0x80 as in Compact, since the signed form gives the next bit
        // another meaning.
        if (at_ < end_ && *at_ < 0x40) return *at_++;
        Close();
        int32_t serial = os_.uncompact_sint32();
        at_ = os_.data() + os_.position();
        return serial;
    }

    Octets::Bytes Bytes() {
        uint32_t size = Compact();
        // Take checks the sent size before anyone allocates memory for it.
        return {Take(size), size};
    }

    template <class T>
    void Numbers(void* numbers, size_t count) {
        ReadRun<T>(Take(count * sizeof(WireOf<T>)), numbers, count);
    }

    [[gnu::always_inline]] void Values(const ValueType& type, void* values, size_t count) {
        switch (type.kind) {
            case Kind::Bool:
                return Numbers<bool>(values, count);
            case Kind::Byte:
                return Numbers<uint8_t>(values, count);
            case Kind::Short:
                return Numbers<int16_t>(values, count);
            case Kind::Int:
                return Numbers<int32_t>(values, count);
            case Kind::Long:
                return Numbers<int64_t>(values, count);
            case Kind::Double:
                return Numbers<double>(values, count);
            case Kind::String:
                for (auto& text : Span<Text>(values, count)) String(text);
                return;
            case Kind::Octets:
                // Any nonzero presence byte counts as present, unlike a bool, which is true only
                // for 1.
                for (auto& octets : Span<base::Nullable<Octets>>(values, count))
                    if (Byte())
                        octets = Octets(Bytes());
                    else
                        octets = nullptr;
                return;
            case Kind::Record:
                for (auto& record : Span<SharedAny>(values, count)) Record(*type.record, record);
                return;
            case Kind::List:
                for (size_t i = 0; i < count; ++i) List(type, static_cast<char*>(values) + i * type.size);
                return;
            case Kind::Map:
                for (size_t i = 0; i < count; ++i) Map(type, static_cast<char*>(values) + i * type.size);
                return;
            case Kind::Box:
                for (auto& box : Span<SharedAny>(values, count)) List(*type.element, type.unbox(&box));
                return;
            default:
                throw std::logic_error("a value that has no wire form");
        }
    }

    // A lone 00 gives a null text, while 01 00 gives an empty one.
    [[gnu::noinline]] void String(Text& text) {
        if (!Byte()) {
            text = nullptr;
            return;
        }
        auto bytes = Bytes();
        std::string_view characters(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        text = base::ToUtf8(characters);
    }

    // If `record` already holds an object and its declared class isn't abstract, that object is filled and the sent
    // class number is ignored. Otherwise the number tells which class to create.
    [[gnu::noinline]] void Record(const base::Schema& declared, SharedAny& record) {
        if (!Byte()) {
            record = SharedAny();
            return;
        }
        auto number = static_cast<int32_t>(Compact());
        if (!record || !declared.create) record = Create(declared, number);
        auto object = static_cast<MarshalData*>(record.Object());
        // The serial comes right after the number and must be read before the fields. A message
        // from Create has the serial 0 until then.
        if (IsMessage(declared)) static_cast<Protocol*>(object)->SetSerial(Serial());
        Fields(*object, SchemaOf(declared, *object));
    }

    // Never returns null: an unknown number throws. The class is checked as well, because the
    // fields are later read through the declared type, and the number in the input could name an
    // unrelated class.
    static SharedAny Create(const base::Schema& declared, int32_t number) {
        base::Shared<MarshalData> record;
        if (IsMessage(declared))
            record = Protocol::Create(number, 0);
        else
            record = MarshalData::Create(number);
        if (!record) throw UnknownNumber(number);
        if (!record->GetSchema().Is(declared))
            throw MarshalException(std::string(record->GetSchema().name) + " in place of " +
                                   std::string(declared.name));
        return record;
    }

    // The fewest bytes that one value can take on the wire, used to refuse impossible counts. A
    // null text or record and an empty list take one byte; a double takes 8, as it is sent as an
    // int64.
    static size_t LeastSize(const ValueType& type) {
        switch (type.kind) {
            case Kind::Short:
                return 2;
            case Kind::Int:
                return 4;
            case Kind::Long:
            case Kind::Double:
                return 8;
            default:
                return 1;
        }
    }

    size_t Count(size_t leastSize) {
        size_t count = Compact();
        // With 100 bytes left, a list of ints can have at most 25 elements, so a count of 26 is
        // refused before memory is taken for it.
        if (count > Remain() / leastSize) throw MarshalException();
        return count;
    }

    // Returns the next size of a list or map that is being read. It grows step by step, so that a forged count
    // allocates little. Lists of numbers don't need this: Count has checked that all their bytes have arrived.
    static size_t NextRoom(size_t room, size_t count) { return std::min(count, room ? room * 2 : 64); }

    [[gnu::noinline]] void List(const ValueType& type, void* list) {
        size_t count = Count(LeastSize(*type.element));
        // Relies on the order of Kind: the kinds up to Double must be exactly the numbers. A kind
        // inserted among them would be allocated in one step.
        bool areNumbers = type.element->kind <= Kind::Double;
        size_t room = areNumbers ? count : NextRoom(0, count);
        auto elements = static_cast<char*>(type.container->renew(list, room));
        // Each pass fills the elements from `read` up to `room`. 200 strings are read in passes
        // that end at 64, 128 and 200; numbers take a single pass, and a count of 0 takes none.
        for (size_t read = 0; read < count; room = NextRoom(room, count)) {
            // grow can move the elements, so their address is taken anew.
            if (read) elements = static_cast<char*>(type.container->grow(list, room));
            Elements(*type.element, elements + read * type.element->size, room - read);
            read = room;
        }
    }

    [[gnu::noinline]] void Map(const ValueType& type, void* map) {
        size_t count = Count(LeastSize(*type.key) + LeastSize(*type.element));
        size_t room = NextRoom(0, count), stride = type.container->stride;
        auto entries = static_cast<char*>(type.container->renew(map, room));
        for (size_t i = 0; i < count; ++i) {
            // Grows only when an entry is really about to be read. For 300 entries this happens at
            // 64, 128 and 256.
            if (i == room) entries = static_cast<char*>(type.container->grow(map, room = NextRoom(room, count)));
            Key(*type.key, entries + i * stride);
            Elements(*type.element, entries + i * stride + type.container->valueOffset, 1);
        }
        // Indexing waits until the entries are complete and no longer move. It fails if a key
        // occurs twice.
        if (type.container->index(map)) return;
        Logger::Error("A map of {0} entries holds a key twice", count);
        throw MarshalException("a map holds a key twice");
    }

    // If the declared class isn't abstract, creates the records here, so that Record ignores the sent class numbers.
    [[gnu::noinline]] void Elements(const ValueType& type, void* elements, size_t count) {
        if (type.kind == Kind::Record && type.record->create)
            for (auto& record : Span<SharedAny>(elements, count)) {
                record = SharedAny(type.record->create());
                // If the presence byte is 0, Record drops this new object again and leaves null.
                Record(*type.record, record);
            }
        else
            Values(type, elements, count);
    }

    // A null text or record is refused as a key, but an empty text is allowed.
    void Key(const ValueType& type, void* key) {
        Elements(type, key, 1);
        bool missing = type.kind == Kind::String   ? As<Text>(key).IsNull()
                       : type.kind == Kind::Record ? !As<SharedAny>(key)
                                                   : false;
        if (missing) throw MarshalException("a map's key is missing");
    }

    OctetsStream& os_;
    const uint8_t* at_;
    const uint8_t* end_;
    // How many calls of Fields are open, one inside the other.
    int depth_ = 0;
};

}  // namespace

bool IsMessage(const base::Schema& schema) {
    // Schemas are compared by address. Only Protocol itself and its direct children count, not
    // classes derived further down.
    return &schema == &Protocol::SCHEMA || schema.parent == &Protocol::SCHEMA;
}

// Writes the bare fields, without the presence byte and number that a nested record gets. The
// receiver must already know the class.
void WriteFields(OctetsStream& os, const MarshalData& record) {
    Writer writer(os);
    writer.Fields(record, record.GetSchema());
    writer.Close();
}

// Fills the record in place, so it must already be of the class that was written.
void ReadFields(OctetsStream& os, MarshalData& record) {
    Reader reader(os);
    reader.Fields(record, record.GetSchema());
    reader.Close();
}

// The field must belong to the record's own schema, because its address is worked out from the
// record.
void WriteField(OctetsStream& os, const MarshalData& record, const base::Field& field) {
    Writer writer(os);
    writer.Field(record, field);
    writer.Close();
}

void ReadField(OctetsStream& os, MarshalData& record, const base::Field& field) {
    Reader reader(os);
    reader.Field(record, field);
    reader.Close();
}

}  // namespace Vortel::Common
