/*
 * Fills a Device from files below /sys and /proc, from sysconf and uname and from the locale
 * variables, and asks fontconfig for a font that has a given letter. DescribeSystem gathers facts
 * such as the model, processor and memory, while ObserveSystem sets the reachability and the
 * battery's state anew at each call. Both use the same helpers, which turn an unreadable file into
 * an empty text and an unreadable folder into an empty list, so a machine without a battery needs
 * no case of its own.
 */
#include "engine/system_device.h"

#include <fontconfig/fontconfig.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "base/text.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

constexpr const char* INTERFACES = "/sys/class/net";
constexpr const char* POWER_SUPPLIES = "/sys/class/power_supply";

std::string FirstLine(const fs::path& path) {
    std::ifstream file(path);
    std::string line;
    std::getline(file, line);
    return line;
}

std::vector<fs::path> Entries(const char* folder) {
    std::error_code ignored;
    std::vector<fs::path> entries;
    for (auto& entry : fs::directory_iterator(folder, ignored)) entries.push_back(entry.path());
    // A folder is listed in no particular order. Sorting makes the results repeatable, also where
    // a later entry replaces an earlier one.
    std::sort(entries.begin(), entries.end());
    return entries;
}

void DescribeProcessor(Device& device) {
    device.processorCount = int(sysconf(_SC_NPROCESSORS_ONLN));
    std::ifstream file("/proc/cpuinfo");
    // An empty line ends the block of the first processor, and the others are not read. The check
    // also keeps size() - 1 below from wrapping around.
    for (std::string line; std::getline(file, line) && !line.empty();) {
        // Without a colon the cut falls on the last character, so that substr(colon + 1) still
        // begins within the line and gives an empty value.
        const size_t colon = std::min(line.find(':'), line.size() - 1);
        const std::string_view name = base::Trim(std::string_view(line).substr(0, colon));
        const std::string_view value = base::Trim(std::string_view(line).substr(colon + 1));
        if (name == "model name") device.processorType = value;
        if (name == "cpu MHz") device.processorFrequency = int(base::Parse<double>(value).value_or(0));
    }
}

Language SystemLanguage() {
    // In the order in which the variables override each other; an empty one counts as not set.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value) continue;
        const std::string_view locale = value;
        // Must come before the test for "zh", which these locales would pass too.
        if (locale.starts_with("zh_TW") || locale.starts_with("zh_HK")) return Language::ChineseTraditional;
        if (locale.starts_with("zh")) return Language::ChineseSimplified;
        return locale.starts_with("en") || locale.starts_with("C") ? Language::English : Language::Other;
    }
    return Language::English;
}

NetworkInterface ReadInterface(const fs::path& folder) {
    // "00:1a:2b:3c:4d:5e" becomes "001A2B3C4D5E".
    const std::string address = base::ToUpper(base::Replace(FirstLine(folder / "address"), ":", ""));
    return {folder.filename(), address, fs::exists(folder / "wireless")};
}

}  // namespace

void DescribeSystem(Device& device) {
    device.platform = Platform::Linux;
    device.language = SystemLanguage();
    device.model = FirstLine("/sys/class/dmi/id/product_name");
    utsname system{};
    if (uname(&system) == 0) device.operatingSystem = std::string(system.sysname) + " " + system.release;
    DescribeProcessor(device);
    // In mebibytes. The product is formed in 64 bits before the shift: 4194304 pages of 4096 bytes
    // give 16384.
    device.memorySize = int(int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGE_SIZE) >> 20);
    for (auto& folder : Entries(INTERFACES)) device.networkInterfaces.push_back(ReadInterface(folder));
}

// Returns the font's file and the number of the face within it, or an empty path if the best match
// lacks the letter.
std::pair<std::string, int> SystemFontWith(char32_t letter) {
    std::unique_ptr<FcCharSet, decltype(&FcCharSetDestroy)> letters(FcCharSetCreate(), &FcCharSetDestroy);
    using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
    Pattern wanted(FcPatternCreate(), &FcPatternDestroy);
    FcCharSetAddChar(letters.get(), letter);
    FcPatternAddCharSet(wanted.get(), FC_CHARSET, letters.get());
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    // The user's configuration and the defaults have to be filled in before FcFontMatch is called.
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());

    // The best match, which may lack the letter all the same.
    FcResult result = FcResultMatch;
    const Pattern found(FcFontMatch(nullptr, wanted.get(), &result), &FcPatternDestroy);
    FcChar8* file = nullptr;
    FcCharSet* has = nullptr;
    int number = 0;
    if (!found || FcPatternGetCharSet(found.get(), FC_CHARSET, 0, &has) != FcResultMatch ||
        !FcCharSetHasChar(has, letter) || FcPatternGetString(found.get(), FC_FILE, 0, &file) != FcResultMatch)
        return {};
    FcPatternGetInteger(found.get(), FC_INDEX, 0, &number);
    // `file` points into the pattern `found`, so the text is copied before the pattern is
    // destroyed.
    return {reinterpret_cast<const char*>(file), number};
}

void ObserveSystem(Device& device) {
    device.reachability = Reachability::None;
    for (auto& folder : Entries(INTERFACES)) {
        const std::string name = folder.filename(), state = FirstLine(folder / "operstate");
        // Tunnels and virtual interfaces report the state "unknown".
        if (name == "lo" || (state != "up" && state != "unknown")) continue;
        const bool isCarrier = name.starts_with("ww") || name.starts_with("ppp");
        // With several interfaces in use the greatest value wins, so the order of the values in
        // Reachability matters.
        device.reachability =
            std::max(device.reachability, isCarrier ? Reachability::Carrier : Reachability::LocalNetwork);
    }

    device.batteryLevel = -1;
    device.isCharging = false;
    for (auto& folder : Entries(POWER_SUPPLIES)) {
        const auto percent = base::Parse<int>(FirstLine(folder / "capacity"));
        // Skips chargers, entries without a readable charge, and the batteries of attached devices
        // such as a mouse, which have the scope "Device".
        if (FirstLine(folder / "type") != "Battery" || !percent || FirstLine(folder / "scope") == "Device") continue;
        device.batteryLevel = float(*percent) / 100;
        device.isCharging = FirstLine(folder / "status") == "Charging";
    }
}

}  // namespace engine
