// Sends the log to those who develop the game.
#pragma once

#include "base/common.h"

namespace DebugConsole {

// From the settings of the deployment.
struct LogMailSettings {
    std::string server;   // its name, with a port unless that is 25
    std::string account;  // an address: sender, recipient and user name
    std::string password;
    std::string contact;       // to whom the player may write himself
    std::string certificates;  // a file with those who vouch for the server; the machine's own unless it is given

    static LogMailSettings& Get();
};

// Waits until the server has taken it. Only over an encrypted connection to a server whose certificate is good; fails
// with the reason.
void SendMail(const LogMailSettings& settings, const std::string& subject, const std::string& content);

// For the values of an address.
std::string PercentEncode(const std::string& text);

}  // namespace DebugConsole
