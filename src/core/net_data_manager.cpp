#include "core/net_data_manager.h"

#include "base/describe.h"
#include "bridges/distribution_manager.h"
#include "engine/device.h"

namespace Client {

bool RuntimeEnvironmentData::IsSDKMode() {
    return !DistributionManager::Instance().DevelopmentMode;
}

int RuntimeEnvironmentData::Platform() {
    return int(engine::Device::Get().platform);
}

std::string RuntimeEnvironmentData::PlatformName() {
    switch (engine::Device::Get().platform) {
        case engine::Platform::Android:
            return "Android";
        case engine::Platform::IPhone:
            return "IPhone";
        case engine::Platform::Linux:
            return "Linux";
    }
    throw std::logic_error("A platform without a name");
}

int RuntimeEnvironmentData::OSBit() {
    return engine::Device::Get().platform == engine::Platform::Android ? 32 : 64;
}

std::string RuntimeEnvironmentData::Distribution() {
    return DistributionManager::Instance().Distribution();
}

void RuntimeEnvironmentData::SetAutoRotation(bool isOn) {
    engine::Device::Get().followsRotation = isOn;
}

void NetDataManager::Init() {
    factionViewMapData = std::make_shared<LogicData::ViewMapData>();
}

void NetDataManager::Fini() {
    if (factionViewMapData) factionViewMapData->Fini();
    factionViewMapData = nullptr;
}

DESCRIBE(RuntimeEnvironmentData, "Client.RuntimeEnvironmentData") {
    using Data = RuntimeEnvironmentData;
    type.constructor<>();
    type.field("ServerCheckCode", &Data::ServerCheckCode).field("AppVersion", &Data::AppVersion);
    type.field("ResVersion", &Data::ResVersion).field("ConfigServerURL", &Data::ConfigServerURL);
    type.field("ResourceServerURL", &Data::ResourceServerURL);
    type.field("UpdateUILocalizationRawData", &Data::UpdateUILocalizationRawData);
    type.field("NetMessageLog", &Data::NetMessageLog).field("ModuleProfiler", &Data::ModuleProfiler);
    type.field("PayEnable", &Data::PayEnable).field("OfflineMode", &Data::OfflineMode);
    type.field("ShowConsole", &Data::ShowConsole).field("ShowFPS", &Data::ShowFPS);
    type.field("UICleanPoolOnClose", &Data::UICleanPoolOnClose).field("UIUnloadOnClose", &Data::UIUnloadOnClose);
    type.field("UIModelUnloadOnClose", &Data::UIModelUnloadOnClose);
    type.field("WorldmapModelCache", &Data::WorldmapModelCache);
    type.property("IsSDKMode", [](const Data&) { return Data::IsSDKMode(); });
    type.property("Platform", [](const Data&) { return Data::Platform(); });
    type.property("OSBit", [](const Data&) { return Data::OSBit(); });
    type.property("Distribution", [](const Data&) { return Data::Distribution(); });
    type.property(
        "AutoRotation", [](const Data&) { return engine::Device::Get().followsRotation; },
        [](Data&, bool isOn) { Data::SetAutoRotation(isOn); });
}

DESCRIBE(NetMessageData, "Client.NetMessageData") {
    using Data = NetMessageData;
    type.constructor<>();
    type.field("HostName", &Data::HostName).field("HostPort", &Data::HostPort);
    type.field("ServerName", &Data::ServerName).field("ServerID", &Data::ServerID);
    type.field("os", &Data::os).field("platform", &Data::platform).field("mac", &Data::mac);
    type.field("device_model", &Data::device_model).field("device_sys", &Data::device_sys);
    type.field("device_ram", &Data::device_ram).field("idfa", &Data::idfa).field("device_id", &Data::device_id);
    type.field("device_token", &Data::device_token).field("push_channel", &Data::push_channel);
    type.property(
        "isGuest", [](const Data&) { return DistributionManager::Instance().isGuest; },
        [](Data&, bool isGuest) { DistributionManager::Instance().isGuest = isGuest; });
    type.property("channelUserId", [](const Data&) { return DistributionManager::Instance().ChannelUserId(); });
    type.property("token", [](const Data&) { return DistributionManager::Instance().Token(); });
}

DESCRIBE(RuntimeCameraData, "Client.RuntimeCameraData") {
    using Data = RuntimeCameraData;
    type.constructor<>();
    type.field("WorldCameraInputEnable", &Data::WorldCameraInputEnable);
    type.field("WorldCameraDragEnable", &Data::WorldCameraDragEnable);
    type.field("WorldCameraPinchEnable", &Data::WorldCameraPinchEnable);
    type.field("WorldCameraTapEnable", &Data::WorldCameraTapEnable);
    type.field("CameraZoomingValue", &Data::CameraZoomingValue);
}

DESCRIBE(AppData, "Client.AppData") {
    type.constructor<>();
    type.field("startUrl", &AppData::startUrl).field("appVersion", &AppData::appVersion);
    type.field("buildResource", &AppData::buildResource);
}

DESCRIBE(NetDataManager, "Client.NetDataManager") {
    type.staticProperty("Instance", &NetDataManager::Instance);
    type.field("DistributionConfigData", &NetDataManager::DistributionConfigData);
    type.field("simpleTable", &NetDataManager::simpleTable);
    type.field("factionViewMapData", &NetDataManager::factionViewMapData);
    type.field("InnerAssetsData", &NetDataManager::InnerAssetsData);
    type.field("LocalCheckSumData", &NetDataManager::LocalCheckSumData);
    type.field("RemoteCheckSumData", &NetDataManager::RemoteCheckSumData);
    type.field("LocalAssetData", &NetDataManager::LocalAssetData);
    type.field("RemoteAssetData", &NetDataManager::RemoteAssetData);

    // These are always there: what a script writes is copied into them.
    auto holder = [&](const char* name, auto member) {
        using Value = std::remove_reference_t<decltype(std::declval<NetDataManager&>().*member)>;
        type.property(
            name, [member](NetDataManager& data) -> Value& { return data.*member; },
            [member](NetDataManager& data, const Value& value) { data.*member = value; });
    };
    holder("RuntimeEnvironmentData", &NetDataManager::RuntimeEnvironmentData);
    holder("NetMessageData", &NetDataManager::NetMessageData);
    holder("RuntimeCameraDt", &NetDataManager::RuntimeCameraDt);
    holder("UpdateUILocalizationData", &NetDataManager::UpdateUILocalizationData);
    holder("roleInfo", &NetDataManager::roleInfo);
    holder("BattleInfo", &NetDataManager::BattleInfo);
    holder("reportData", &NetDataManager::reportData);
    holder("appData", &NetDataManager::appData);
}

}  // namespace Client
