/*
 * Reads schema files into SchemaFiles and checks the result as a whole. Split turns a file into
 * tokens, and Parser walks through them by recursive descent, adding classes, enums and loads to a
 * schema that several files share. Parsing doesn't look up the types, parents or tables that a
 * definition names, so they may be defined later or in another file. Check therefore belongs after
 * the last Read; Checker then tests how the definitions fit together. Both report a problem by
 * throwing a SchemaError with its place, so the first one found ends the work.
 */
#include "schema_file.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <set>
#include <sstream>

namespace {

struct Token {
    std::string text;  // a word or one sign; empty at the end of the file
    Place place;
};

bool IsWord(char c) {
    // The cast is needed because isalnum is undefined for negative chars. As the minus sign
    // belongs to words, "-5" is a single token.
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '.' || c == '-';
}

std::vector<Token> Split(const std::string& file) {
    std::ifstream in(file);
    if (!in) throw SchemaError({file, 0}, "can't be read");
    std::vector<Token> tokens;
    Place place{file, 0};
    for (std::string line; std::getline(in, line);) {
        ++place.line;
        // Drops a comment. Without a '#', find returns the largest size_t and min keeps the whole
        // line.
        line.resize(std::min(line.find('#'), line.size()));
        for (size_t at = 0; at < line.size();) {
            size_t end = at;
            while (end < line.size() && IsWord(line[end])) ++end;
            // A sign is a token of its own, and so is a space, which is dropped below. Without
            // this step the loop would never get past them. "list<int> a;" gives list, <, int, >,
            // a and ;.
            if (end == at) ++end;
            if (!std::isspace(static_cast<unsigned char>(line[at])))
                tokens.push_back({line.substr(at, end - at), place});
            at = end;
        }
    }
    // The empty token marks the end, so Next has something to return even for an empty file, and
    // errors there still have a place.
    tokens.push_back({"", place});
    return tokens;
}

class Parser {
public:
    Parser(SchemaFiles& schema, const std::string& file) : schema_(schema), tokens_(Split(file)) {}

    void File() {
        while (!Next().text.empty()) {
            Token keyword = Take();
            if (keyword.text == "message" || keyword.text == "record")
                WireClass(keyword);
            else if (keyword.text == "table" || keyword.text == "single" || keyword.text == "nested")
                ConfigurationClass(keyword);
            else if (keyword.text == "enum")
                Enumeration();
            else if (keyword.text == "load")
                Loads();
            else
                throw SchemaError(keyword.place, "expected a definition, found '" + keyword.text + "'");
        }
    }

private:
    static bool IsKeyword(const std::string& word) {
        static const std::set<std::string> KEYWORDS{"message", "record", "table", "single", "nested", "enum", "load"};
        return KEYWORDS.contains(word);
    }

    const Token& Next() const { return tokens_[at_]; }
    // Stays on the last token instead of running past it, so the parser can keep asking at the end
    // of the file. It returns a copy, which remains valid while parsing goes on.
    Token Take() { return tokens_[at_ + 1 < tokens_.size() ? at_++ : at_]; }
    bool TakeIf(const std::string& text) {
        if (Next().text != text) return false;
        Take();
        return true;
    }
    // Signs that carry no information are consumed here; a different token stays in place and is
    // named in the error.
    void Expect(const std::string& text) {
        if (!TakeIf(text)) throw SchemaError(Next().place, "expected '" + text + "', found '" + Next().text + "'");
    }
    std::string Word() {
        if (Next().text.empty() || !IsWord(Next().text[0]))
            throw SchemaError(Next().place, "expected a name, found '" + Next().text + "'");
        return Take().text;
    }
    int32_t Number(int base = 10) {
        const Token& token = Next();
        int32_t number = 0;
        auto [end, error] = std::from_chars(token.text.data(), token.text.data() + token.text.size(), number, base);
        // The whole token must be a number: the parse has to stop at the string's closing null, so
        // "12x" is refused. Empty text and values beyond 32 bits come back as errors from
        // from_chars.
        if (error != std::errc() || *end != 0) throw SchemaError(token.place, "'" + token.text + "' is no number");
        Take();
        return number;
    }
    // Tags are hexadecimal without a prefix: "0080" is 128. Refusing 0 leaves that value free to
    // mean "no tag" in a field's elementTag.
    uint16_t Tag() {
        Place place = Next().place;
        int32_t tag = Number(16);
        if (tag <= 0 || tag > 0xFFFF) throw SchemaError(place, "a tag has 16 bits and isn't 0");
        return static_cast<uint16_t>(tag);
    }
    // Fields are separated by a new line or a semicolon.
    void EndField(const Place& begun) {
        // "int a; int b" may share a line, "int a int b" may not. The last field needs no
        // semicolon before the closing brace.
        if (!TakeIf(";") && Next().text != "}" && Next().place.line == begun.line)
            throw SchemaError(begun, "expected ';' before '" + Next().text + "'");
    }

