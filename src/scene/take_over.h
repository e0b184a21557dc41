// Tells which parts of the client a cutscene has taken over, so that other code can leave them alone.
#pragma once

#include "engine/engine.h"

enum class ClientPart { Camera, Light, Fog, Ambient, Shadow, Sound, Interface, COUNT };

class TakeOver {
public:
    static TakeOver& Get() { return engine::Current().Service<TakeOver>(); }

    bool Has(ClientPart part) const { return takers_[size_t(part)] > 0; }
    // Takers are counted. Take returns whether the part was free before, and Give whether it is free again.
    bool Take(ClientPart part) { return takers_[size_t(part)]++ == 0; }
    bool Give(ClientPart part) { return Has(part) && --takers_[size_t(part)] == 0; }

private:
    std::array<int, size_t(ClientPart::COUNT)> takers_{};
};
