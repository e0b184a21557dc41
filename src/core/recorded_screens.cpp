/*
 * Keeps the set of open screens and a history of openings and closings, and logs a readable
 * message when a newly opened screen differs from the last one logged.
 */
#include "core/recorded_screens.h"

#include "base/format.h"
#include "base/log.h"

// What these screens tell the player.
static const std::map<std::string, const char*> MEANINGS = {
    {"XUILoading", "Loading"},
    {"XUILoadingWait", "Please wait"},
    {"XUILoadingRecharge", "The purchase is being processed"},
    {"XUIAlertLoginByOthers", "Your account was logged in on another device"},
    {"XUIAlertConnectFailed", "The server can't be reached"},
    {"XUIAlertReconnectFailed", "The connection was lost and can't be resumed"},
    {"XUIAlertReconnectTimeout", "The connection was lost and the server doesn't answer"},
};

void RecordedScreens::OpenUI(const std::string& name) {
    history.push_back("+" + name);
    bool isAlert = name.starts_with("XUIAlert");
    // An alert replaces the one before it, so at most one is open.
    if (isAlert) std::erase_if(open, [](const std::string& other) { return other.starts_with("XUIAlert"); });
    // The exchange runs only if the screen wasn't open yet, so opening an open screen again leaves
    // lastTold_ as it was.
    if (!open.insert(name).second || std::exchange(lastTold_, name) == name) return;
    auto meaning = MEANINGS.find(name);
    base::log::Info(
        base::Format(isAlert ? "Alert: {0}" : "Screen: {0}", meaning == MEANINGS.end() ? name : meaning->second));
}

void RecordedScreens::CloseUI(const std::string& name) {
    // Closing a screen that isn't open leaves no trace in the history.
    if (open.erase(name)) history.push_back("-" + name);
}