    void Add(ClassBlock block) {
        // emplace keeps an existing entry, so a second definition can't replace the first. It
        // receives a copy, since the error message still needs the block.
        auto [at, added] = schema_.classes.emplace(block.name, block);
        if (!added) throw SchemaError(block.place, block.name + " is defined twice");
    }

    // Calls itself for the parameters, so types nest to any depth. In "map<int, list<string>>" the
    // two closing signs are separate tokens, and each level takes its own.
    TypeName Type() {
        TypeName type{Word(), {}};
        if (TakeIf("<")) {
            do type.parameters.push_back(Type());
            while (TakeIf(","));
            Expect(">");
        }
        if (TakeIf("[")) {
            Expect("]");
            // "int[]" is stored exactly like "list<int>", so later steps know only one form of
            // array. A second pair of brackets isn't taken here and fails where the field's name
            // is expected.
            return {"list", {type}};
        }
        return type;
    }

    void WireClass(const Token& keyword) {
        ClassBlock block;
        block.place = keyword.place;
        block.kind = keyword.text == "message" ? ClassKind::Message : ClassKind::Record;
        block.number = Number();
        block.name = Word();
        // Only messages have a size limit, in parentheses after the name; WriteClass hands it on
        // to the constructor of the generated class.
        if (block.kind == ClassKind::Message) {
            Expect("(");
            block.maxSize = Number();
            Expect(")");
        }
        Expect("{");
        while (!TakeIf("}")) {
            FieldLine field;
            field.place = Next().place;
            // Read before the type, so a field whose type is called "secret" can't be written.
            field.secret = TakeIf("secret");
            field.type = Type();
            field.name = Word();
            EndField(field.place);
            block.fields.push_back(std::move(field));
        }
        Add(std::move(block));
    }

    void ConfigurationClass(const Token& keyword) {
        ClassBlock block;
        block.place = keyword.place;
        block.kind = keyword.text == "table"    ? ClassKind::Table
                     : keyword.text == "single" ? ClassKind::Single
                                                : ClassKind::Nested;
        block.name = Word();
        if (TakeIf(":")) block.parent = Word();
        Expect("{");
        while (!TakeIf("}")) {
            Place place = Next().place;
            // The tags must stand on the line of the word "skip". The next field also begins with
            // a tag, and the line is the only thing that tells them apart. At the end of the file
            // the text is empty, its first char is null, and the loop stops.
            if (TakeIf("skip")) {
                while (Next().place.line == place.line && IsWord(Next().text[0])) block.oldTags.push_back(Tag());
            } else if (TakeIf("lookup")) {
                // Reads "lookup NAME = TABLE(KEY)". Values in braces are evaluated from left to
                // right, and whether table and key exist is left to CheckLookup.
                LookupLine lookup{place, Word(), "", ""};
                Expect("=");
                lookup.table = Word();
                Expect("(");
                lookup.key = Word();
                Expect(")");
                block.lookups.push_back(lookup);
            } else {
                FieldLine field;
                field.place = place;
                field.tag = Tag();
                // An array has a second tag for its elements: "0014/0020 int[] Ids" gives the tag
                // 0x14 and the element tag 0x20. CheckTags makes sure that arrays, and no other
                // fields, have one.
                if (TakeIf("/")) field.elementTag = Tag();
                field.type = Type();
                field.name = Word();
                if (Next().place.line == place.line) field.cached = TakeIf("cached");
                block.fields.push_back(std::move(field));
            }
            EndField(place);
        }
        Add(std::move(block));
    }

    void Enumeration() {
        EnumBlock block;
        block.place = Next().place;
        block.name = Word();
        Expect("{");
        int32_t value = 0;
        while (!TakeIf("}")) {
            std::string name = Word();
            if (TakeIf("=")) value = Number();
            // Counts on from the last value, as C++ does: A, B = 5, C become 0, 5 and 6. The
            // commas between members are optional.
            block.members.emplace_back(name, value++);
            TakeIf(",");
        }
        if (block.members.empty()) throw SchemaError(block.place, block.name + " has no members");
        auto [at, added] = schema_.enums.emplace(block.name, block);
        if (!added) throw SchemaError(block.place, block.name + " is defined twice");
    }

    void Loads() {
        // The list has no closing sign: it runs over any number of lines up to the next keyword or
        // the end of the file. A class named like a keyword therefore can't be loaded.
        while (!Next().text.empty() && !IsKeyword(Next().text)) {
            Place place = Next().place;
            schema_.loads.emplace_back(Word(), place);
        }
    }

