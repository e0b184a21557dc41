#include "net/wire_form.h"

#include "base/unicode.h"
#include "net/protocol.h"

namespace Vortel::Common {
namespace {

using base::Kind;
using base::SharedAny;
using base::Text;
using base::ValueType;
using IO::Protocol;

template <class T>
T& To(void* value) {
    return *static_cast<T*>(value);
}
template <class T>
const T& As(const void* value) {
    return *static_cast<const T*>(value);
}

// The body of such a message is its own matter.
bool IsOpaque(const base::Schema& schema) {
    return &schema == &IO::LuaProtocol::SCHEMA;
}

// Numbers go over in whole runs: a list's, or neighbouring fields of one kind. Doubles travel as whole millionths.
template <class T>
using WireOf =
    std::conditional_t<std::is_same_v<T, double>, int64_t, std::conditional_t<std::is_same_v<T, bool>, uint8_t, T>>;

int64_t Millionths(double number) {
    double millionths = number * 1'000'000.0;
    return std::abs(millionths) < 0x1p63 ? static_cast<int64_t>(millionths) : std::numeric_limits<int64_t>::min();
}

template <class T>
inline void WriteRun(uint8_t* to, const void* numbers, size_t count) {
    for (auto from = static_cast<const T*>(numbers); count; --count, ++from, to += sizeof(WireOf<T>)) {
        WireOf<T> wire;
        if constexpr (std::is_same_v<T, double>)
            wire = Millionths(*from);
        else
            wire = *from;
        wire = OctetsStream::Swapped(wire);
        memcpy(to, &wire, sizeof wire);
    }
}

template <class T>
inline void ReadRun(const uint8_t* from, void* numbers, size_t count) {
    for (auto to = static_cast<T*>(numbers); count; --count, ++to, from += sizeof(WireOf<T>)) {
        WireOf<T> wire;
        memcpy(&wire, from, sizeof wire);
        wire = OctetsStream::Swapped(wire);
        if constexpr (std::is_same_v<T, double>)
            *to = static_cast<double>(wire) / 1'000'000.0;
        else if constexpr (std::is_same_v<T, bool>)
            *to = wire == 1;
        else
            *to = wire;
    }
}

// Takes room from the stream in large steps and gives back what is left over.
class Writer {
public:
    explicit Writer(OctetsStream& os) : os_(os) { Open(STEP); }

    void Fields(const base::Record& record, const base::Schema& schema) {
        const base::Field* field = schema.fields.data();
        for (const base::Field* end = field + schema.fields.size(); field < end; field += field->run)
            Value(*field->type, field->In(record), field->run);
    }

    void Close() { os_.resize(static_cast<int32_t>(at_ - os_.data())); }

private:
    static constexpr size_t STEP = 256;

    void Open(size_t size) {
        at_ = os_.Extend(static_cast<int32_t>(size));
        end_ = at_ + size;
    }
    [[gnu::noinline]] void Grow(size_t size) {
        Close();
        Open(std::max<size_t>(size, os_.size()) + STEP);
    }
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

    void Compact(uint32_t number) {
        if (number < 0x40) return Byte(static_cast<uint8_t>(number));
        if (number < 0x4000) return Put(static_cast<uint16_t>(number | 0x8000));
        if (number < 0x20000000) return Put(number | 0xC0000000);
        Byte(0xE0);
        Put(number);
    }

    void Serial(int32_t serial) {
        if (serial >= 0 && serial < 0x40) return Byte(static_cast<uint8_t>(serial));
        Outside([&] { os_.compact_sint32(serial); });
    }

    // For what the stream writes itself.
    template <class Write>
    void Outside(Write write) {
        Close();
        write();
        Open(STEP);
    }

    void Bytes(const void* bytes, size_t size) {
        Byte(1);
        Compact(static_cast<uint32_t>(size));
        if (size) memcpy(Room(size), bytes, size);
    }

    template <class T>
    void Numbers(const void* numbers, size_t count) {
        WriteRun<T>(Room(count * sizeof(WireOf<T>)), numbers, count);
    }

