// Generates the configuration records, their enumerations and the tables that hold them.
#include <algorithm>

#include "output.h"

namespace {

// Fields may be called like their type, so types are named in full.
std::string Qualified(const std::string& name) {
    // Turns a schema name into a full C++ name. Only the first dot is replaced, because an
    // enumeration has at most one scope in front: "Constant.RaceType" becomes
    // GameConfiguration::Constant::RaceType.
    std::string type = "GameConfiguration::" + name;
    if (size_t dot = type.find('.'); dot != std::string::npos) type.replace(dot, 1, "::");
    return type;
}

// Maps a schema type to the C++ type of a field. Lists recurse into their element type, so a list
// of a list of int becomes base::List<base::List<int32_t>>. Names that are neither a list nor in
// PLAIN are taken as names from the schema.
std::string CppType(const SchemaFiles& schema, const TypeName& type) {
    static const std::map<std::string, std::string> PLAIN{{"int", "int32_t"},       {"long", "int64_t"},
                                                          {"float", "float"},       {"bool", "bool"},
                                                          {"string", "base::Text"}, {"localized", "LocalizedText"}};
    if (type.name == "list") return "base::List<" + CppType(schema, type.parameters[0]) + ">";
    if (auto plain = PLAIN.find(type.name); plain != PLAIN.end()) return plain->second;
    std::string name = Qualified(type.name);
    // Enumerations are held by value, classes through base::Shared. That is why a header needs the
    // full enumeration, but can do with a forward declaration of a class until its struct is
    // written.
    return schema.enums.contains(type.name) ? name : "base::Shared<" + name + ">";
}

// Gives the initializer that follows the field name. Numbers, bools and enumerations get " = {}"
// and start at zero, even where an enumeration has no member with that value. Lists and strings
// start as null, and localized texts and class references rely on their own default constructors.
std::string Default(const SchemaFiles& schema, const TypeName& type) {
    if (type.name == "list" || type.name == "string") return " = nullptr";
    if (type.name == "localized" || schema.classes.contains(type.name)) return "";
    return " = {}";
}

// The result serves twice: as the base in the struct declaration and in WriteClass as the owner of
// the parent SCHEMA. So a base named here must have a static SCHEMA of its own.
std::string Base(const ClassBlock& block) {
    if (block.parent.empty()) return "IGameConfigurationBase";
    return block.parent == "Template" ? "Template" : Qualified(block.parent);
}

// Meant for cached fields only: every type other than CVector2 is treated as three-dimensional.
std::string VectorType(const FieldLine& field) {
    return field.type.name == "CVector2" ? "base::Vector2" : "base::Vector3";
}

// Writes either the enumerations with a scope or those without one. WriteHeader calls it twice for
// Constant: before the struct for names without a dot, and inside the struct for the others, so
// that Qualified finds both where it expects them.
void DeclareEnums(const SchemaFiles& schema, Output& out, bool ofConstant) {
    for (auto& [name, block] : schema.enums) {
        size_t dot = name.find('.');
        if ((dot != std::string::npos) != ofConstant) continue;
        // Without a dot, npos + 1 wraps around to 0 and the whole name is kept. For
        // "Constant.RaceType" the dot is at 8, so the name starts at 9: "RaceType".
        out("enum class {} : int32_t {", name.substr(dot + 1));
        for (auto& [member, value] : block.members) out("    {} = {},", member, value);
        out("};");
    }
}

// Writes the header of one class. The order of its parts matters: complete types that the struct
// needs come first, then forward declarations, then the struct, and the headers of the held
// classes come last.
void WriteHeader(const SchemaFiles& schema, const std::string& folder, const ClassBlock& block) {
    Output out(folder + "/" + block.name + ".h");
    std::set<std::string> held;
    bool hasEnums = block.name == "Constant", hasVectors = false;
    for (auto& field : block.fields) {
        CollectNames(field.type, held);
        hasVectors |= field.cached;
    }
    // Must run before the next statement, which removes the names of enumerations from the set.
    for (auto& name : held) hasEnums |= schema.enums.contains(name);
    std::erase_if(held, [&](auto& name) { return !schema.classes.contains(name); });
    // Tables that are only looked up need a forward declaration, since the struct just returns
    // pointers to them. They stay out of `held` and so get no include here; WriteTables adds it to
    // the source file.
    std::set<std::string> named = held;
    for (auto& lookup : block.lookups) named.insert(lookup.table);

    out("#pragma once");
    out("#include \"config/configuration.h\"");
    if (hasVectors) out("#include \"base/maths.h\"");
    // Constant.h declares all enumerations, so one include serves whichever of them the fields
    // use. It has to stand before the struct, which holds them by value.
    if (hasEnums && block.name != "Constant") out("#include \"config/tables/Constant.h\"");
    // A base class must be complete before the struct. Parents that the schema doesn't define,
    // such as Template, get no include of their own.
    if (schema.classes.contains(block.parent)) out("#include \"config/tables/{}.h\"", block.parent);
    out("namespace GameConfiguration {");
    for (auto& name : named) out("struct {};", name);
    if (block.name == "Constant") DeclareEnums(schema, out, false);
    out("struct {} : {} {", block.name, Base(block));
    if (block.name == "Constant") DeclareEnums(schema, out, true);
    out("    static const base::Schema SCHEMA;");
    out("    const base::Schema& GetSchema() const override;");
    // Only direct children of Template get this override. Classes further down inherit it, and
    // final keeps them from replacing it.
    if (block.parent == "Template") out("    int32_t GetId() const final { return Id; }");
    // The fields are declared in schema order with nothing in between. Run counts neighbours in
    // the same order, so reordering them here would make its counts wrong.
    for (auto& field : block.fields)
        out("    {} {}{};", CppType(schema, field.type), field.name, Default(schema, field.type));
    for (auto& lookup : block.lookups) out("    {}* {}() const;", Qualified(lookup.table), lookup.name);
    for (auto& field : block.fields)
        if (field.cached) out("    const {}& E{}() const;", VectorType(field), field.name);
    if (hasVectors) out("private:");
    // The cache is mutable because the const accessor that WriteClass generates fills it on the
    // first call.
    for (auto& field : block.fields)
        if (field.cached) out("    mutable std::optional<{}> _e{};", VectorType(field), field.name);
    out("};");
    out("}");
    // These specializations stand after the closing brace of GameConfiguration, because C++ allows
    // them only in a namespace that encloses base. Declaring them here keeps other sources from
    // instantiating the general template before they see that a special one exists.
    if (block.name == "Constant")
        for (auto& [name, enumeration] : schema.enums)
            out("template <> const base::EnumSchema base::EnumOf<{}>::SCHEMA;", Qualified(name));
    for (auto& name : held) out("#include \"config/tables/{}.h\"", name);
}

// Counts the adjacent four-byte fields from `at` on, which are written at once. Returns 1 for other fields.
size_t Run(const SchemaFiles& schema, const ClassBlock& block, size_t at) {
    size_t end = at;
    while (end < block.fields.size()) {
        auto& type = block.fields[end].type.name;
        // Enumerations count because DeclareEnums gives them int32_t as their underlying type. A
        // bool, a long or a reference ends the run.
        if (type != "int" && type != "float" && !schema.enums.contains(type)) break;
        ++end;
    }
    // For the fields int, enumeration, float, string the results from 0 to 3 are 3, 2, 1 and 1.
    // The last one comes from the maximum, as the loop stops at once there.
    return std::max<size_t>(end - at, 1);
}

// Writes the definitions of one class: first the static arrays, then the SCHEMA that refers to
// them, then the member functions. C++ has no arrays without elements, so an empty part gets no
// array and SCHEMA gets {} in its place.
void WriteClass(const SchemaFiles& schema, Output& out, const ClassBlock& block) {
    if (!block.fields.empty()) {
        out("static const base::Field {}_FIELDS[] = {", block.name);
        for (size_t i = 0; i < block.fields.size(); ++i) {
            auto& field = block.fields[i];
            // The type is taken with decltype from the declared field, so it can't drift from what
            // CppType wrote in the header. Only the fields of this block are listed; the schema of
            // the base is linked through .parent.
            out("    {.name = \"{}\", .type = &base::ValueOf<decltype({}::{})>::TYPE, .offset = offsetof({}, {}), "
                ".tag = {}, .elementTag = {}, .run = {}},",
                field.name, block.name, field.name, block.name, field.name, field.tag, field.elementTag,
                Run(schema, block, i));
        }
        out("};");
    }
    if (!block.oldTags.empty()) {
        std::string tags;
        // The comma after the last tag is allowed in an initializer: the tags 3 and 7 give {3, 7,
        // }.
        for (uint16_t tag : block.oldTags) tags += std::to_string(tag) + ", ";
        out("static const uint16_t {}_OLD_TAGS[] = {{}};", block.name, tags);
    }
    if (!block.lookups.empty()) {
        out("static const base::Lookup {}_LOOKUPS[] = {", block.name);
        // The lambda lets code that knows only base::Record call the lookup. Its cast holds only
        // for records of this class or of one derived from it. Returning the result as
        // base::Record* needs the complete type of the table.
        for (auto& lookup : block.lookups)
            out("    {\"{}\", &{}::SCHEMA, [](const base::Record& record) -> base::Record* { "
                "return static_cast<const {}&>(record).{}(); }},",
                lookup.name, lookup.table, block.name, lookup.name);
        out("};");
    }
    const bool hasVectors = std::ranges::any_of(block.fields, &FieldLine::cached);
    if (hasVectors) {
        out("static const base::VectorView {}_VECTORS[] = {", block.name);
        for (auto& field : block.fields)
            if (field.cached)
                out("    {\"E{}\", {}, [](const base::Record& record) -> const void* { "
                    "return &static_cast<const {}&>(record).E{}(); }},",
                    field.name, std::string(field.type.name == "CVector2" ? "true" : "false"), block.name, field.name);
        out("};");
    }
    // Designated initializers must keep the order in which base::Schema declares its members. Only
    // the address of the parent schema is used, so it doesn't matter which source file is
    // initialized first.
    out("const base::Schema {}::SCHEMA{.name = \"{}\", .parent = &{}::SCHEMA, .fields = {}, .oldTags = {},", block.name,
        block.name, Base(block), block.fields.empty() ? "{}" : block.name + "_FIELDS",
        block.oldTags.empty() ? "{}" : block.name + "_OLD_TAGS");
    out("    .lookups = {}, .vectors = {}, .create = []() -> base::Record* { return new {}; }};",
        block.lookups.empty() ? "{}" : block.name + "_LOOKUPS", hasVectors ? block.name + "_VECTORS" : "{}",
        block.name);
    out("const base::Schema& {}::GetSchema() const { return SCHEMA; }", block.name);
    // The key goes into the call as C++ text and is evaluated inside the member function, so it
    // can name fields of the record. The record is looked up anew on each call.
    for (auto& lookup : block.lookups)
        out("{}* {}::{}() const { return ConfigDataManager::Instance().Get{}({}); }", Qualified(lookup.table),
            block.name, lookup.name, lookup.table, lookup.key);
    for (auto& field : block.fields)
        if (field.cached) {
            // For a CVector3 field `pos` the accessor fills _epos with base::Vector3(pos->X,
            // pos->Y, pos->Z), or with base::Vector3(0) if `pos` is null. Either result is kept,
            // and later calls return it without reading the field again.
            std::string parts = field.name + "->X, " + field.name + "->Y";
            if (field.type.name == "CVector3") parts += ", " + field.name + "->Z";
            out("const {}& {}::E{}() const {", VectorType(field), block.name, field.name);
            out("    if (!_e{}) _e{} = {} ? {}({}) : {}(0);", field.name, field.name, field.name, VectorType(field),
                parts, VectorType(field));
            out("    return *_e{};", field.name);
            out("}");
        }
}

// Writes the member array and the EnumSchema of one enumeration. The array is named without the
// scope, because a dot can't stand in an identifier. The enumeration needs at least one member,
// since the smallest and the largest value are read from the set.
void WriteEnum(Output& out, const EnumBlock& block) {
    std::string variable = block.name.substr(block.name.find('.') + 1) + "_MEMBERS";
    std::set<int32_t> values;
    out("static const base::EnumMember {}[] = {", variable);
    for (auto& [name, value] : block.members) {
        out("    {\"{}\", {}},", name, value);
        values.insert(value);
    }
    out("};");
    // Without gaps the span from smallest to largest equals the count of different values. 1, 2, 5
    // span 5 but are 3 values, so there are gaps; 1, 1, 2 span 2 and are 2 values, so there are
    // none. The 64-bit arithmetic keeps the span of extreme values from overflowing.
    bool gaps = int64_t(*values.rbegin()) - *values.begin() + 1 != int64_t(values.size());
    out("template <> const base::EnumSchema base::EnumOf<{}>::SCHEMA{\"{}\", {}, {}, {}, {}};", Qualified(block.name),
        block.name, variable, *values.begin(), *values.rbegin(), std::string(gaps ? "true" : "false"));
}

// Generates ConfigTables, with a member for each class: a table of records with ids, or a single record.
void WriteRegister(const SchemaFiles& schema, const std::string& folder,
                   const std::vector<const ClassBlock*>& classes) {
    std::vector<std::pair<const ClassBlock*, bool>> members;  // a class, and whether a file fills its member
    std::set<std::string> loaded;
    // Members filled from files come first, in the order of the loads; the remaining classes
    // follow in the order of `classes`. A load that names an undefined class makes at() throw.
    for (auto& [name, place] : schema.loads) {
        members.emplace_back(&schema.classes.at(name), true);
        loaded.insert(name);
    }
    for (auto* block : classes)
        if (!loaded.contains(block->name)) members.emplace_back(block, false);
    auto isTable = [](const ClassBlock* block) { return block->kind == ClassKind::Table; };
    // The same function names the member in the struct, in the calls and in offsetof, so that they
    // agree: a table Hero becomes Heros, a single record Hero becomes HeroRef.
    auto memberName = [&](const ClassBlock* block) { return block->name + (isTable(block) ? "s" : "Ref"); };

    {
        // The block ends this Output before the one for catalogue.cpp is created.
        Output out(folder + "/catalogue.h");
        out("#pragma once");
        out("#include \"config/table.h\"");
        out("namespace GameConfiguration {");
        for (auto* block : classes) out("struct {};", block->name);
        out("struct ConfigTables {");
        for (auto& [block, isLoaded] : members)
            out(isTable(block) ? "    Table<{}> {};" : "    base::Shared<{}> {};", block->name, memberName(block));
        for (auto& [block, isLoaded] : members)
            if (isTable(block)) out("    {}* Get{}(int32_t id) const;", block->name, block->name);
        out("    // The first record with an id keeps it. One of a derived class stands in the tables of its bases, "
            "too.");
        for (auto& [block, isLoaded] : members)
            if (isTable(block)) out("    void Add{}(const base::Shared<{}>& item);", block->name, block->name);
        out("    // All members, those with a file first and in the order in which the files are read.");
        out("    static std::span<const TableMember> Members();");
        out("};");
        out("// All classes and enumerations, by name.");
        out("std::span<const base::Schema* const> Schemas();");
        out("std::span<const base::EnumSchema* const> Enums();");
        out("}");
    }
    Output out(folder + "/catalogue.cpp");
    out("#include \"config/tables/catalogue.h\"");
    for (auto* block : classes) out("#include \"config/tables/{}.h\"", block->name);
    out("namespace GameConfiguration {");
    for (auto* block : classes)
        if (isTable(block))
            out("{}* ConfigTables::Get{}(int32_t id) const { return {}.Find(id); }", block->name, block->name,
                memberName(block));
    for (auto* block : classes) {
        if (!isTable(block)) continue;
        out("void ConfigTables::Add{}(const base::Shared<{}>& item) {", block->name, block->name);
        // Walks from the class up through its parents and stops at the first one that the schema
        // doesn't define, such as Template or an empty name. For B derived from A, AddB adds the
        // item to Bs and then to As.
        for (const ClassBlock* owner = block; owner;) {
            out("    {}.Add(item);", memberName(owner));
            auto parent = schema.classes.find(owner->parent);
            owner = parent == schema.classes.end() ? nullptr : &parent->second;
        }
        out("}");
    }
    out("static const TableMember MEMBERS[] = {");
    // With the offset and the schema, code can go through all members without knowing their types.
    // The two flags say whether the member is a table and whether a file fills it.
    for (auto& [block, isLoaded] : members)
        out("    {\"{}\", &{}::SCHEMA, offsetof(ConfigTables, {}), {}, {}},", memberName(block), block->name,
            memberName(block), std::string(isTable(block) ? "true" : "false"),
            std::string(isLoaded ? "true" : "false"));
    out("};");
    out("std::span<const TableMember> ConfigTables::Members() { return MEMBERS; }");
    out("static const base::Schema* const SCHEMAS[] = {");
    for (auto* block : classes) out("    &{}::SCHEMA,", block->name);
    out("};");
    out("std::span<const base::Schema* const> Schemas() { return SCHEMAS; }");
    out("static const base::EnumSchema* const ENUMS[] = {");
    for (auto& [name, block] : schema.enums) out("    &base::EnumOf<{}>::SCHEMA,", Qualified(name));
    out("};");
    out("std::span<const base::EnumSchema* const> Enums() { return ENUMS; }");
    out("}");
}

}  // namespace

