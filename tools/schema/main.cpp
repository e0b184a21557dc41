// schema_compiler messages|tables FOLDER SOURCES FILE...
// Writes C++ classes into FOLDER: a header for each, and their definitions in .cpp files, whose number is SOURCES.
#include <cstdio>
#include <exception>
#include <fstream>
#include <sstream>

#include "output.h"

Output::~Output() noexcept(false) {
    std::stringstream present;
    present << std::ifstream(path_).rdbuf();
    if (present.str() == text_ || std::uncaught_exceptions()) return;
    std::ofstream out(path_);
    if (!(out << text_).flush()) throw std::runtime_error("can't write " + path_);
}

void CollectNames(const TypeName& type, std::set<std::string>& names) {
    names.insert(type.name);
    for (auto& parameter : type.parameters) CollectNames(parameter, names);
}

int main(int count, char** arguments) try {
    if (count < 5) throw std::runtime_error("usage: schema_compiler messages|tables FOLDER SOURCES FILE...");
    SchemaFiles schema;
    for (int i = 4; i < count; ++i) schema.Read(arguments[i]);
    schema.Check();
    auto write = std::string(arguments[1]) == "messages" ? WriteMessages : WriteTables;
    write(schema, arguments[2], std::stoi(arguments[3]));
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
