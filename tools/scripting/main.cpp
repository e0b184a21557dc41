// Writes docs/scripting.md: all of the client that scripts can use, from the descriptions that the binding reads.
//   scripting_docs FILE          writes it
//   scripting_docs FILE --check  fails when the file is out of date
#include <cstdio>
#include <fstream>
#include <sstream>

#include "base/type.h"

using base::Member;
using base::MemberKind;
using base::Type;

namespace {

// The notation explained in this table is what Join, Line and WriteRecord produce, so change them
// together. The text is part of what --check compares: after any edit here the file has to be
// written anew. A closing parenthesis directly followed by a double quote would end the raw
// string.
constexpr const char* INTRODUCTION = R"(# What scripts can use

Generated from the class descriptions by `tools/docs`; the tests fail when it is out of date.

Classes stand in the global table under their full names: `Framework.SceneManager.Instance`.

| In this list | In a script |
|---|---|
| `Name(int)` | a constructor: `local made = Name(5)` |
| `.Find(string)` | a static function: `Name.Find("x")` |
| `:Play(float[, bool])` | a method: `object:Play(1)`; arguments in brackets may be left out |
| `-> int, string` | what comes back, in order. What a function changes in its arguments comes back behind its result |
| `value: int` | a field or property: `object.value`. `static` ones belong to the class: `Name.value` |
| `event onStop(int)` | `object.onStop:Add(f)` and `object.onStop:Remove(f)` with the same function |

- **Values** such as `Vector3` are copies: changing `object.position.x` changes a copy; set the whole `position`.
- **Objects** are the same in the client and in scripts, and equal when they are the same one. An object that was
  destroyed stays usable as "nothing": `Framework.LuaHelperUtil.IsNullObj(object)` is true, fields that held it are
  `nil`, and using its members is an error. The records that `Client.NetDataManager` always has, such as `roleInfo`,
  copy what is assigned to them: fill a record first, then assign it.
- **Lists** are the client's own and are used like tables: `list[1]` to `list[#list]`, `list[#list + 1] = value`,
  `ipairs(list)`, and `Add`, `Insert`, `Remove`, `RemoveAt`, `IndexOf`, `Contains`, `Clear`. Where a list is expected, a
  table does as well.
- **Maps** too: `map[key]`, `map[key] = nil`, `pairs(map)`, `#map` or `map.Count`, `ContainsKey`, `Remove`, `Clear`, and
  `Get` and `Set` for keys that are called like one of these, such as "Count" in a JSON object.
- **JSON** (`value`) comes as a copy of lists and maps, which a script can change down to the last part. Keep the copy
  while you use it, because the client makes a new one each time: `local data = json:Get("data")`. A table whose keys
  are 1, 2, 3 and so on becomes a list, any other a record, also `{1, nil, 3}`. So write ids as texts,
  `levels[tostring(id)]`: then the reader finds a record each time.
- **Enumerations** are tables of numbers: `GameConfiguration.Constant.CampType.Red`.
- **Bytes** are strings with any content. `nil` and `""` are different texts where the client tells them apart.
- **Functions**: `function(int, string) -> bool` gets these arguments and returns such a value. One that is added to an
  event or given to a service stays there until it is removed.
- **What must be given back**: files (`Unload` of the manager that loaded them) and groups of them (`Release`), models and
  marches (`Destroy` or `Remove` of their manager), widgets (the `Release...` beside the `Create...` that made them), and
  the cameras of the map and of previews (`Dispose`). Controls such as `XUI.XUIButton`, and what was given to them, go
  with their object, or before that with `Release`.
- **Whole numbers** (`long`), such as ids, are exact. Up to 2^53 they are ordinary numbers, beyond that the runtime's
  64-bit integers, which can't be keys of a table. Never put them into a text with `..` or `%s`: from 10^14 on that loses
  digits. `tostring(id)` and `%d` keep them all, and so do the client's functions that take a text; `tonumber` brings them
  back.
- **The device**: `io`, `os` and `loadfile` reach files below the client's own folder only. Time, date and sockets are
  there; other programs, libraries and the environment aren't.
- **The runtime**: `src/lua/binding/prelude.cpp` lists all of it that is there. Scripts are texts, never compiled code.
  Where a record or a list is expected, a table's own fields count, not what its metatable would give. Functions that
  call themselves fail with "stack overflow" in the end: through `gsub`, `sort` or the client some hundred levels deep,
  through coroutines 200.
)";

