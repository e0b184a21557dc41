// The device that the client runs on. Its screen is in graphics/screen.h, its graphics in graphics/settings.h.
#pragma once

#include "base/common.h"

namespace engine {

class Engine;

// Data files and settings contain these numbers.
enum class Platform { Linux = 1, IPhone = 2, Android = 11 };
enum class Language { Other = 0, Chinese = 6, English = 10, ChineseSimplified = 40, ChineseTraditional = 41 };
enum class Reachability { None, Carrier, LocalNetwork };

struct NetworkInterface {
    std::string name;
    std::string address;  // the MAC address as upper-case hexadecimal digits without separators
    bool isWireless = false;
};

// The host fills in the initial values. Later it updates only those below "Observed", so the others keep what the
// client assigns to them.
struct Device {
    Platform platform = Platform::Linux;
    bool isHandheld = false;
    bool isEditor = false;  // a developer's client, which reads loose script files (./run --scripts)
    bool isPlaying = true;
    bool followsRotation = true;  // auto-rotation, otherwise always portrait; Linux ignores it
    Language language = Language::English;

    std::string model;
    std::string operatingSystem;
    std::string processorType;
    int processorCount = 1;
    int processorFrequency = 0;  // MHz
    int memorySize = 0;          // MB

    std::vector<NetworkInterface> networkInterfaces;

    // Observed
    Reachability reachability = Reachability::LocalNetwork;
    float batteryLevel = -1;  // 0 to 1; -1 when it isn't known
    bool isCharging = false;

    // Created by the first call and stored in the writable folder, so it stays the same as long as that folder exists.
    // Guests log in with it, so it is random and nobody can guess it.
    const std::string& UniqueId();

    static Device& Get();
    explicit Device(Engine& engine);

private:
    std::string uniqueId_;
    bool isIdKept_ = false;
    double observed_ = 0;  // when Observe was last called, on the host's clock
};

}  // namespace engine