    // Only numbers come in any other count than 1.
    [[gnu::always_inline]] void Value(const ValueType& type, const void* value, size_t count = 1) {
        switch (type.kind) {
            case Kind::Bool:
                return Numbers<bool>(value, count);
            case Kind::Byte:
                return Numbers<uint8_t>(value, count);
            case Kind::Short:
                return Numbers<int16_t>(value, count);
            case Kind::Int:
                return Numbers<int32_t>(value, count);
            case Kind::Long:
                return Numbers<int64_t>(value, count);
            case Kind::Double:
                return Numbers<double>(value, count);
            case Kind::String: {
                auto& text = As<Text>(value);
                return text.IsNull() ? Byte(0) : Bytes(text.data(), text.size());
            }
            case Kind::Octets: {
                auto& octets = As<base::Nullable<Octets>>(value);
                return octets.IsNull() ? Byte(0) : Bytes(octets.data(), octets.size());
            }
            case Kind::Record:
                return Record(static_cast<const MarshalData*>(As<SharedAny>(value).Object()));
            case Kind::List: {
                auto& list = As<base::AnyList>(value);
                return list.empty() ? Byte(0) : Container(type, {list.Elements(), list.size()});
            }
            case Kind::Map:
                return Container(type, type.container->elements(value));
            case Kind::Box:
                return Box(type, value);
            default:
                throw std::logic_error("a value that has no wire form");
        }
    }

    [[gnu::noinline]] void Container(const ValueType& type, base::Container::Elements elements) {
        Compact(static_cast<uint32_t>(elements.size));
        if (!elements.size) return;
        if (!type.key && type.element->kind <= Kind::Double) return Value(*type.element, elements.first, elements.size);
        auto element = static_cast<const char*>(elements.first);
        for (size_t i = 0; i < elements.size; ++i, element += type.container->stride) {
            if (type.key) Value(*type.key, element);
            Value(*type.element, element + type.container->valueOffset);
        }
    }

    [[gnu::noinline]] void Box(const ValueType& type, const void* box) {
        Value(*type.element, type.unbox(const_cast<void*>(box)));
    }

    [[gnu::noinline]] void Record(const MarshalData* record) {
        if (!record) return Byte(0);
        auto& schema = record->GetSchema();
        Byte(1);
        if (IsMessage(schema)) {
            auto message = static_cast<const Protocol*>(record);
            Compact(static_cast<uint32_t>(message->GetProtocolType()));
            Serial(message->GetSerial());
        } else {
            Compact(static_cast<uint32_t>(schema.number));
        }
        if (IsOpaque(schema)) return Outside([&] { record->marshal(os_); });
        Fields(*record, schema);
    }

    OctetsStream& os_;
    uint8_t* at_;
    uint8_t* end_;
};

class Reader {
public:
    explicit Reader(OctetsStream& os) : os_(os), at_(os.data() + os.position()), end_(os.end()) {}

    void Fields(base::Record& record, const base::Schema& schema) {
        // Records may hold records: a body that nests deeper than any real one would exhaust the stack.
        if (++depth_ > MAXIMUM_DEPTH) throw MarshalException("records nested too deeply");
        const base::Field* field = schema.fields.data();
        for (const base::Field* end = field + schema.fields.size(); field < end; field += field->run)
            Value(*field->type, field->In(record), field->run);
        --depth_;
    }

    void Close() { os_.position(static_cast<int32_t>(at_ - os_.data())); }

private:
    static constexpr int MAXIMUM_DEPTH = 1000;

    size_t Remain() const { return static_cast<size_t>(end_ - at_); }
    const uint8_t* Take(size_t size) {
        if (size > Remain()) [[unlikely]]
            throw MarshalException();
        at_ += size;
        return at_ - size;
    }
    uint8_t Byte() { return *Take(1); }

    uint32_t Compact() {
        if (at_ < end_ && *at_ < 0x80) return *at_++;
        if (Remain() >= 2 && *at_ < 0xC0) {
            at_ += 2;
            return (at_[-2] & 0x3Fu) << 8 | at_[-1];
        }
        Close();
        uint32_t number = os_.uncompact_uint32();
        at_ = os_.data() + os_.position();
        return number;
    }

    int32_t Serial() {
        if (at_ < end_ && *at_ < 0x40) return *at_++;
        Close();
        int32_t serial = os_.uncompact_sint32();
        at_ = os_.data() + os_.position();
        return serial;
    }

    Octets::Bytes Bytes() {
        uint32_t size = Compact();
        return {Take(size), size};
    }

