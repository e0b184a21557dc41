/*
 * Fills in the device's data from the host and looks again at the changing part every few seconds,
 * as a step of the Input stage. The id is made on demand, and kept both in memory and in a file.
 */
#include "engine/device.h"

#include <unistd.h>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"

namespace engine {
namespace {

constexpr double SECONDS_BETWEEN_LOOKS = 5;
constexpr size_t ID_BYTES = 16;

std::string MakeId() {
    std::array<uint8_t, ID_BYTES> bytes;
    if (getentropy(bytes.data(), bytes.size()) != 0) throw std::runtime_error("The system gives no random numbers");
    std::string id;
    // The high half of each byte comes first: 0x3c becomes "3c", and 16 bytes give 32 digits.
    for (uint8_t byte : bytes)
        for (int digit : {byte >> 4, byte & 15}) id += "0123456789abcdef"[digit];
    return id;
}

bool IsId(const std::string& text) {
    // An empty or cut-off file fails by its length, so a new id replaces it.
    return text.size() == 2 * ID_BYTES && text.find_first_not_of("0123456789abcdef") == text.npos;
}

}  // namespace

Device& Device::Get() {
    return Current().Service<Device>();
}

Device::Device(Engine& engine) : observed_(engine.GetHost().SteadySeconds()) {
    engine.GetHost().Describe(*this);
    engine.GetHost().Observe(*this);
    engine.AddStep(Engine::Stage::Input, [this, &host = engine.GetHost()] {
        if (host.SteadySeconds() < observed_ + SECONDS_BETWEEN_LOOKS) return;
        observed_ = host.SteadySeconds();
        host.Observe(*this);
    });
}

const std::string& Device::UniqueId() {
    if (isIdKept_) return uniqueId_;
    const std::string path = Current().GetHost().WritableFolder() + "/device-id";
    try {
        const std::string kept = Files::Exists(path) ? Files::Read(path) : "";
        // An id that is already in memory is never replaced, so all calls of one run return the
        // same one even if writing fails.
        if (uniqueId_.empty()) uniqueId_ = IsId(kept) ? kept : MakeId();
        if (!IsId(kept)) Files::Write(path, uniqueId_);  // each call tries again: a full disk may have space by now
        isIdKept_ = true;
    } catch (const std::exception& error) {
        base::log::Error(std::string("The device's id can't be kept: ") + error.what());
        if (uniqueId_.empty()) uniqueId_ = MakeId();
    }
    return uniqueId_;
}

}  // namespace engine
