// The data definitions from the .schema files. schema/README.md explains how to write them.
#pragma once

#include <cstdint>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

struct Place {
    std::string file;
    int line = 0;
};

// Names the file and the line at fault.
struct SchemaError : std::runtime_error {
    SchemaError(const Place& place, const std::string& text)
        : std::runtime_error(place.file + ":" + std::to_string(place.line) + ": " + text) {}
};

struct TypeName {
    std::string name;                  // "int", "GPosition", "list", "map"; "list" for arrays, too
    std::vector<TypeName> parameters;  // of lists and maps
    bool operator==(const TypeName&) const = default;
};

struct FieldLine {
    Place place;
    TypeName type;
    std::string name;
    uint16_t tag = 0;
    uint16_t elementTag = 0;
    bool secret = false;
    bool cached = false;
};

struct LookupLine {
    Place place;
    std::string name, table, key;
};

enum class ClassKind { Message, Record, Table, Single, Nested };

struct ClassBlock {
    Place place;
    ClassKind kind;
    std::string name;
    std::string parent;
    int32_t number = 0;
    int32_t maxSize = 0;
    std::vector<FieldLine> fields;
    std::vector<LookupLine> lookups;
    std::vector<uint16_t> oldTags;

    bool IsWire() const { return kind == ClassKind::Message || kind == ClassKind::Record; }
};

struct EnumBlock {
    Place place;
    std::string name;  // "IAPProductType", or with its scope: "Constant.RaceType"
    std::vector<std::pair<std::string, int32_t>> members;
};

struct SchemaFiles {
    std::map<std::string, ClassBlock> classes;
    std::map<std::string, EnumBlock> enums;
    std::vector<std::pair<std::string, Place>> loads;

    void Read(const std::string& file);
    // Throws a SchemaError if the definitions don't fit together: for example, if two messages have the same number, or
    // if the type of a field isn't defined.
    void Check() const;
};
