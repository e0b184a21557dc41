// What Linux tells of the machine, for the system's host.
#pragma once

#include "engine/device.h"

namespace engine {

void DescribeSystem(Device& device);
void ObserveSystem(Device& device);

}  // namespace engine
