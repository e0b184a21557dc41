// The base of everything that crosses the wire: what its schema describes is written and read here, for all classes.
#pragma once

#include "base/schema.h"
#include "net/octets_stream.h"

namespace Vortel::Common {

// A value names a class that nobody registered.
struct UnknownNumber : std::runtime_error {
    explicit UnknownNumber(int32_t number) : std::runtime_error("no class has the number " + std::to_string(number)) {}
};

// A record, numbered among the records. Data classes are generated from the tables in schema/messages/.
class MarshalData : public base::Record {
public:
    static const base::Schema SCHEMA;

    virtual int32_t GetDataType() const { return GetSchema().number; }
    virtual OctetsStream& marshal(OctetsStream& os) const;
    // A malformed body ends in MarshalException or UnknownNumber, and leaves the record partly filled.
    virtual OctetsStream& unmarshal(OctetsStream& os);
    // One field by itself; false when there is none of that name.
    bool MarshalField(std::string_view fieldName, OctetsStream& os) const;
    bool UnmarshalField(std::string_view fieldName, OctetsStream& os);
    base::Shared<MarshalData> Clone() const;
    virtual std::string ToString() const;  // for logs: secrets show as empty texts

    // One prototype for each number; a number that is taken throws std::invalid_argument.
    static void Register(base::Shared<MarshalData> prototype);
    static base::Shared<MarshalData> Create(int32_t number);  // none when the number isn't registered
};

}  // namespace Vortel::Common

template <>
struct base::ValueOf<base::Nullable<Vortel::Common::Octets>> {
    using Octets = base::Nullable<Vortel::Common::Octets>;
    static std::optional<std::string_view> Bytes(const void* value) {
        auto& octets = *static_cast<const Octets*>(value);
        if (octets.IsNull()) return std::nullopt;
        return std::string_view(reinterpret_cast<const char*>(octets.data()), octets.size());
    }
    static void SetBytes(void* value, std::optional<std::string_view> bytes) {
        auto& octets = *static_cast<Octets*>(value);
        if (!bytes) return void(octets = nullptr);
        octets = Vortel::Common::Octets(std::span(reinterpret_cast<const uint8_t*>(bytes->data()), bytes->size()));
    }
    static constexpr ValueType TYPE{.kind = Kind::Octets,
                                    .size = sizeof(Octets),
                                    .copy = CopiedValue<Kind::Octets, Octets>::Copy,
                                    .bytes = Bytes,
                                    .setBytes = SetBytes};
};
