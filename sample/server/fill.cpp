/*
 * Builds the sample's messages from JSON by walking the schemas of their classes. Fill looks each
 * JSON name up in the record's schema and hands the field's type and address to Set, which calls
 * itself, SetElements or Fill again for nested values. Input that names an unknown class or field
 * throws, and what was set before the throw stays set.
 */
#include "fill.h"

#include "net/messages/catalogue.h"

namespace sample {
namespace {

using nlohmann::json;
using Vortel::Common::Octets;

[[noreturn]] void Refuse(const std::string& what) {
    throw std::invalid_argument("answers: " + what);
}

const base::Schema& FindClass(std::string_view name) {
    for (const base::Schema* schema : Vortel::Realm::Schemas())
        if (schema->name == name) return *schema;
    Refuse("no message is called '" + std::string(name) + "'");
}

base::SharedAny MakeNamed(const json& named) {
    if (!named.is_object() || named.size() != 1) Refuse("expected {\"ClassName\": {...}}, found " + named.dump());
    base::SharedAny made(FindClass(named.begin().key()).create());
    Fill(static_cast<base::Record&>(*made.Object()), named.begin().value());
    return made;
}

// The cast checks nothing, so T must be the very type that the field is stored as.
template <class T>
void Put(void* value, const json& source) {
    *static_cast<T*>(value) = source.get<T>();
}

void Set(const base::ValueType& type, void* value, const json& source);

void SetElements(const base::ValueType& type, void* value, const json& source) {
    // renew is told the number of elements, and the loop then steps through raw memory by stride,
    // so both must go by the same source.
    auto* at = static_cast<char*>(type.container->renew(value, source.size()));
    for (const auto& [name, element] : source.items()) {
        if (type.kind == base::Kind::List) {
            Set(*type.element, at, element);
        } else {
            bool pair = source.is_array();
            bool text = type.key->kind == base::Kind::String;
            // A JSON object has only text keys, so for a map with other keys the text is parsed:
            // "12" becomes the number 12. In the list form, [[12, "a"]], key and value are taken
            // as they are.
            Set(*type.key, at, pair ? element.at(0) : text ? json(name) : json::parse(name));
            Set(*type.element, at + type.container->valueOffset, pair ? element.at(1) : element);
        }
        at += type.container->stride;
    }
    // The index is built once all keys are in place. It fails if two are equal, as in [[1, 2], [1,
    // 3]].
    if (type.kind == base::Kind::Map && !type.container->index(value)) Refuse("a key stands twice in " + source.dump());
}

void Set(const base::ValueType& type, void* value, const json& source) {
    switch (type.kind) {
        case base::Kind::Bool:
            return Put<bool>(value, source);
        case base::Kind::Byte:
            return Put<uint8_t>(value, source);
        case base::Kind::Short:
            return Put<int16_t>(value, source);
        case base::Kind::Int:
        case base::Kind::Enum:
            return Put<int32_t>(value, source);
        case base::Kind::Long:
            return Put<int64_t>(value, source);
        case base::Kind::Float:
            return Put<float>(value, source);
        case base::Kind::Double:
            return Put<double>(value, source);
        case base::Kind::String:
            *static_cast<base::Text*>(value) = source.get<std::string>();
            return;
        case base::Kind::Octets:
            *static_cast<base::Nullable<Octets>*>(value) = FromHex(source.get<std::string>());
            return;
        case base::Kind::List:
        case base::Kind::Map:
            return SetElements(type, value, source);
        case base::Kind::Box:
            return Set(*type.element, type.unbox(value), source);
        case base::Kind::Record: {
            auto& record = *static_cast<base::SharedAny*>(value);
            // A type without create can't tell which class to make, so the JSON has to name it.
            if (!type.record->create) {
                record = MakeNamed(source);
            } else {
                record = base::SharedAny(type.record->create());
                Fill(static_cast<base::Record&>(*record.Object()), source);
            }
        }
    }
}

}  // namespace

Octets FromHex(const std::string& hex) {
    Octets bytes;
    // Two digits give one byte: "0aff" becomes 10 and 255. Digits such as "zz" make stoi throw.
    for (size_t i = 0; i + 1 < hex.size(); i += 2)
        bytes.push_back(static_cast<uint8_t>(std::stoi(hex.substr(i, 2), nullptr, 16)));
    return bytes;
}

// Fields that the JSON doesn't name keep their values, so Fill can also be laid over a record that
// is already filled.
void Fill(base::Record& record, const json& fields) {
    for (const auto& [name, value] : fields.items()) {
        const base::Field* field = record.GetSchema().Find(name);
        if (!field) Refuse(std::string(record.GetSchema().name) + " has no field '" + name + "'");
        Set(*field->type, field->In(record), value);
    }
}

base::Shared<Vortel::IO::Protocol> MakeMessage(const json& named) {
    // A leading digit tells a type number from a class name, which can't begin with one in C++.
    if (named.is_object() && named.size() == 1 && std::isdigit(named.begin().key()[0])) {
        auto message = base::MakeShared<Vortel::IO::LuaProtocol>(std::stoi(named.begin().key()));
        message->data = FromHex(named.begin().value()).getBytes();
        return message;
    }
    return base::SharedCast<Vortel::IO::Protocol>(MakeNamed(named));
}

}  // namespace sample
