#include "bench/ratio.h"

#include <cstdio>

#include "base/memory.h"

namespace bench {
namespace {

struct Entry {
    std::string name;
    double allowed;
    std::function<double()> measure;
};

std::vector<Entry>& Entries() {
    static std::vector<Entry> entries;
    return entries;
}

double Median(std::vector<double> values) {
    std::nth_element(values.begin(), values.begin() + values.size() / 2, values.end());
    return values[values.size() / 2];
}

double Time(const std::function<void()>& work, int repeats) {
    auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < repeats; ++i) work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() / repeats;
}

int RepeatsFor(const std::function<void()>& work, double seconds) {
    int repeats = 1;
    while (Time(work, repeats) * repeats < seconds) repeats *= 2;
    return repeats;
}

// Our code and the reference run in turns, so that a brief load on the machine slows both down.
double MeasureRatio(const std::function<Measurement()>& prepare) {
    Measurement measurement = prepare();
    int ours = RepeatsFor(measurement.ours, 0.02);
    int reference = RepeatsFor(measurement.reference, 0.02);
    std::vector<double> ratios;
    for (int round = 0; round < 15; ++round)
        ratios.push_back(Time(measurement.ours, ours) / Time(measurement.reference, reference));
    return Median(std::move(ratios));
}

}  // namespace

Ratio::Ratio(std::string name, double allowed, std::function<Measurement()> prepare) {
    Entries().push_back({std::move(name), allowed, [prepare] { return MeasureRatio(prepare); }});
}

Figure::Figure(std::string name, double allowed, std::function<double()> measure) {
    Entries().push_back({std::move(name), allowed, [measure] { return Median({measure(), measure(), measure()}); }});
}

double Seconds(const std::function<void()>& work) {
    int repeats = RepeatsFor(work, 0.02);
    double best = Time(work, repeats);
    for (int round = 0; round < 5; ++round) best = std::min(best, Time(work, repeats));
    return best;
}

}  // namespace bench

// Runs a measurement and prints its result.
static bool Holds(const bench::Entry& entry, const char* otherwise) {
    const double measured = entry.measure();
    const bool holds = measured <= entry.allowed;
    std::printf("%-70s %8.3f of %8.3f  %s\n", entry.name.c_str(), measured, entry.allowed, holds ? "ok" : otherwise);
    std::fflush(stdout);
    return holds;
}

// Runs the measurements whose names contain the first argument. Fails if one of them exceeds its limit twice.
int main(int count, char** arguments) {
    const std::string wanted = count > 1 ? arguments[1] : "";
    base::KeepFreedMemory();  // as the client does
    std::vector<bench::Entry> missed;
    for (auto& entry : bench::Entries())
        if (entry.name.find(wanted) != std::string::npos && !Holds(entry, "once more below")) missed.push_back(entry);
    // Repeats what exceeded its limit, because the machine may be slow for some seconds. Code that has become slower
    // fails again.
    std::erase_if(missed, [](auto& entry) { return Holds(entry, "TOO SLOW"); });
    return missed.empty() ? 0 : 1;
}
