// What the client runs on: everything that comes from the machine comes through here, and tests replace it.
#pragma once

#include "base/json.h"

namespace engine {

struct Device;

// The clocks, folders and facts of the machine. The real ones read the system; a test's (engine/test_host.h) stand
// still until frames are stepped.
class Host {
public:
    virtual ~Host() = default;

    // Seconds on a clock that never jumps, and goes on while the device sleeps.
    virtual double SteadySeconds() = 0;
    // Universal time in ticks of 100 ns since the first of January of the year 1.
    virtual int64_t UtcTicks() = 0;
    // Minutes that local time is ahead of universal time at that moment.
    virtual int LocalOffsetMinutes(int64_t utcTicks) = 0;
    // A frame of this length begins. Clocks that don't run by themselves move on.
    virtual void Advance(double seconds) { (void)seconds; }
    // For those who can't go on before something else has: lets other threads run for that time.
    virtual void Wait(double seconds);

    // An event for the device's analytics service, with named plain values.
    virtual void CustomEvent(const std::string& name, const base::Json& parameters) { (void)name, (void)parameters; }

    virtual std::string DataFolder() = 0;      // what the client ships with, read-only
    virtual std::string WritableFolder() = 0;  // what it keeps on the device

    // Fills in what stays the same while the client runs, and what doesn't.
    virtual void Describe(Device& device) { (void)device; }
    virtual void Observe(Device& device) { (void)device; }

    // A file of the system with a font that has the letter, and the font's number in it. "" when there is none.
    virtual std::pair<std::string, int> FontWith(char32_t letter) { return (void)letter, std::pair("", 0); }

    // Shows the address in the program that is meant for it. Addresses come from outside, so only those of the web
    // (http, https) and of letters (mailto) are opened.
    void OpenUrl(const std::string& url);

protected:
    virtual void ShowUrl(const std::string& url) = 0;
};

std::unique_ptr<Host> MakeSystemHost(std::string dataFolder, std::string writableFolder);

}  // namespace engine
