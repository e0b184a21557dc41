// What the audio hub asks of its controllers. Tick comes with the modules'.
#pragma once

#include "base/common.h"

class IMusicController {
public:
    virtual ~IMusicController() = default;
    virtual void Init() {}
    virtual void Fini() {}
    virtual void Tick() {}
};
