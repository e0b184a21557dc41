// Writes the generated files.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "schema_file.h"

// The text of a file that is being generated. Unchanged files keep their timestamps, so nothing is compiled again.
class Output {
public:
    explicit Output(std::string path) : path_(std::move(path)) {}
    ~Output() noexcept(false);
    Output(const Output&) = delete;

    // Appends a line; each {} stands for the next argument.
    template <class... Args>
    void operator()(std::string_view line, const Args&... args) {
        const std::string values[] = {std::string(), Text(args)...};
        const std::string* value = values;
        for (size_t at = 0; at < line.size(); ++at) {
            if (line.substr(at, 2) == "{}") {
                text_ += *++value;
                ++at;
            } else {
                text_ += line[at];
            }
        }
        text_ += '\n';
    }

private:
    static std::string Text(const std::string& text) { return text; }
    static std::string Text(int64_t number) { return std::to_string(number); }

    std::string path_;
    std::string text_;
};

// Adds the name of the type and those of its parameters: "list" and "GPosition" for a list of GPosition.
void CollectNames(const TypeName& type, std::set<std::string>& names);

void WriteMessages(const SchemaFiles& schema, const std::string& folder, int sources);
void WriteTables(const SchemaFiles& schema, const std::string& folder, int sources);
