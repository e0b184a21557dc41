// What the distributor of this build says: where its servers are, how it logs in, and whether it is out of date.
#pragma once

#include "app/startup/loading_state.h"

namespace Client {

class DownLoadDistributionState final : public LoadingState {
public:
    DownLoadDistributionState() : LoadingState("DownLoadDistributionState", "加载发布件失败: {0}, {1}", 20) {}

    // The app's own configuration, or that of its version and channel below the start address.
    static std::string GetDistributionURL();
    // What the login tells the server about the device.
    static void FillDeviceinfo();
    static void FillUpdateUILocalizationData(const std::string& language) { FillUpdateTexts(language); }

protected:
    std::string Url() const override { return GetDistributionURL(); }
    void TakeIn(const std::string& content) override;
};

// What the distributor's SDK is told about the player's role. Scripts fill it in.
struct UploadClientInfoToDistribution {
    using IsObject = void;
    UploadClientInfoToDistribution();
    void Upload() const;

    base::Text eventName = nullptr;
    base::Text serverId, serverName;
    base::Text roleId, roleName;
    base::Text roleLevel = "0";
    base::Text balance = "0";
    base::Text partyName;
    base::Text vipLevel = "0";
    base::Text roleCTime = nullptr;
    base::Text roleLevelMTime = "-1";
};

}  // namespace Client
