// The configuration that this build's distributor provides: where the servers are, how to log in, and whether the build
// is out of date.
#pragma once

#include "app/startup/loading_state.h"

namespace Client {

class DownLoadDistributionState final : public LoadingState {
public:
    DownLoadDistributionState() : LoadingState("DownLoadDistributionState", "加载发布件失败: {0}, {1}", 20) {}

    // Returns the URL of the configuration: the one for the app's version and channel under AppData::startUrl or, if
    // that is empty, the file that ships with the app.
    static std::string GetDistributionURL();
    // Fills in what the login tells the server about the device.
    static void FillDeviceinfo();
    static void FillUpdateUILocalizationData(const std::string& language) { FillUpdateTexts(language); }

protected:
    std::string Url() const override { return GetDistributionURL(); }
    void TakeIn(const std::string& content) override;
};

// The data about the player's role for the distributor's SDK. Scripts fill in what the constructor doesn't know.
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
