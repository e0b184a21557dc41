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
    base::log::Info("CustomUserName ChannelUserId = " + ChannelUserId());
    guestChannelUserId = channelUserId;
    guestToken = token;
}

void DistributionManager::SyncContext() {
    auto answer = sdk_.Get<std::string>("CallSyncContext", "{}");
    base::Json context = base::ParseJsonOrNull(answer);
    auto member = [&](const char* name, const std::string& otherwise) {
        auto found = context.is_object() ? context.find(name) : context.end();
        return found != context.end() && found->is_string() ? found->get<std::string>() : otherwise;
    };
    sdkChannelUserId = member("channelUserId", engine::Device::Get().UniqueId());
    sdkToken = member("token", "");
}

DESCRIBE(DistributionManager, "DistributionManager") {
    using Manager = DistributionManager;
    type.staticProperty("Instance", &Manager::Instance);
    type.staticProperty(
        "DevelopmentMode", [] { return Manager::Instance().DevelopmentMode; },
        [](bool isOn) { Manager::Instance().DevelopmentMode = isOn; });
    type.staticProperty(
        "CustomUserName", [] { return Manager::Instance().CustomUserName; },
        [](bool isOn) { Manager::Instance().CustomUserName = isOn; });
    type.property("ChannelUserId", &Manager::ChannelUserId, &Manager::SetChannelUserId);
    type.property("Token", &Manager::Token).property("Distribution", &Manager::Distribution);
    type.property("Channel", &Manager::Channel).property("AdBanner", &Manager::AdBanner);
    type.method("SetEditorAccount", &Manager::SetEditorAccount);
    type.method("Init", &Manager::Init).method("Login", &Manager::Login).method("Logout", &Manager::Logout);
    type.method("IsOnline", &Manager::IsOnline).method("GetLoginState", &Manager::GetLoginState);
    type.method("SyncContext", &Manager::SyncContext).method("ClearToken", &Manager::ClearToken);
    type.method("GetRawToken", &Manager::GetRawToken).method("OnCreateRole", &Manager::OnCreateRole);
    type.method("DealWithRoleInfo", &Manager::DealWithRoleInfo).method("KillGame", &Manager::KillGame);
    type.field("isGuest", &Manager::isGuest);
    type.field("guestChannelUserId", &Manager::guestChannelUserId).field("guestToken", &Manager::guestToken);
    type.field("sdkChannelUserId", &Manager::sdkChannelUserId).field("sdkToken", &Manager::sdkToken);
}
