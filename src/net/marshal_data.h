// The base class of everything that is sent or received. It writes and reads the fields that a class's schema lists.
#pragma once

#include "base/schema.h"
#include "net/octets_stream.h"

namespace Vortel::Common {

// Thrown when received data names a class number that isn't registered.
struct UnknownNumber : std::runtime_error {
    explicit UnknownNumber(int32_t number) : std::runtime_error("no class has the number " + std::to_string(number)) {}
};

// A record that can be sent. Its number tells the receiver which class to create. Data classes are generated from the
// tables in schema/messages/.
class MarshalData : public base::Record {
public:
    static const base::Schema SCHEMA;

    virtual int32_t GetDataType() const { return GetSchema().number; }
    virtual OctetsStream& marshal(OctetsStream& os) const;
    // Throws MarshalException or UnknownNumber for a malformed body, and leaves the record partly filled.
    virtual OctetsStream& unmarshal(OctetsStream& os);
    // Write or read a single field. They return false if there is none of that name.
    bool MarshalField(std::string_view fieldName, OctetsStream& os) const;
    bool UnmarshalField(std::string_view fieldName, OctetsStream& os);
    base::Shared<MarshalData> Clone() const;
    virtual std::string ToString() const;  // for logs: secrets show as empty texts

    // Registers the prototype's class, so that Create finds it by its number. Throws std::invalid_argument if the
    // number is taken.
    static void Register(base::Shared<MarshalData> prototype);
    static base::Shared<MarshalData> Create(int32_t number);  // null if the number isn't registered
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
