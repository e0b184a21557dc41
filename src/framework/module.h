// A long-lived service of the client.
#pragma once

#include "base/common.h"

namespace Framework {

// The application brings its modules up one after the other: Init, then IsInited every frame until it is true. From
// then on a module takes part in every frame for as long as it says that it is inited. Fini ends it when the game is
// reset, the last module first, and Init may come again.
class IModule {
public:
    using IsObject = void;
    IModule() = default;
    IModule(const IModule&) = delete;  // scripts get the one that runs
    virtual ~IModule() = default;

    virtual void Init() {}
    virtual bool IsInited() { return true; }
    virtual void Fini() {}
    virtual void Tick() {}  // at most ten times a second, before the frame's Update
    virtual void Update() {}
    virtual void LateUpdate() {}
};

}  // namespace Framework
