// Turns cutscenes that were written as JSON into cinema files: make_cinema WRITTEN.json OUTPUT.bytes
#include <cstdio>
#include <fstream>

#include "cinema/file/block_file.h"
#include "cinema/file/written_form.h"

// Returns 0 when the file is written, 1 when reading, converting or writing fails, and 2 for a
// wrong number of arguments.
int main(int count, char** words) {
    if (count != 3) {
        std::fprintf(stderr, "cinema WRITTEN.json OUTPUT.bytes\n");
        return 2;
    }
    try {
        std::ifstream input(words[1], std::ios::binary);
        if (!input) throw std::runtime_error("It can't be read");
        std::string text(std::istreambuf_iterator<char>(input), {});
        Cinema::CinemaData cinema;
        Cinema::ReadWrittenForm(base::ParseJson(text, words[1]), cinema);
        // Opening the output empties it, so this waits until the source has been read and
        // converted.
        std::ofstream output(words[2], std::ios::binary);
        // Without the flush, a failure to write the buffered bytes would show only after the test.
        if (!(output << Cinema::WriteBlock(cinema)).flush())
            throw std::runtime_error(std::string(words[2]) + " can't be written");
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", words[1], error.what());
        return 1;
    }
}
