// Push messages, and alarms that the device shows by itself.
#pragma once

#include "base/common.h"

struct NotificationManager {
    static std::string GetDeviceToken();  // the device's address for push messages
    static int GetNotificationChannelID();
    static std::string GetAppBundleId();

    static bool IsLocalNotificationNeeded();  // where push messages don't arrive
    static void SetLocalNotification(int alarmId, const std::string& title, const std::string& content,
                                     int delaySeconds);
    static void SetLocalNotification(const std::string& conditions);  // the same as JSON
    static void ClearAllAlarms();

    static bool IsAuthorized();  // by the player
    static void JumpNotificationSettings();
};

struct NativeHelper {
    static void OpenURL(const std::string& url);  // in the program that is meant for it
};

// Where the platform sends word of a crash.
struct CrashReporter {
    static void Configure(const std::string& channel, const std::string& version, const std::string& user, int delay);
};
