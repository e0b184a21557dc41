// Runs plays: random sequences of steps, each of which is a line of text. Each play has its own process and folder, so
// that it may even crash. If one fails, only the steps that matter for the failure are printed.
#pragma once

#include <fmt/format.h>
#include <sys/wait.h>

#include <filesystem>
#include <iostream>
#include <regex>
#include <set>

namespace fuzz {

using Steps = std::vector<std::string>;
using Tell = std::function<void(const std::string&)>;

struct Story {
    Steps steps;
    std::string failure;  // empty if all went well
};

// Runs `play` in a process of its own. It reports each step before doing it, and throws if something is wrong.
template <class Play>
Story Watch(const Play& play) {
    namespace fs = std::filesystem;
    std::string folder = fs::temp_directory_path() / "play-XXXXXX";
    int ends[2];
    if (!mkdtemp(folder.data()) || pipe(ends)) throw std::system_error(errno, std::generic_category(), folder);
    const pid_t child = fork();
    if (child == 0) {
        setenv("TMPDIR", folder.c_str(), 1);
        if (!std::getenv("TRACE"))
            for (FILE* stream : {stdout, stderr}) (void)!std::freopen("/dev/null", "w", stream);
        const Tell tell = [&](const std::string& line) { dprintf(ends[1], "%s\n", line.c_str()); };
        try {
            play(tell);
        } catch (const std::exception& failure) {
            const std::string text = failure.what();
            tell("! " + text.substr(0, text.find('\n')));
        }
        std::fflush(nullptr);
        _exit(0);
    }
    close(ends[1]);
    Story story;
    FILE* heard = fdopen(ends[0], "r");
    for (char line[4096]; std::fgets(line, sizeof line, heard);) {
        const std::string text(line, std::strlen(line) - 1);
        text.starts_with("! ") ? void(story.failure = text.substr(2)) : story.steps.push_back(text);
    }
    std::fclose(heard);
    int status = 0;
    waitpid(child, &status, 0);
    if (status) story.failure = fmt::format("ended by signal {}, status {}", WTERMSIG(status), WEXITSTATUS(status));
    std::error_code ignored;
    fs::remove_all(folder, ignored);
    return story;
}

// The failure without its numbers, which may differ each time.
inline std::string KindOf(const std::string& failure) {
    static const std::regex NUMBER("[-0-9.]+");
    return std::regex_replace(failure, NUMBER, "#");
}

// Removes steps that the failure doesn't need: half of them at a time at first, single ones in the end.
template <class Replay>
Steps Shorten(Story story, const Replay& replay) {
    Steps steps = std::move(story.steps);
    for (size_t part = steps.size() / 2; part > 0; part /= 2)
        for (size_t end = steps.size(); end > 0; end -= std::min(end, part)) {
            Steps fewer = steps;
            fewer.erase(fewer.begin() + ptrdiff_t(end - std::min(end, part)), fewer.begin() + ptrdiff_t(end));
            if (KindOf(replay(fewer).failure) == KindOf(story.failure)) steps = fewer;
        }
    return steps;
}

// Returns the step with this index, and an empty text after the last one.
using Next = std::function<std::string(size_t)>;

// Runs a play for each seed, in which a new Player does the steps that `choose` gives. Failures are printed with the
// few steps that lead to them.
//
//   fuzz_NAME                runs `seeds` seeds, from `first` on
//   fuzz_NAME FIRST COUNT    runs COUNT seeds, from FIRST on
//   fuzz_NAME - < steps.txt  runs these steps, one per line
template <class Player>
int TellStories(int count, char** arguments, uint64_t first, uint64_t seeds, Next (*choose)(uint64_t seed)) {
    const auto play = [](const Next& next) {
        return Watch([&](const Tell& tell) {
            Player player;
            std::string step;
            for (size_t i = 0; !(step = next(i)).empty(); ++i) {
                tell(step);
                player.Do(step);
            }
        });
    };
    const auto replay = [&](const Steps& steps) {
        return play([&](size_t i) { return i < steps.size() ? steps[i] : ""; });
    };
    const bool isTold = count == 2 && arguments[1] == std::string("-");
    Steps told;
    for (std::string line; isTold && std::getline(std::cin, line);) told.push_back(line);
    if (isTold) seeds = 1;
    if (count > 2) first = std::stoull(arguments[1]), seeds = std::stoull(arguments[2]);
    std::set<std::string> known;
    for (uint64_t seed = first; seed < first + seeds; ++seed) {
        const Story story = isTold ? replay(told) : play(choose(seed));
        std::cout << "seed " << seed << ": " << (story.failure.empty() ? "ok" : story.failure) << std::endl;
        if (story.failure.empty() || !known.insert(KindOf(story.failure)).second) continue;
        for (auto& step : Shorten(story, replay)) std::cout << "    " << step << std::endl;
    }
    return !known.empty();
}

}  // namespace fuzz
