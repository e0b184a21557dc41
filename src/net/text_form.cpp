// The text form of messages and records, for logs.
#include <fmt/format.h>

#include "net/protocol.h"

namespace Vortel::Common {
namespace {

using base::As;
using base::Kind;
using base::SharedAny;

void Append(std::string& text, const base::ValueType& type, const void* value);

// Walks the elements by raw address, since only their type descriptions are known here, and calls
// Append for each, which may come back here for nested containers. A null container gives null, an
// empty one gives [].
void AppendContainer(std::string& text, const base::ValueType& type, const void* value) {
    const base::Container& container = *type.container;
    if (container.isNull(value)) {
        text += "null";
        return;
    }
    auto elements = container.elements(value);
    auto element = static_cast<const char*>(elements.first);
    text += '[';
    for (size_t i = 0; i < elements.size; ++i, element += container.stride) {
        if (i) text += ',';
        // A key type marks a map, whose entries become objects in an array: a map from 1 to 2
        // gives [{"Key":1,"Value":2}].
        if (type.key) {
            text += "{\"Key\":";
            Append(text, *type.key, element);
            text += ",\"Value\":";
        }
        // An entry's key lies at its start and its value valueOffset bytes further on.
        Append(text, *type.element, element + container.valueOffset);
        if (type.key) text += '}';
    }
    text += ']';
}

void Append(std::string& text, const base::ValueType& type, const void* value) {
    auto to = std::back_inserter(text);
    switch (type.kind) {
        case Kind::Bool:
            text += As<bool>(value) ? "true" : "false";
            break;
        case Kind::Byte:
            fmt::format_to(to, "{}", As<uint8_t>(value));
            break;
        case Kind::Short:
            fmt::format_to(to, "{}", As<int16_t>(value));
            break;
        case Kind::Int:
            fmt::format_to(to, "{}", As<int32_t>(value));
            break;
        case Kind::Long:
            fmt::format_to(to, "{}", As<int64_t>(value));
            break;
        case Kind::Double:
            // Fifteen significant digits print 0.1 as 0.1, without the noise of its binary form.
            // Large numbers get an exponent, such as 1E+20, and digits after the fifteenth are
            // lost.
            fmt::format_to(to, "{:.15G}", As<double>(value));
            break;
        case Kind::String:
            fmt::format_to(to, "\"{}\"", std::string_view(As<base::Text>(value)));
            break;
        case Kind::Octets: {
            auto& octets = As<base::Nullable<Octets>>(value);
            text += octets.IsNull() ? "null" : '"' + octets.ToString() + '"';
            break;
        }
        case Kind::Record: {
            auto record = static_cast<const MarshalData*>(As<SharedAny>(value).Object());
            text += record ? record->ToString() : "null";
            break;
        }
        case Kind::List:
        case Kind::Map:
            AppendContainer(text, type, value);
            break;
        case Kind::Box:
            // The const_cast is needed only because unbox takes a mutable pointer; the value is
            // just read.
            Append(text, *type.element, type.unbox(const_cast<void*>(value)));
            break;
        default:
            throw std::logic_error("a value that has no text form");
    }
}

}  // namespace

// Gives {"Name":{"field":value}}. In the format strings a doubled brace prints one brace, but the
// closing pair is a plain string and ends both objects.
std::string MarshalData::ToString() const {
    auto& schema = GetSchema();
    std::string text = fmt::format("{{\"{}\":{{", schema.name);
    const char* separator = "";
    // A class directly below Protocol also shows its type and serial, ahead of its fields. The
    // separator is then a comma from the first field on.
    if (schema.parent == &IO::Protocol::SCHEMA) {
        auto& message = static_cast<const IO::Protocol&>(*this);
        text += fmt::format("\"type\":{},\"serial\":{}", message.GetProtocolType(), message.GetSerial());
        separator = ",";
    }
    for (auto& field : schema.fields) {
        text += fmt::format("{}\"{}\":", separator, field.name);
        separator = ",";
        // The name of a secret field stays in the text, but its value isn't even read, so it can't
        // reach a log.
        if (field.secret)
            text += "\"\"";
        else
            Append(text, *field.type, field.In(*this));
    }
    return text + "}}";
}

}  // namespace Vortel::Common
