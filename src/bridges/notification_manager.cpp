/*
 * Passes requests about push messages, local notifications and crash reports on to static Java
 * methods, by way of JavaClass and whichever JavaBridge is installed. Each question to the phone
 * has a fallback, which is returned if the answer is missing or has another type. Parameters that
 * belong together travel as one JSON string. OpenURL doesn't use the bridge but asks the engine's
 * host.
 */
#include "bridges/notification_manager.h"

#include "base/describe.h"
#include "base/log.h"
#include "bridges/java_bridge.h"
#include "engine/engine.h"

using base::Json;

namespace {

const JavaClass PUSH("com.tessarine.slg.pushaar.SDKTools");
const JavaClass CRASHES("CrashReport");

// Replaces invalid UTF-8, since a text may have been cut in the middle of a character. By default, dump() would throw.
std::string ToText(const Json& json) {
    // The -1 keeps the JSON on a single line, without indentation.
    return json.dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace

std::string NotificationManager::GetDeviceToken() {
    return PUSH.Get<std::string>("CallGetDeviceToken");
}

int NotificationManager::GetNotificationChannelID() {
    return PUSH.Get("CallGetNotificationChannelID", 0);
}

std::string NotificationManager::GetAppBundleId() {
    return PUSH.Get<std::string>("CallGetAppBundleId");
}

bool NotificationManager::IsLocalNotificationNeeded() {
    // Without an answer the channel is 0, so this is false.
    return GetNotificationChannelID() == 3;
}

void NotificationManager::SetLocalNotification(int alarmId, const std::string& title, const std::string& content,
                                               int delaySeconds) {
    // The Java method gets one string, not four arguments, so both overloads end in the same call.
    SetLocalNotification(
        ToText({{"AlarmId", alarmId}, {"Title", title}, {"Content", content}, {"DelaySecond", delaySeconds}}));
}

void NotificationManager::SetLocalNotification(const std::string& conditions) {
    if (conditions.empty()) return base::log::Error("conditions is empty in SetLocalNotification");
    PUSH.Call("CallSetAlarms", conditions);
}

void NotificationManager::ClearAllAlarms() {
    PUSH.Call("CallClearAlarms");
}

bool NotificationManager::IsAuthorized() {
    // Unlike the other fallbacks, this one is positive: a missing answer doesn't count as a
    // refusal by the player.
    return PUSH.Get("CallIsAuthorized", true);
}

void NotificationManager::JumpNotificationSettings() {
    PUSH.Call("CallGetNotificationSettings");
}

void NativeHelper::OpenURL(const std::string& url) {
    base::log::Info("native open url : " + url);
    engine::Current().GetHost().OpenUrl(url);
}

void CrashReporter::Configure(const std::string& channel, const std::string& version, const std::string& user,
                              int delay) {
    CRASHES.Call("Configure", ToText({{"channel", channel}, {"version", version}, {"user", user}, {"delay", delay}}));
}

DESCRIBE(NotificationManager, "NotificationManager") {
    using Manager = NotificationManager;
    MEMBERS(GetDeviceToken, GetNotificationChannelID, GetAppBundleId, IsLocalNotificationNeeded, ClearAllAlarms,
            IsAuthorized, JumpNotificationSettings);
    // The lambdas select an overload by their parameters; the bare name SetLocalNotification would
    // be ambiguous.
    type.function("SetLocalNotification", [](int id, const std::string& title, const std::string& content, int delay) {
        Manager::SetLocalNotification(id, title, content, delay);
    });
    type.function("SetLocalNotification",
                  [](const std::string& conditions) { Manager::SetLocalNotification(conditions); });
}

DESCRIBE(NativeHelper, "NativeHelper") {
    MEMBERS(OpenURL);
}
