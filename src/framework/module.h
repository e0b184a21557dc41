// A long-lived service of the client.
#pragma once

#include "base/common.h"

namespace Framework {

// The application starts its modules one after the other: it calls Init, then IsInited every frame until that is true.
// From then on it calls Tick, Update and LateUpdate, but only while IsInited is true. When the game is reset or ends,
// it calls Fini, the last module first, and may start them again with Init.
class IModule {
public:
    using IsObject = void;
    IModule() = default;
    IModule(const IModule&) = delete;  // scripts get the module itself, not a copy
    virtual ~IModule() = default;

    virtual void Init() {}
    virtual bool IsInited() { return true; }
    virtual void Fini() {}
    virtual void Tick() {}  // at most ten times a second, before the frame's Update
    virtual void Update() {}
    virtual void LateUpdate() {}
};

}  // namespace Framework
