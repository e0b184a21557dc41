// Interface of the audio hub's controllers. The hub passes the Init, Fini and Tick of its own module on to them.
#pragma once

#include "base/common.h"

class IMusicController {
public:
    virtual ~IMusicController() = default;
    virtual void Init() {}
    virtual void Fini() {}
    virtual void Tick() {}
};
