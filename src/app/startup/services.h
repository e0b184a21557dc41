// Sets the callbacks by which the client's libraries reach those above them, and says where data comes from.
#pragma once

#include <string>

namespace Client {

void ConnectRooms();  // called once, before the first game state
// Takes scripts and tables from where the installed client has them.
void UseInstalledData();
// Reads the scripts from a folder instead, where developers change them while the client runs.
void UseLooseScripts(std::string folder);  // called before the start

}  // namespace Client
