/*
 * Fetches the distributor's configuration, stores it where other parts of the client read it, and
 * passes role data to the distributor's SDK. LoadingState requests the URL and calls TakeIn with
 * the answer. TakeIn either opens the upgrade box, where the start stops, or copies the servers,
 * flags and device data into NetDataManager and DistributionManager and goes on to DispatchState.
 * UploadClientInfoToDistribution is separate: it copies the role when constructed, and Upload
 * sends whatever its fields hold by then.
 */
#include "app/startup/distribution.h"

#include "app/startup/start_states.h"
#include "base/format.h"
#include "base/log.h"
#include "bridges/distribution_manager.h"
#include "config/game_language.h"
#include "core/net_data_manager.h"
#include "core/start_files.h"
#include "engine/device.h"
#include "engine/time.h"

namespace Client {

using namespace base;

std::string DownLoadDistributionState::GetDistributionURL() {
    const AppData& app = NetDataManager::Instance().appData;
    if (app.startUrl.empty()) return ShippedFileUrl(AssetBundleConst::DistributionFilePath);
    // The timestamp makes each URL unique, so that no cache on the way answers.
    return Format("{0}/{1}/{2}/{3}/{4}?timestamp={5}", app.startUrl, app.appVersion,
                  RuntimeEnvironmentData::PlatformName(), DistributionManager::Instance().Channel(),
                  AssetBundleConst::DistributionFileName, engine::Time::UtcTicks());
}

// Returns an empty text if the member isn't a text.
static std::string TextMember(const JsonWrapper& config, const char* name) {
    const Json value = config.Get(name);
    return value.is_string() ? value.get<std::string>() : "";
}

// An invalid value is only logged, so that the client still starts. Its flag and those after it stay as they are.
static void SetFlags(const JsonWrapper& config) {
    auto& distribution = DistributionManager::Instance();
    try {
        distribution.CustomUserName = config.Get("CustomUserName", false).get<bool>();
        distribution.DevelopmentMode = config.Get("DevelopmentMode", false).get<bool>();
    } catch (const std::exception& error) {
        log::Error(Format("The distribution's configuration: {0}", error));
    }
}

static void OpenUpgradeBox(const std::string& url) {
    // The lambda holds its own copy of the URL, because the button is pressed after this call has
    // returned.
    UpdateScreen().OpenMessageBox(UpdateText("UpgradeTitle"), UpdateText("UpgradeContent"), UpdateText("UpgradeButton"),
                                  [url] {
                                      UpdateScreen().CloseMessageBox();
                                      engine::Current().GetHost().OpenUrl(url);
                                  });
}

void DownLoadDistributionState::TakeIn(const std::string& content) {
    // The exception ends up in LoadingState::NativeOnUpdate, which logs it and opens the failure
    // box. Nothing has been stored at this point.
    if (!ParseJsonOrNull(content).is_object())
        throw std::runtime_error(Format("distribution content error:\r\n{0}", content));
    NetDataManager& data = NetDataManager::Instance();
    data.DistributionConfigData = std::make_shared<JsonWrapper>(content);
    const JsonWrapper& config = *data.DistributionConfigData;
    // ConnectRooms lets GameLanguageAgent read DistributionConfigData, so the language is asked
    // for again once the configuration is stored. The texts filled in by InitializationState were
    // chosen without it.
    FillUpdateTexts(ToText(GameLanguageAgent::GetGameLanguageId()));

    const std::string upgradeUrl = TextMember(config, "AppServerUrl");
    // Returning without a change of state keeps the client here, with the server addresses
    // untouched.
    if (!upgradeUrl.empty()) return OpenUpgradeBox(upgradeUrl);

    data.RuntimeEnvironmentData.ConfigServerURL = TextMember(config, "ConfigServerURL");
    // An empty address is valid: the later states then use the shipped bundles alone and download
    // no lists.
    data.RuntimeEnvironmentData.ResourceServerURL = TextMember(config, "ResourceServerURL");
    data.RuntimeEnvironmentData.ServerCheckCode = TextMember(config, "Version");
    SetFlags(config);
    FillDeviceinfo();
    GameStateManager::Instance().Change(std::make_shared<DispatchState>());
}

void DownLoadDistributionState::FillDeviceinfo() {
    NetMessageData& data = NetDataManager::Instance().NetMessageData;
    engine::Device& device = engine::Device::Get();
    // On other platforms `os` keeps the value it had.
    if (device.platform == engine::Platform::Android) data.os = 2;
    if (device.platform == engine::Platform::IPhone) data.os = 3;
    data.platform = "default";
    data.device_id = device.UniqueId();
    // With several wireless interfaces the last one wins; with none, `mac` stays as it was.
    for (const auto& network : device.networkInterfaces)
        if (network.isWireless) data.mac = network.address;
}

UploadClientInfoToDistribution::UploadClientInfoToDistribution() {
    const auto& role = NetDataManager::Instance().roleInfo;
    serverId = ToText(role.ServerId);
    serverName = ToText(role.ZoneId);
    roleId = ToText(role.UserID);
    roleName = role.Name;
}

// Passes all fields to the distributor's SDK as JSON, under their names in DESCRIBE.
void UploadClientInfoToDistribution::Upload() const {
    // The JSON is written on one line. The `replace` handler substitutes invalid UTF-8, for
    // example in a role's name, where the default handler would throw.
    DistributionManager::Instance().DealWithRoleInfo(
        base::ToJson(*this).dump(-1, ' ', false, Json::error_handler_t::replace));
}

DESCRIBE(DownLoadDistributionState, "Client.DownLoadDistributionState") {
    type.base<GameState>().constructor<>();
    MEMBERS(GetDistributionURL, FillDeviceinfo, FillUpdateUILocalizationData);
}

DESCRIBE(UploadClientInfoToDistribution, "Client.UploadClientInfoToDistribution") {
    type.constructor<>();
    MEMBERS(eventName, serverId, serverName, roleId, roleName, roleLevel, balance, partyName, vipLevel, roleCTime,
            roleLevelMTime, Upload);
}

}  // namespace Client
