// Sets the callbacks through which the client's low-level libraries call higher ones, and chooses where scripts and
// tables are loaded from.
#pragma once

#include <string>

namespace Client {

void ConnectRooms();  // called once, before the first game state
// Takes scripts and tables from where the installed client has them.
void UseInstalledData();
// Reads the scripts from a folder instead, where developers change them while the client runs.
void UseLooseScripts(std::string folder);  // called before the start

}  // namespace Client
