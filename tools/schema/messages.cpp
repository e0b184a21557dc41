// Generates the classes of messages, and of the records in them.
#include "output.h"

namespace {

// Declared early because CppKey and CppType call each other for nested types.
std::string CppType(const SchemaFiles& schema, const TypeName& type);

// The C++ type of a map's keys. Lists and maps are boxed, so that they are compared by identity, as records are.
std::string CppKey(const SchemaFiles& schema, const TypeName& type) {
    std::string key = CppType(schema, type);
    return type.parameters.empty() ? key : "base::Shared<base::Box<" + key + ">>";
}

// Builds the type from the inside out: map<list<int>, string> becomes
// base::Map<base::Shared<base::Box<base::List<int32_t>>>, base::Text>. The schema must have passed
// Check, since the parameters are used without looking at their number.
std::string CppType(const SchemaFiles& schema, const TypeName& type) {
    static const std::map<std::string, std::string> PLAIN{
        {"bool", "bool"},
        {"byte", "uint8_t"},
        {"short", "int16_t"},
        {"int", "int32_t"},
        {"long", "int64_t"},
        {"double", "double"},
        {"string", "base::Text"},
        {"octets", "base::Nullable<Common::Octets>"},
        {"record", "base::Shared<Common::MarshalData>"},
        {"message", "base::Shared<IO::Protocol>"},
    };
    if (type.name == "list") return "base::List<" + CppType(schema, type.parameters[0]) + ">";
    if (type.name == "map")
        return "base::Map<" + CppKey(schema, type.parameters[0]) + ", " + CppType(schema, type.parameters[1]) + ">";
    auto plain = PLAIN.find(type.name);
    // A name outside the table is taken for a class of the schema; Check has already refused
    // unknown ones.
    return plain == PLAIN.end() ? "base::Shared<" + type.name + ">" : plain->second;
}

bool IsNumber(const TypeName& type) {
    static const std::set<std::string> NUMBERS{"bool", "byte", "short", "int", "long", "double"};
    return NUMBERS.contains(type.name);
}

// Numbers and bools would otherwise start with undefined values. The other types are left to their
// own constructors.
std::string Default(const TypeName& type) {
    return type.name == "bool" ? " = false" : IsNumber(type) ? " = 0" : "";
}

// The number of consecutive fields of the same type from `at` on. One call reads or writes them all.
size_t Run(const ClassBlock& block, size_t at) {
    // Three ints in a row give 3, 2 and 1 for the first, second and third, because WriteClass asks
    // for every field and not just for the start of a run.
    size_t end = at + 1;
    while (end < block.fields.size() && block.fields[end].type == block.fields[at].type) ++end;
    return end - at;
}

std::string Base(const ClassBlock& block) {
    return block.kind == ClassKind::Message ? "IO::Protocol" : "Common::MarshalData";
}

void WriteHeader(const SchemaFiles& schema, const std::string& folder, const ClassBlock& block) {
    Output out(folder + "/" + block.name + ".h");
    std::set<std::string> held;
    for (auto& field : block.fields) CollectNames(field.type, held);
    // Leaves only classes of the schema; words such as "list" and "int" need neither a declaration
    // nor a header.
    std::erase_if(held, [&](auto& name) { return !schema.classes.contains(name); });

    out("#pragma once");
    out("#include \"net/protocol.h\"");
    out("namespace Vortel::Realm {");
    // Held classes are declared before the class and their headers included after it. Thus two
    // classes can refer to each other, for example through lists, without either header needing
    // the other to be complete first.
    for (auto& name : held) out("struct {};", name);
    // Output replaces only a brace pair, so the single brace at the end is copied as it is.
    out("struct {} final : {} {", block.name, Base(block));
    if (block.kind == ClassKind::Message) out("    static constexpr int32_t PROTOCOL_TYPE = {};", block.number);
    out("    static constexpr int FIELDS = {};", block.fields.size());
    out("    static const base::Schema SCHEMA;");
    out("    {}();", block.name);
    out("    const base::Schema& GetSchema() const override;");
    out("    base::Shared<{}> Clone() const { return base::SharedCast<{}>(MarshalData::Clone()); }", block.name,
        block.name);
    for (auto& field : block.fields) out("    {} {}{};", CppType(schema, field.type), field.name, Default(field.type));
    out("};");
    out("}");
    for (auto& name : held) out("#include \"net/messages/{}.h\"", name);
}

void WriteClass(const SchemaFiles& schema, Output& out, const ClassBlock& block) {
    // C++ has no arrays of length zero, so a class without fields gets no array and an empty list
    // in its schema.
    if (!block.fields.empty()) {
        out("static const base::Field {}_FIELDS[] = {", block.name);
        for (size_t i = 0; i < block.fields.size(); ++i) {
            auto& field = block.fields[i];
            out("    {.name = \"{}\", .type = &base::ValueOf<decltype({}::{})>::TYPE, .offset = offsetof({}, {}), "
                ".run = {}{}},",
                field.name, block.name, field.name, block.name, field.name, Run(block, i),
                std::string(field.secret ? ", .secret = true" : ""));
        }
        out("};");
    }
    // The empty braces are passed as an argument, because Output would take them for a placeholder
    // if they stood in the line itself.
    out("const base::Schema {}::SCHEMA{.name = \"{}\", .parent = &{}::SCHEMA, .number = {}, .fields = {},", block.name,
        block.name, Base(block), block.number, block.fields.empty() ? "{}" : block.name + "_FIELDS");
    out("    .create = []() -> base::Record* { return new {}; }};", block.name);
    out("const base::Schema& {}::GetSchema() const { return SCHEMA; }", block.name);
    std::string base;
    if (block.kind == ClassKind::Message) base = " : Protocol(PROTOCOL_TYPE, " + std::to_string(block.maxSize) + ")";
    out("{}::{}(){} {", block.name, block.name, base);
    // Fields that are themselves records get an object at once, while lists and maps start empty.
    // This is why Checker refuses wire classes that hold themselves directly but allows it through
    // a list.
    for (auto& field : block.fields)
        if (schema.classes.contains(field.type.name))
            out("    {} = base::MakeShared<{}>();", field.name, field.type.name);
    out("}");
}

}  // namespace

