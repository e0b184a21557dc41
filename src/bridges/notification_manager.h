// Push messages, and local notifications that the device shows by itself.
#pragma once

#include "base/common.h"

struct NotificationManager {
    static std::string GetDeviceToken();  // the device's address for push messages
    static int GetNotificationChannelID();
    static std::string GetAppBundleId();

    static bool IsLocalNotificationNeeded();  // true where push messages don't arrive
    static void SetLocalNotification(int alarmId, const std::string& title, const std::string& content,
                                     int delaySeconds);
    static void SetLocalNotification(const std::string& conditions);  // the same parameters as JSON
    static void ClearAllAlarms();

    static bool IsAuthorized();  // true if the player allows notifications
    static void JumpNotificationSettings();
};

struct NativeHelper {
    static void OpenURL(const std::string& url);  // in the program that the system uses for it
};

// The platform's crash reports.
struct CrashReporter {
    static void Configure(const std::string& channel, const std::string& version, const std::string& user, int delay);
};