// Writes a header for each class that isn't a wire class, the catalogue, and the definitions
// spread over `sources` files, of which there must be at least one. The classes come from a map
// and so are sorted by name, which keeps the output the same from run to run.
void WriteTables(const SchemaFiles& schema, const std::string& folder, int sources) {
    std::vector<const ClassBlock*> classes;
    for (auto& [name, block] : schema.classes)
        if (!block.IsWire()) classes.push_back(&block);
    for (auto* block : classes) WriteHeader(schema, folder, *block);
    WriteRegister(schema, folder, classes);

    for (int i = 0; i < sources; ++i) {
        Output out(folder + "/tables_" + std::to_string(i) + ".cpp");
        // Multiplying before dividing leaves no class out: 10 classes in 3 files give 0 to 3, 3 to
        // 6 and 6 to 10. With fewer classes than files some ranges are empty, but their files are
        // still written.
        size_t from = classes.size() * i / sources, to = classes.size() * (i + 1) / sources;
        out("#include \"config/config_data_manager.h\"");
        for (size_t at = from; at < to; ++at) out("#include \"config/tables/{}.h\"", classes[at]->name);
        for (size_t at = from; at < to; ++at)
            for (auto& lookup : classes[at]->lookups) out("#include \"config/tables/{}.h\"", lookup.table);
        out("namespace GameConfiguration {");
        for (size_t at = from; at < to; ++at) WriteClass(schema, out, *classes[at]);
        out("}");
        // The enumeration schemas may be defined only once in the program, so they all go into the
        // first file, after the namespace is closed.
        if (i == 0) {
            out("#include \"config/tables/Constant.h\"");
            for (auto& [name, block] : schema.enums) WriteEnum(out, block);
        }
    }
}
