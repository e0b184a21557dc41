// Access to the SDK of the channel that distributes this build. It logs the player in, and names the channel.
#pragma once

#include "bridges/java_bridge.h"
#include "engine/engine.h"

// Holds two accounts: the SDK's, and a guest's, whose ID is at first the device's. `isGuest` selects the one in use.
class DistributionManager {
public:
    using IsObject = void;
    static DistributionManager& Instance() { return engine::Current().Service<DistributionManager>(); }
    DistributionManager();

    bool DevelopmentMode = true;  // log in with an account (LoginAccountState), not through the SDK
    bool CustomUserName = false;  // allows SetEditorAccount

    base::Text ChannelUserId() const { return isGuest ? guestChannelUserId : sdkChannelUserId; }
    void SetChannelUserId(const std::string& id);  // ignored unless `isGuest`
    base::Text Token() const { return isGuest ? guestToken : sdkToken; }
    void SetEditorAccount(const std::string& channelUserId, const std::string& token);

    std::string Distribution() const { return sdk_.Get<std::string>("CallGetDistribution", "default"); }
    std::string Channel() const { return sdk_.Get<std::string>("CallGetChannel"); }
    std::string AdBanner() const { return sdk_.Get<std::string>("CallGetAdBanner"); }

    void Init() const { sdk_.Call("CallInit"); }
    void Login() const { sdk_.Call("CallLogin"); }
    void Logout() const { sdk_.Call("CallLogout"); }
    bool IsOnline() const { return sdk_.Get("CallIsOnline", true); }
    int GetLoginState() const { return sdk_.Get("CallGetLoginState", 1); }
    void SyncContext();  // fetches the SDK's account
    void ClearToken() const { sdk_.Call("CallClearToken"); }
    std::string GetRawToken() const { return sdk_.Get<std::string>("CallGetRawToken"); }
    void OnCreateRole() const { sdk_.Call("CallCreateRole"); }
    void DealWithRoleInfo(const std::string& roleInfo) const { sdk_.Call("CallDealWithRoleInfo", roleInfo); }
    void KillGame() const { sdk_.Call("CallKillGame"); }

    bool isGuest = true;
    base::Text guestChannelUserId, guestToken;
    base::Text sdkChannelUserId = nullptr, sdkToken = nullptr;  // null until SyncContext

private:
    JavaClass sdk_{"com.tessarine.slg.sdkbag.SDKTools"};
};
