// What the rooms of the client ask of each other and of the device, filled in where all of them are known.
#pragma once

#include "core/net_data_manager.h"

namespace Client {

void DescribeDevice(NetMessageData& data);
// Scripts, tables and all else come from the assets of the data folder.
void UseInstalledData();

}  // namespace Client
