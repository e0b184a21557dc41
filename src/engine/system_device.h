// What Linux tells of the machine, for the system's host.
#pragma once

#include "engine/device.h"

namespace engine {

void DescribeSystem(Device& device);
void ObserveSystem(Device& device);
std::pair<std::string, int> SystemFontWith(char32_t letter);  // file and number in it

}  // namespace engine
