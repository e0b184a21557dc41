// For programs that test the client with random actions. Each seed gives one sequence of actions, always the same. The
// arguments of a program are the first seed and the number of seeds; by default, it runs a few.
#pragma once

#include <sys/time.h>
#include <unistd.h>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <random>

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

// Limits each action of the client to two seconds of processor time (more in builds with sanitizers) and a minute of
// real time. Processor time doesn't depend on how busy the machine is.
inline void Limit(bool isLimited) {
    const itimerval work{{}, {isLimited ? __sanitizer_set_death_callback ? 20 : 2 : 0, 0}};
    setitimer(ITIMER_PROF, &work, nullptr);
    alarm(isLimited ? 60 : 0);
}

// The current action, which is printed if the program ends too early.
inline char lastAction[4000];
inline void Begin(const std::string& action) {
    std::snprintf(lastAction, sizeof lastAction, "%s\n", action.c_str());
    Limit(true);
}

inline int MegabytesInUse() {
    long all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return int(resident * sysconf(_SC_PAGESIZE) >> 20);
}

inline void TellLastAction() {
    [[maybe_unused]] auto written = write(2, lastAction, strlen(lastAction));
}

template <class Play>
int Run(int count, char** arguments, int usual, Play play) {
    for (int signal : {SIGALRM, SIGPROF}) std::signal(signal, [](int) { abort(); });
    const auto tell = [](int number) {
        TellLastAction();
        std::signal(number, SIG_DFL);
        raise(number);
    };
    std::signal(SIGABRT, tell);
    if (__sanitizer_set_death_callback)
        __sanitizer_set_death_callback(TellLastAction);
    else
        for (int signal : {SIGSEGV, SIGFPE}) std::signal(signal, tell);
    const uint64_t first = count > 1 ? std::strtoull(arguments[1], nullptr, 10) : 1;
    const uint64_t seeds = count > 2 ? std::strtoull(arguments[2], nullptr, 10) : uint64_t(usual);
    size_t actions = 0;
    for (uint64_t seed = first; seed < first + seeds; ++seed) {
        std::printf("seed %llu, %zu so far, %d MB\n", static_cast<unsigned long long>(seed), actions, MegabytesInUse());
        std::fflush(stdout);
        Dice dice(seed);
        Limit(false);
        actions += play(dice);
    }
    Limit(false);
    std::printf("%zu actions\n", actions);
    return actions ? 0 : 1;
}

}  // namespace fuzz
