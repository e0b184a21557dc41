// Mails the log to the developers of the game.
#pragma once

#include "base/common.h"

namespace DebugConsole {

// How to mail the log. The application reads this from settings.json.
struct LogMailSettings {
    std::string server;   // host name, with a port unless it is 25
    std::string account;  // mail address: sender, recipient and user name
    std::string password;
    std::string contact;       // address to which the player can write himself
    std::string certificates;  // file with trusted certificate authorities; if empty, the system's are used

    static LogMailSettings& Get();
};

// Blocks until the server has accepted the mail. Sends only over an encrypted connection to a server with a valid
// certificate. Throws if that fails.
void SendMail(const LogMailSettings& settings, const std::string& subject, const std::string& content);

// Encodes a text for the query of a URL.
std::string PercentEncode(const std::string& text);

}  // namespace DebugConsole