    SchemaFiles& schema_;
    std::vector<Token> tokens_;
    size_t at_ = 0;
};

class Checker {
public:
    explicit Checker(const SchemaFiles& schema) : schema_(schema) {}

    // The order within a class matters. CheckParent rules out endless chains of parents before
    // CheckLookup follows them, and CheckType makes sure that lists have their one parameter
    // before CheckTags and CheckCycle read it.
    void Run() {
        for (auto& [name, block] : schema_.classes) {
            if (block.IsWire()) CheckNumber(block);
            if (!block.parent.empty()) CheckParent(block);
            CheckNames(block);
            for (auto& field : block.fields) CheckType(block, field, field.type);
            if (!block.IsWire()) CheckTags(block);
            for (auto& lookup : block.lookups) CheckLookup(block, lookup);
            CheckCycle(block, block);
        }
        std::set<std::string> loaded;
        for (auto& [name, place] : schema_.loads) {
            auto block = Find(name);
            if (!block || (block->kind != ClassKind::Table && block->kind != ClassKind::Single))
                throw SchemaError(place, name + " is no table or single record");
            // Loading is limited to one entry for each name. Single records must have one, as
            // tested below, while a table may go without.
            if (!loaded.insert(name).second) throw SchemaError(place, name + " is loaded twice");
        }
        for (auto& [name, block] : schema_.classes)
            if (block.kind == ClassKind::Single && !loaded.contains(name))
                throw SchemaError(block.place, name + " is a single record, but no file is loaded for it");
    }

private:
    // Gives null for unknown names and for the empty one, which is how the walks along parents
    // come to an end.
    const ClassBlock* Find(const std::string& name) const {
        auto found = schema_.classes.find(name);
        return found == schema_.classes.end() ? nullptr : &found->second;
    }

    void CheckNumber(const ClassBlock& block) {
        // The kind is part of the key, so a message and a record may have the same number but two
        // messages may not.
        auto [other, added] = numbers_.try_emplace({block.kind, block.number}, &block);
        if (!added)
            throw SchemaError(block.place, block.name + " has the number " + std::to_string(block.number) + " of " +
                                               other->second->name);
    }

    void CheckParent(const ClassBlock& block) {
        // This base needs no definition in the schema.
        if (block.parent == "Template") return;
        const ClassBlock* parent = Find(block.parent);
        if (!parent || parent->IsWire()) throw SchemaError(block.place, "nothing defines " + block.parent);
        // A chain may run into a circle that doesn't include this class: with A under B, B under C
        // and C under B, the walk from A never meets A again. The count of steps ends it, since a
        // proper chain can't have more parents than there are classes.
        for (size_t steps = 0; parent; parent = Find(parent->parent))
            if (parent == &block || ++steps > schema_.classes.size())
                throw SchemaError(block.place, block.name + " derives from itself");
    }

    void CheckNames(const ClassBlock& block) {
        std::set<std::string> names;
        for (auto& field : block.fields)
            if (!names.insert(field.name).second)
                throw SchemaError(field.place, block.name + " has two fields called " + field.name);
    }

    void CheckType(const ClassBlock& block, const FieldLine& field, const TypeName& type) {
        static const std::set<std::string> WIRE{"bool",   "byte",   "short",  "int",    "long",
                                                "double", "string", "octets", "record", "message"};
        static const std::set<std::string> CONFIGURATION{"int", "float", "long", "bool", "string", "localized"};
        // Maps exist only on the wire. In a table, "map<int, int>" is refused because no
        // parameters are expected there.
        size_t parameters = type.name == "list" ? 1 : type.name == "map" && block.IsWire() ? 2 : 0;
        if (type.parameters.size() != parameters)
            throw SchemaError(field.place, type.name + " takes " + std::to_string(parameters) + " types");
        for (auto& parameter : type.parameters) CheckType(block, field, parameter);
        // Lists and maps are finished at this point, as the recursion has checked what they
        // contain.
        if (parameters || (block.IsWire() ? WIRE : CONFIGURATION).contains(type.name)) return;
        const ClassBlock* named = Find(type.name);
        // Wire classes may hold only wire classes, and configuration classes only their own sort.
        // Enums are known just to configuration classes.
        bool known = named ? named->IsWire() == block.IsWire() : !block.IsWire() && schema_.enums.contains(type.name);
        if (!known) throw SchemaError(field.place, "nothing defines " + type.name);
    }

