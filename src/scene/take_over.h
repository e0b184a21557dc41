// What playing cinemas have for themselves: the rest of the client leaves it alone meanwhile.
#pragma once

#include "engine/engine.h"

enum class ClientPart { Camera, Light, Fog, Ambient, Shadow, Sound, Interface, COUNT };

class TakeOver {
public:
    static TakeOver& Get() { return engine::Current().Service<TakeOver>(); }

    bool Has(ClientPart part) const { return takers_[size_t(part)] > 0; }
    // Whether it is the first who takes the part, and the last who gives it back.
    bool Take(ClientPart part) { return takers_[size_t(part)]++ == 0; }
    bool Give(ClientPart part) { return Has(part) && --takers_[size_t(part)] == 0; }

private:
    std::array<int, size_t(ClientPart::COUNT)> takers_{};
};