    template <class T>
    void Numbers(void* numbers, size_t count) {
        ReadRun<T>(Take(count * sizeof(WireOf<T>)), numbers, count);
    }

    [[gnu::always_inline]] void Value(const ValueType& type, void* value, size_t count = 1) {
        switch (type.kind) {
            case Kind::Bool:
                return Numbers<bool>(value, count);
            case Kind::Byte:
                return Numbers<uint8_t>(value, count);
            case Kind::Short:
                return Numbers<int16_t>(value, count);
            case Kind::Int:
                return Numbers<int32_t>(value, count);
            case Kind::Long:
                return Numbers<int64_t>(value, count);
            case Kind::Double:
                return Numbers<double>(value, count);
            case Kind::String:
                return String(To<Text>(value));
            case Kind::Octets: {
                auto& octets = To<base::Nullable<Octets>>(value);
                if (Byte())
                    octets = Octets(Bytes());
                else
                    octets = nullptr;
                return;
            }
            case Kind::Record:
                return Record(*type.record, To<SharedAny>(value));
            case Kind::List:
            case Kind::Map:
                return Container(type, value);
            case Kind::Box:
                return Box(type, value);
            default:
                throw std::logic_error("a value that has no wire form");
        }
    }

    [[gnu::noinline]] void Box(const ValueType& type, void* box) { Value(*type.element, type.unbox(box)); }

    [[gnu::noinline]] void String(Text& text) {
        if (!Byte()) {
            text = nullptr;
            return;
        }
        auto bytes = Bytes();
        std::string_view characters(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        text = base::ToUtf8(characters);
    }

    // A field of a certain class is read into the object that it holds, whatever class the number names.
    [[gnu::noinline]] void Record(const base::Schema& declared, SharedAny& record) {
        if (!Byte()) {
            record = SharedAny();
            return;
        }
        auto number = static_cast<int32_t>(Compact());
        if (!record || !declared.create) record = Create(declared, number);
        auto object = static_cast<MarshalData*>(record.Object());
        if (IsMessage(declared)) {
            static_cast<Protocol*>(object)->SetSerial(Serial());
        }
        Fields(*object, object->GetSchema());
    }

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

    // Room grows with what was really read: a count alone takes no memory.
    [[gnu::noinline]] void Container(const ValueType& type, void* value) {
        const base::Container& container = *type.container;
        size_t size = Compact();
        if (size > Remain() / (LeastSize(*type.element) + (type.key ? LeastSize(*type.key) : 0)))
            throw MarshalException();
        if (!size || (!type.key && type.element->kind <= Kind::Double)) {
            void* numbers = container.renew(value, size);
            if (size) Value(*type.element, numbers, size);
            return;
        }
        constexpr size_t FIRST_STEP = 64;
        size_t room = std::min(size, FIRST_STEP);
        auto first = static_cast<char*>(container.renew(value, room));
        for (size_t i = 0; i < size; ++i) {
            if (i == room) first = static_cast<char*>(container.grow(value, room = std::min(size, room * 2)));
            char* element = first + i * container.stride;
            if (type.key) Key(*type.key, element);
            Element(*type.element, element + container.valueOffset);
        }
        if (type.key && !container.index(value)) throw MarshalException("a map holds a key twice");
    }

    void Element(const ValueType& type, void* element) {
        if (type.kind == Kind::Record && type.record->create) To<SharedAny>(element) = SharedAny(type.record->create());
        Value(type, element);
    }

    void Key(const ValueType& type, void* key) {
        Element(type, key);
        bool missing = type.kind == Kind::String   ? To<Text>(key).IsNull()
                       : type.kind == Kind::Record ? !To<SharedAny>(key)
                                                   : false;
        if (missing) throw MarshalException("a map's key is missing");
    }

    OctetsStream& os_;
    const uint8_t* at_;
    const uint8_t* end_;
    int depth_ = 0;
};

}  // namespace

bool IsMessage(const base::Schema& schema) {
    return &schema == &Protocol::SCHEMA || schema.parent == &Protocol::SCHEMA;
}

void WriteFields(OctetsStream& os, const MarshalData& record) {
    Writer writer(os);
    writer.Fields(record, record.GetSchema());
    writer.Close();
}

void ReadFields(OctetsStream& os, MarshalData& record) {
    Reader reader(os);
    reader.Fields(record, record.GetSchema());
    reader.Close();
}

}  // namespace Vortel::Common
