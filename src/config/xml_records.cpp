/*
 * Turns XML into records by walking the elements alongside a schema, which gives the type and
 * place of each field. The two entry functions parse the file and check its root; ReadRecord looks
 * up the field for each child, and ReadValue stores the text there, calling ReadRecord again for
 * nested records and itself for list elements. Bad input throws through all these levels, so no
 * partial table is returned. Nodes point into the pugi::xml_document, which therefore has to
 * outlive the reading.
 */
#include "config/xml_records.h"

#include <fmt/format.h>
#include <charconv>
#include <pugixml.hpp>

namespace GameConfiguration {
namespace {

using base::Kind;

// The path tells where to look: an Id of "x" gives 'x' is no value for
// /ArrayOfCostTemplate/CostTemplate/Id.
[[noreturn]] void Refuse(const pugi::xml_node& element) {
    throw std::runtime_error(fmt::format("'{}' is no value for {}", element.child_value(), element.path()));
}

pugi::xml_node Parse(pugi::xml_document& document, std::span<const uint8_t> file, const std::string& root) {
    auto result = document.load_buffer(file.data(), file.size());
    if (!result) {
        const auto read = file.first(std::min(size_t(result.offset), file.size()));
        const auto line = 1 + std::count(read.begin(), read.end(), '\n');
        throw std::runtime_error(fmt::format("line {}: {}", line, result.description()));
    }
    pugi::xml_node element = document.document_element();
    if (element.name() != root) throw std::runtime_error(fmt::format("<{}> in place of <{}>", element.name(), root));
    return element;
}

// The number must take up the whole text, so empty text, "12a", surrounding spaces and values
// outside the type's range are refused rather than read in part. from_chars also ignores the
// locale.
template <class Number>
Number ReadNumber(const pugi::xml_node& element) {
    std::string_view text = element.child_value();
    Number number{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) Refuse(element);
    return number;
}

bool ReadBool(const pugi::xml_node& element) {
    std::string_view text = element.child_value();
    if (text != "true" && text != "false" && text != "1" && text != "0") Refuse(element);
    return text == "true" || text == "1";
}

int32_t ReadEnum(const pugi::xml_node& element, const base::EnumSchema& type) {
    auto member = type.Find(std::string_view(element.child_value()));
    if (!member) Refuse(element);
    return member->value;
}

// The name of an array's elements in XML.
std::string_view ElementName(const base::ValueType& type) {
    switch (type.kind) {
        case Kind::Bool:
            return "boolean";
        case Kind::Int:
            return "int";
        case Kind::Long:
            return "long";
        case Kind::Float:
            return "float";
        case Kind::Enum:
            // DebugConsole.ShowEnum becomes ShowEnum. Without a dot, rfind returns npos, and npos
            // + 1 wraps to 0, which keeps the whole name.
            return type.enumeration->name.substr(type.enumeration->name.rfind('.') + 1);
        case Kind::Record:
            return type.record->name;
        default:
            return "string";
    }
}

AnyRecord ReadRecord(const pugi::xml_node& element, const base::Schema& type, UnknownFields unknown);

void ReadValue(const pugi::xml_node& element, const base::ValueType& type, void* value, UnknownFields unknown) {
    switch (type.kind) {
        case Kind::Bool:
            *static_cast<bool*>(value) = ReadBool(element);
            break;
        case Kind::Int:
            *static_cast<int32_t*>(value) = ReadNumber<int32_t>(element);
            break;
        case Kind::Long:
            *static_cast<int64_t*>(value) = ReadNumber<int64_t>(element);
            break;
        case Kind::Float:
            *static_cast<float*>(value) = ReadNumber<float>(element);
            break;
        case Kind::Enum:
            *static_cast<int32_t*>(value) = ReadEnum(element, *type.enumeration);
            break;
        case Kind::String:
            *static_cast<base::Text*>(value) = element.child_value();
            break;
        case Kind::Record:
            *static_cast<AnyRecord*>(value) = ReadRecord(element, *type.record, unknown);
            break;
        case Kind::List: {
            auto elements = element.children();
            // The elements are counted first because renew is told their number. Element i is then
            // written i * stride bytes from the start, as its C++ type isn't known here.
            auto at = static_cast<char*>(type.container->renew(value, std::distance(elements.begin(), elements.end())));
            for (auto& child : elements) {
                // A wrong name is refused even with UnknownFields::Skip, which concerns only the
                // fields of records.
                if (child.name() != ElementName(*type.element)) Refuse(child);
                ReadValue(child, *type.element, at, unknown);
                at += type.container->stride;
            }
            break;
        }
        default:
            Refuse(element);
    }
}

AnyRecord ReadRecord(const pugi::xml_node& element, const base::Schema& type, UnknownFields unknown) {
    // Fields that have no element keep what create gave them. A number given twice ends up as the
    // later one.
    auto record = AnyRecord(static_cast<IGameConfigurationBase*>(type.create()));
    for (auto& child : element.children())
        if (auto field = type.Find(child.name()))
            ReadValue(child, *field->type, field->In(*record), unknown);
        else if (unknown == UnknownFields::Refuse)
            throw std::runtime_error(fmt::format("{} has no field \"{}\"", type.name, child.name()));
    return record;
}

}  // namespace

std::vector<AnyRecord> ReadXmlTable(std::span<const uint8_t> file, const base::Schema& type, UnknownFields unknown) {
    pugi::xml_document document;
    std::vector<AnyRecord> records;
    for (auto& element : Parse(document, file, fmt::format("ArrayOf{}", type.name)).children()) {
        if (element.name() != type.name) Refuse(element);
        try {
            records.push_back(ReadRecord(element, type, unknown));
        } catch (const std::exception& error) {
            // Only this level adds a number, counted from 1: with two records stored, an error
            // anywhere inside the next begins with "record 3".
            throw std::runtime_error(fmt::format("record {}: {}", records.size() + 1, error.what()));
        }
    }
    return records;
}

AnyRecord ReadXmlRecord(std::span<const uint8_t> file, const base::Schema& type, UnknownFields unknown) {
    pugi::xml_document document;
    return ReadRecord(Parse(document, file, std::string(type.name)), type, unknown);
}

}  // namespace GameConfiguration
