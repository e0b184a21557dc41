// Plays with the client by chance, one seed after the other: each gives the same play again. Called with the first seed
// and their number; without, a few are played, as the tests do.
#pragma once

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <unistd.h>

#include "tests/app/player.h"

extern "C" void __sanitizer_set_death_callback(void (*)()) __attribute__((weak));

namespace fuzz {

class Dice {
public:
    explicit Dice(uint64_t seed) : random_(seed) {}
    size_t Below(size_t count) { return count ? random_() % count : 0; }
    bool OneIn(size_t count) { return Below(count) == 0; }
    template <class List>
    auto& Any(List& list) {
        return *std::next(std::begin(list), ptrdiff_t(Below(std::size(list))));
    }

private:
    std::mt19937_64 random_;
};

// Nothing that is asked of the client may hold a frame for longer; checked builds are slower.
constexpr int LONGEST = 20;

// Says what was going on when the program ends before its time.
inline char lastAction[4000];
inline void Begin(const std::string& action) {
    std::snprintf(lastAction, sizeof lastAction, "%s\n", action.c_str());
    alarm(LONGEST);
}

inline void TellLastAction() {
    [[maybe_unused]] auto written = write(2, lastAction, strlen(lastAction));
}

template <class Play>
int Run(int count, char** arguments, int usual, Play play) {
    std::signal(SIGALRM, [](int) { abort(); });
    if (__sanitizer_set_death_callback)
        __sanitizer_set_death_callback(TellLastAction);
    else
        for (int signal : {SIGSEGV, SIGABRT, SIGFPE})
            std::signal(signal, [](int number) {
                TellLastAction();
                std::signal(number, SIG_DFL);
                raise(number);
            });
    const uint64_t first = count > 1 ? std::strtoull(arguments[1], nullptr, 10) : 1;
    const uint64_t seeds = count > 2 ? std::strtoull(arguments[2], nullptr, 10) : uint64_t(usual);
    size_t actions = 0;
    for (uint64_t seed = first; seed < first + seeds; ++seed) {
        std::printf("seed %llu, %zu so far\n", static_cast<unsigned long long>(seed), actions);
        std::fflush(stdout);
        Dice dice(seed);
        alarm(0);
        actions += play(dice);
    }
    alarm(0);
    std::printf("%zu actions\n", actions);
    return actions ? 0 : 1;
}

}  // namespace fuzz