void WriteMessages(const SchemaFiles& schema, const std::string& folder, int sources) {
    // The pointers lead into the schema's map, which doesn't change here. Its order by name makes
    // the output independent of the order of the definitions.
    std::vector<const ClassBlock*> classes;
    for (auto& [name, block] : schema.classes)
        if (block.IsWire()) classes.push_back(&block);
    for (auto* block : classes) WriteHeader(schema, folder, *block);

    for (int i = 0; i < sources; ++i) {
        Output out(folder + "/messages_" + std::to_string(i) + ".cpp");
        // Cuts the classes into nearly equal slices without gaps: ten classes in three files give
        // 0-3, 3-6 and 6-10. With more files than classes some hold no class, but they are still
        // written, so the set of files depends on `sources` alone.
        size_t from = classes.size() * i / sources, to = classes.size() * (i + 1) / sources;
        for (size_t at = from; at < to; ++at) out("#include \"net/messages/{}.h\"", classes[at]->name);
        out("namespace Vortel::Realm {");
        for (size_t at = from; at < to; ++at) WriteClass(schema, out, *classes[at]);
        out("}");
    }

    {
        // Output writes its file in the destructor, so this block finishes the header before the
        // .cpp file is begun.
        Output out(folder + "/catalogue.h");
        out("#pragma once");
        out("#include \"base/schema.h\"");
        out("namespace Vortel::Realm {");
        out("// All classes of the wire, by name.");
        out("std::span<const base::Schema* const> Schemas();");
        out("}");
    }
    Output out(folder + "/catalogue.cpp");
    out("#include \"net/messages/catalogue.h\"");
    for (auto* block : classes) out("#include \"net/messages/{}.h\"", block->name);
    out("namespace Vortel::Realm {");
    out("static const base::Schema* const SCHEMAS[] = {");
    for (auto* block : classes) out("    &{}::SCHEMA,", block->name);
    out("};");
    out("std::span<const base::Schema* const> Schemas() { return SCHEMAS; }");
    out("}");
}
