// What the rooms of the client ask of each other, filled in where all of them are known.
#pragma once

#include <string>

namespace Client {

void ConnectRooms();  // once, before the first game state
// Scripts, tables and all else come as the installed client has them.
void UseInstalledData();
// But for the scripts of a developer, who changes them while the client runs: they are read from the folder.
void UseLooseScripts(std::string folder);  // before the start

}  // namespace Client
