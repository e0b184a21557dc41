// Interface of the controllers in AudioSourceManager, which calls their Init, Fini and Tick from its own.
#pragma once

#include "base/common.h"

class IMusicController {
public:
    virtual ~IMusicController() = default;
    virtual void Init() {}
    virtual void Fini() {}
    virtual void Tick() {}
};