    void CheckTags(const ClassBlock& block) {
        std::set<uint16_t> tags;
        auto add = [&](uint16_t tag, const Place& place) {
            char text[8];
            snprintf(text, sizeof text, "%04X", tag);
            if (!tags.insert(tag).second) throw SchemaError(place, block.name + " has the tag " + text + " twice");
        };
        for (auto& field : block.fields) {
            add(field.tag, field.place);
            const bool isArray = field.type.name == "list";
            // Zero stands for a missing element tag, so both sides must agree: a list without one
            // is refused, and so is another field that has one.
            if (isArray != (field.elementTag != 0))
                throw SchemaError(field.place, "an array, and nothing else, has a tag for its elements");
            CheckWireType(block, field, field.tag, field.type);
            if (isArray) CheckWireType(block, field, field.elementTag, field.type.parameters[0]);
        }
        // Retired tags count as used, so a new field can't be given one that old data may still
        // contain.
        for (uint16_t tag : block.oldTags) add(tag, block.place);
        // Asked only of tables directly below "Template"; a table that derives from another class
        // isn't tested for the field.
        if (block.kind == ClassKind::Table && block.parent == "Template" &&
            std::none_of(block.fields.begin(), block.fields.end(), [](auto& field) { return field.name == "Id"; }))
            throw SchemaError(block.place, block.name + " has no Id to be filed by");
    }

    // The last four bits of a tag are the wire type, by which old clients skip tags that they don't know. An int's
    // tag ends in 0. If another field already has that tag, the int's may end in 1, like that of a float, which also
    // takes four bytes.
    void CheckWireType(const ClassBlock& block, const FieldLine& field, uint16_t tag, const TypeName& type) {
        static const std::map<std::string, int> WIRE_TYPES{{"int", 0},  {"float", 1}, {"string", 2}, {"localized", 2},
                                                           {"bool", 3}, {"list", 4},  {"long", 7}};
        auto plain = WIRE_TYPES.find(type.name);
        // Enums are written as ints and so end in 0; whatever is neither a plain type nor an enum
        // is a class and ends in 6.
        const int wanted = plain != WIRE_TYPES.end() ? plain->second : schema_.enums.contains(type.name) ? 0 : 6;
        auto isTaken = [&](int other) {
            return std::any_of(block.fields.begin(), block.fields.end(), [&](auto& each) { return each.tag == other; });
        };
        // An int with the tag 0031 passes only if a field of the same class has 0030. A float with
        // 0031 passes in any case, because 1 is its regular ending.
        if ((tag & 15) == wanted || (wanted == 0 && (tag & 15) == 1 && isTaken(tag - 1))) return;
        char text[8];
        snprintf(text, sizeof text, "%04X", tag);
        throw SchemaError(field.place, "the tag " + std::string(text) + " must end in " + std::to_string(wanted) +
                                           ": " + field.name + " is " + (type.name == "list" ? "an array" : type.name));
    }

    void CheckLookup(const ClassBlock& block, const LookupLine& lookup) {
        const ClassBlock* table = Find(lookup.table);
        if (!table || table->kind != ClassKind::Table) throw SchemaError(lookup.place, lookup.table + " is no table");
        // The key may also be a field of a parent, so the search climbs until a class has it or
        // the chain ends.
        for (const ClassBlock* owner = &block; owner; owner = Find(owner->parent))
            for (auto& field : owner->fields)
                if (field.name == lookup.key) return;
        throw SchemaError(lookup.place, block.name + " has no field " + lookup.key);
    }

    // Refuses classes that hold records of their own class, directly or through others: creating one would create
    // records without end. For configuration records, arrays count as well, because a file could nest them endlessly.
    void CheckCycle(const ClassBlock& start, const ClassBlock& block) {
        for (auto& field : block.fields) {
            // In wire classes a list keeps the name "list", for which Find has no class, so the
            // search stops there: such lists are created empty. In configuration classes the
            // search goes on with the element's type.
            const TypeName& type = field.type.name == "list" && !block.IsWire() ? field.type.parameters[0] : field.type;
            const ClassBlock* held = Find(type.name);
            if (held == &start) throw SchemaError(field.place, start.name + " holds itself");
            // Each held class is entered once for each start. Otherwise a circle among held
            // classes that doesn't include the start would never end the recursion.
            if (held && seen_.insert({&start, held}).second) CheckCycle(start, *held);
        }
    }

    const SchemaFiles& schema_;
    // Filled while Run goes through the classes, so the later of two classes with the same number
    // gets the error, which names the earlier one.
    std::map<std::pair<ClassKind, int32_t>, const ClassBlock*> numbers_;
    std::set<std::pair<const ClassBlock*, const ClassBlock*>> seen_;  // a class and one that it holds, directly or not
};

}  // namespace

void SchemaFiles::Read(const std::string& file) {
    // Definitions are added as they are parsed, so those before an error stay in the schema.
    Parser(*this, file).File();
}

void SchemaFiles::Check() const {
    Checker(*this).Run();
}
