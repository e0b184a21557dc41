// What the rooms of the client ask of each other, filled in where all of them are known.
#pragma once

namespace Client {

void ConnectRooms();  // once, before the first game state
// Scripts, tables and all else come as the installed client has them.
void UseInstalledData();

}  // namespace Client