// Lists type names with the optional ones in brackets. The bracket opens before the comma, so what
// remains without it still reads well: float and bool with one required give "float[, bool]", and
// with none required "[float, bool]".
std::string Join(const std::vector<base::ValueInfo>& values, size_t required) {
    std::string text;
    for (size_t i = 0; i < values.size(); ++i) {
        if (i == required) text += '[';
        if (i) text += ", ";
        text += values[i].name;
    }
    // Optional arguments stand at the end, so one closing bracket is enough. If all are required,
    // the loop never opened one.
    return values.size() > required ? text + ']' : text;
}

// A value that may be of any class is called "object".
std::string NameOf(const base::ValueInfo& value) {
    // An empty name without a type stays empty. Line takes that as "no result" and leaves out the
    // arrow.
    return value.name.empty() && value.type ? "object" : value.name;
}

// Describes one member in the notation of the introduction. The parts are put together first for
// all kinds, and the switch picks those that apply: access for fields and properties, results for
// methods.
std::string Line(const Type& type, const Member& member) {
    std::string arguments = "(" + Join(member.parameters, member.required) + ")";
    // A missing setter is tested first, so a member with neither setter nor getter is shown as
    // read only. The ReadOnly mark wins even where a setter exists.
    std::string access = !member.set || member.Has("ReadOnly") ? " (read only)" : !member.get ? " (write only)" : "";
    const std::string value = NameOf(member.value);
    std::string results = value;
    // Arguments that the function changes follow its own result. A method that returns bool and
    // changes an int gives " -> bool, int"; without a result of its own it gives " -> int", with
    // no comma in front.
    for (auto& parameter : member.parameters)
        if (parameter.isReturned) results += (results.empty() ? "" : ", ") + parameter.name;
    std::string result = results.empty() ? "" : " -> " + results;
    switch (member.kind) {
        case MemberKind::Constructor:
            return type.ShortName() + arguments;
        case MemberKind::Field:
        case MemberKind::Property:
            return member.name + ": " + value + access;
        case MemberKind::StaticProperty:
            return "static " + member.name + ": " + value + access;
        case MemberKind::Constant:
            return "static " + member.name + ": " + value + " (constant)";
        case MemberKind::Event:
            return "event " + member.name + arguments;
        case MemberKind::Method:
            return ":" + member.name + arguments + result;
        case MemberKind::StaticMethod:
            return "." + member.name + arguments + result;
    }
    // Reached only if the kind is none of those above, as each case returns.
    return "";
}

// Operators get a line of their own: "+ - * ==".
std::string Operators(const Type& type) {
    // The order of this table is the order in the output. An operator that isn't listed here
    // doesn't show up in the document, because WriteClass skips all members whose names start with
    // two underscores.
    static const std::pair<const char*, const char*> SIGNS[] = {{"__add", "+"}, {"__sub", "-"}, {"__mul", "*"},
                                                                {"__div", "/"}, {"__eq", "=="}, {"__lt", "<"}};
    std::string signs;
    for (auto& [name, sign] : SIGNS)
        if (!type.Overloads(name).empty()) signs += std::string(" ") + sign;
    // Each sign brings its own space in front, so __add and __eq give "operators + ==". The empty
    // text tells WriteClass to write no line at all.
    return signs.empty() ? "" : "operators" + signs;
}

