// The machine that the client runs on: clocks, folders, fonts, and data about the device. Tests replace it.
#pragma once

#include "base/json.h"

namespace engine {

struct Device;

// MakeSystemHost returns the real machine. In tests (engine/test_host.h), the clocks move only when a frame is stepped
// or Wait is called.
class Host {
public:
    virtual ~Host() = default;

    // Seconds on a clock that never jumps, and goes on while the device sleeps.
    virtual double SteadySeconds() = 0;
    // Universal time in ticks of 100 ns since the first of January of the year 1.
    virtual int64_t UtcTicks() = 0;
    // Minutes by which local time is ahead of universal time at that moment.
    virtual int LocalOffsetMinutes(int64_t utcTicks) = 0;
    // Called when a frame of this length begins. Clocks that don't run by themselves advance by it.
    virtual void Advance(double seconds) { (void)seconds; }
    // Blocks this thread for so many seconds. Tests really wait, too, because other threads need the time.
    virtual void Wait(double seconds);

    // Sends an event with named plain values to the device's analytics service.
    virtual void CustomEvent(const std::string& name, const base::Json& parameters) { (void)name, (void)parameters; }

    virtual std::string DataFolder() = 0;      // what the client ships with, read-only
    virtual std::string WritableFolder() = 0;  // what the client keeps on the device

    // Describe fills in what stays the same while the client runs, Observe what may change.
    virtual void Describe(Device& device) { (void)device; }
    virtual void Observe(Device& device) { (void)device; }

    // A system font that has the letter: its file, and its index in that file. "" when there is none.
    virtual std::pair<std::string, int> FontWith(char32_t letter) { return (void)letter, std::pair("", 0); }

    // Opens the URL in the program for it, such as the browser. URLs come from outside, so only http, https and mailto
    // are opened.
    void OpenUrl(const std::string& url);

protected:
    virtual void ShowUrl(const std::string& url) = 0;
};

std::unique_ptr<Host> MakeSystemHost(std::string dataFolder, std::string writableFolder);

}  // namespace engine
