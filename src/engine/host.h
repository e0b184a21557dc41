// What the client runs on: everything that comes from the machine comes through here, and tests replace it.
#pragma once

#include "base/common.h"

namespace engine {

// The clocks and folders of the machine. The real ones read the system; a test's stand still until it moves them.
class Host {
public:
    virtual ~Host() = default;

    // Seconds on a clock that never jumps.
    virtual double SteadySeconds() = 0;
    // Universal time in ticks of 100 ns since the first of January of the year 1.
    virtual int64_t UtcTicks() = 0;
    // Minutes that local time is ahead of universal time at that moment.
    virtual int LocalOffsetMinutes(int64_t utcTicks) = 0;

    virtual std::string DataFolder() = 0;      // what the client ships with, read-only
    virtual std::string WritableFolder() = 0;  // what it keeps on the device
};

std::unique_ptr<Host> MakeSystemHost(std::string dataFolder, std::string writableFolder);

}  // namespace engine
