// Interface of the audio hub's controllers. The hub forwards its own module calls to them.
#pragma once

#include "base/common.h"

class IMusicController {
public:
    virtual ~IMusicController() = default;
    virtual void Init() {}
    virtual void Fini() {}
    virtual void Tick() {}
};
