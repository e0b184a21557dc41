// Reads the facts about the machine from Linux, for SystemHost.
#pragma once

#include "engine/device.h"

namespace engine {

void DescribeSystem(Device& device);
void ObserveSystem(Device& device);
std::pair<std::string, int> SystemFontWith(char32_t letter);  // see Host::FontWith

}  // namespace engine
