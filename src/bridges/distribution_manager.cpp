/*
 * Keeps the guest's and the SDK's accounts and exposes them through the type description. The
 * setters change the guest's account alone, while SyncContext replaces the SDK's; neither changes
 * isGuest, so a stored account may not be the one in use.
 */
#include "bridges/distribution_manager.h"

#include "base/describe.h"
#include "base/log.h"
#include "engine/device.h"

DistributionManager::DistributionManager() : guestChannelUserId(engine::Device::Get().UniqueId()) {}

void DistributionManager::SetChannelUserId(const std::string& id) {
    if (!isGuest) return;
    guestChannelUserId = id;
    base::log::Info("Set guestChannelUserId : " + id);
}

void DistributionManager::SetEditorAccount(const std::string& channelUserId, const std::string& token) {
    if (!CustomUserName) return;
    // Logs the ID in use before the change, which is the SDK's unless isGuest is set.
    base::log::Info("CustomUserName ChannelUserId = " + ChannelUserId());
    guestChannelUserId = channelUserId;
    guestToken = token;
}

void DistributionManager::SyncContext() {
    auto answer = sdk_.Get<std::string>("CallSyncContext", "{}");
    base::Json context = base::ParseJsonOrNull(answer);
    auto member = [&](const char* name, const std::string& otherwise) {
        // An answer that isn't a JSON object, a missing member and one that isn't a string all
        // give the fallback. For {"channelUserId": 7}, the device's ID is used.
        auto found = context.is_object() ? context.find(name) : context.end();
        return found != context.end() && found->is_string() ? found->get<std::string>() : otherwise;
    };
    sdkChannelUserId = member("channelUserId", engine::Device::Get().UniqueId());
    sdkToken = member("token", "");
}

DESCRIBE(DistributionManager, "DistributionManager") {
    using Manager = DistributionManager;
    MEMBERS(SetEditorAccount, Init, Login, Logout, IsOnline, GetLoginState, SyncContext, ClearToken, GetRawToken,
            OnCreateRole, DealWithRoleInfo, KillGame, isGuest, guestChannelUserId, guestToken, sdkChannelUserId,
            sdkToken);
    PROPERTIES(Instance, Token, Distribution, Channel, AdBanner);
    type.staticProperty(
        "DevelopmentMode", [] { return Manager::Instance().DevelopmentMode; },
        [](bool isOn) { Manager::Instance().DevelopmentMode = isOn; });
    type.staticProperty(
        "CustomUserName", [] { return Manager::Instance().CustomUserName; },
        [](bool isOn) { Manager::Instance().CustomUserName = isOn; });
    // Assignments pass through SetChannelUserId, so they are dropped without a log while isGuest
    // is false.
    type.property("ChannelUserId", &Manager::ChannelUserId, &Manager::SetChannelUserId);
}