// Writes a section with a heading and a code block. Members of the bases aren't repeated: a line
// names each base, and the reader finds them in its section.
void WriteClass(std::ostream& out, const Type& type) {
    out << "\n### " << type.Name() << "\n\n```\n";
    for (const Type* base : type.Bases()) out << "has all of " << base->Name() << "\n";
    for (const Member& member : type.Members())
        if (!member.name.starts_with("__")) out << Line(type, member) << "\n";
    if (std::string operators = Operators(type); !operators.empty()) out << operators << "\n";
    out << "```\n";
}

// Writes a record on a single line, such as "Name : Base { int id; string text* }". A record
// without members becomes "Name { }".
void WriteRecord(std::ostream& out, const Type& type) {
    out << type.Name();
    if (const Type* base = type.FirstBase()) out << " : " << base->Name();
    out << " {";
    const char* separator = " ";
    for (const Member& member : type.Members()) {
        // The text above the records already says that `Name()` makes one, so constructors would
        // only repeat it.
        if (member.kind == MemberKind::Constructor) continue;
        // The first call gives a space and leaves "; " for all later ones, so the separator stands
        // only between members, also when constructors were skipped before the first.
        out << std::exchange(separator, "; ");
        // Methods are written as in the classes and are known by their leading colon. The star
        // marks only other members that have no setter.
        if (member.kind == MemberKind::Method)
            out << Line(type, member);
        else
            out << member.value.name << " " << member.name << (member.set ? "" : "*");
    }
    out << " }\n";
}

// Gives a line such as "Name { Red = 1, Blue = 2 }", with the members in the order in which
// EnumValues returns them.
void WriteEnum(std::ostream& out, const Type& type) {
    out << type.Name() << " {";
    const char* separator = " ";
    for (auto& [name, value] : type.EnumValues()) out << std::exchange(separator, ", ") << name << " = " << value;
    out << " }\n";
}

}  // namespace

// Builds the whole document in memory and then either writes it or compares it, so both modes work
// on the same text. The exit code is 0 for success, 1 for a file that is out of date and 2 for a
// call without a file name.
int main(int count, char** arguments) {
    if (count < 2) return std::puts("usage: scripting_docs FILE [--check]"), 2;
    auto types = Type::All();
    // Sorting by name makes the text independent of the order in which Type::All returns the
    // types. Without it the exact comparison below could fail although nothing had changed.
    std::sort(types.begin(), types.end(), [](auto* a, auto* b) { return a->Name() < b->Name(); });
    std::ostringstream text;
    text << INTRODUCTION;
    text << "\n## Classes\n";
    // The same sorted list is gone through once per section. Whatever is neither a record nor an
    // enumeration counts as a class.
    for (const Type* type : types)
        if (!type->IsRecord() && !type->IsEnum()) WriteClass(text, *type);
    text << "\n## Records\n\nMessages and configuration: `Name()` makes one, and all fields can be read and written "
            "but those "
         << "with a star: they follow from other fields, or are functions."
         << "\n\n```\n";
    for (const Type* type : types)
        if (type->IsRecord()) WriteRecord(text, *type);
    text << "```\n\n## Enumerations\n\n```\n";
    for (const Type* type : types)
        if (type->IsEnum()) WriteEnum(text, *type);
    text << "```\n";

    // With the file name alone the document is written. A further argument leads to the
    // comparison, which leaves the file as it is.
    if (count == 2) {
        // The temporary stream is closed at the end of this statement, so the text has left its
        // buffer before the return.
        std::ofstream(arguments[1]) << text.str();
        return 0;
    }
    std::stringstream known;
    // A file that can't be opened adds nothing, so `known` stays empty, differs from the text and
    // is reported as out of date.
    known << std::ifstream(arguments[1]).rdbuf();
    // The comparison is exact: a single changed space or a line edited by hand counts as out of
    // date.
    if (known.str() == text.str()) return 0;
    std::printf("%s is out of date. Write it anew with tools/docs and commit it.\n", arguments[1]);
    return 1;
}
