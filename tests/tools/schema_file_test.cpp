/*
 * Feeds small definition texts to SchemaFiles and compares the error that comes back. ErrorOf
 * writes a text to a temporary file, reads and checks it, and returns the message without the
 * path, or an empty string if there was no error. The cases thus fix both the wording and the line
 * that is named.
 */
#include "tools/schema/schema_file.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

namespace {

std::string ErrorOf(const std::string& definitions) {
    // The process id keeps test processes that run at the same time from sharing a file.
    auto file = std::filesystem::temp_directory_path() / ("schema_file_test_" + std::to_string(getpid()));
    // The unnamed stream is closed at the end of this statement, so the text is written before
    // Read opens the file.
    std::ofstream(file) << definitions;
    std::string error;
    try {
        SchemaFiles schema;
        schema.Read(file);
        schema.Check();
    } catch (const SchemaError& wrong) {
        // The message has to begin with the path, which is cut off because it differs between
        // runs. What remains starts with the line number.
        error = std::string(wrong.what()).substr(file.string().size());
    }
    std::filesystem::remove(file);
    return error;
}

TEST(SchemaFile, ErrorsNameFileAndLine) {
    struct Case {
        const char* definitions;
        const char* error;
    };
    // The last digit of a tag must fit the type: 0 for int, 6 for a nested type. In 1234/5671 the
    // second tag is that of the elements.
    for (auto& [definitions, error] : {
             Case{"record 1 A { int x }\nrecord 1 B {}", ":2: B has the number 1 of A"},
             Case{"record 1 A {\n int x\n Missing y\n}", ":3: nothing defines Missing"},
             Case{"record 1 A { int x; long x }", ":1: A has two fields called x"},
             Case{"record 1 A {}\nmessage 1 A (8) {}", ":2: A is defined twice"},
             Case{"record 1 A { B b }\nrecord 2 B { A a }", ":2: A holds itself"},
             Case{"record 1 A { int x long y }", ":1: expected ';' before 'long'"},
             Case{"record 1 A { map<int> x }", ":1: map takes 2 types"},
             Case{"nested A {\n 1230 int X\n 1230 int Y\n}", ":3: A has the tag 1230 twice"},
             Case{"nested A {\n 1230 int X\n skip 1230\n}", ":1: A has the tag 1230 twice"},
             Case{"nested A { 1234 int[] X }", ":1: an array, and nothing else, has a tag for its elements"},
             Case{"nested A { 1234 int X }", ":1: the tag 1234 must end in 0: X is int"},
             Case{"nested A { 1234/5671 int[] X }", ":1: the tag 5671 must end in 0: X is int"},
             Case{"nested A {}\nnested B { 1230 A X }", ":2: the tag 1230 must end in 6: X is A"},
             Case{"nested A : A {}", ":1: A derives from itself"},
             Case{"table A : Template {}", ":1: A has no Id to be filed by"},
             Case{"nested A {\n lookup B = A(X)\n}", ":2: A is no table"},
             Case{"load\n A", ":2: A is no table or single record"},
             Case{"recrod 1 A {}", ":1: expected a definition, found 'recrod'"},
             Case{"record 1 A {", ":1: expected a name, found ''"},
         })
        EXPECT_EQ(ErrorOf(definitions), error) << definitions;
}

TEST(SchemaFile, NumbersOfMessagesAndRecordsAreTwoSpaces) {
    // Both numbers are 1, A uses B before its definition, and the circle from A to B and back
    // through a map is accepted.
    EXPECT_EQ(ErrorOf("message 1 A (8) { B b; list<record> any }  # a comment\nrecord 1 B { map<int,list<A>> a }"), "");
}

}  // namespace
