/*
 * Answers questions about the device and the distribution, sets up and clears the faction's map
 * data, and describes the global data to scripts. The static functions ask the engine or
 * DistributionManager at each call, so no copy here can become outdated. The DESCRIBE blocks
 * decide what scripts can reach: plain members, properties computed by a function, and members of
 * NetDataManager that are handed out by reference.
 */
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
    // Reached by a platform that has no case above. Throwing keeps a wrong folder name out of the
    // web addresses.
    throw std::logic_error("A platform without a name");
}

int RuntimeEnvironmentData::OSBit() {
    // Follows from the platform alone: 32 for Android, 64 for the others.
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

// Enables all gestures of the map's camera again, but keeps its zoom.
void NetDataManager::Fini() {
    // Members that aren't named here get their defaults, which are true for the gestures. With a
    // zoom of 0.5 and dragging disabled, the result is a zoom of 0.5 and dragging enabled.
    RuntimeCameraDt = {.CameraZoomingValue = RuntimeCameraDt.CameraZoomingValue};
    // The check allows Fini without Init, or twice.
    if (factionViewMapData) factionViewMapData->Fini();
    factionViewMapData = nullptr;
}

DESCRIBE(RuntimeEnvironmentData, "Client.RuntimeEnvironmentData") {
    using Data = RuntimeEnvironmentData;
    type.constructor<>();
    MEMBERS(ServerCheckCode, AppVersion, ResVersion, ConfigServerURL, ResourceServerURL, UpdateUILocalizationRawData,
            NetMessageLog, ModuleProfiler, PayEnable, OfflineMode, ShowConsole, ShowFPS, UICleanPoolOnClose,
            UIUnloadOnClose, UIModelUnloadOnClose, WorldmapModelCache);
    // This property and the next three have no setter, so scripts can only read them. The object
    // is ignored because the functions are static.
    type.property("IsSDKMode", [](const Data&) { return Data::IsSDKMode(); });
    type.property("Platform", [](const Data&) { return Data::Platform(); });
    type.property("OSBit", [](const Data&) { return Data::OSBit(); });
    type.property("Distribution", [](const Data&) { return Data::Distribution(); });
    // The value lives in the device itself; reading and writing go straight to it.
    type.property(
        "AutoRotation", [](const Data&) { return engine::Device::Get().followsRotation; },
        [](Data&, bool isOn) { Data::SetAutoRotation(isOn); });
}

DESCRIBE(NetMessageData, "Client.NetMessageData") {
    using Data = NetMessageData;
    type.constructor<>();
    // CommonKey is left out on purpose: a member listed here becomes visible to scripts.
    MEMBERS(HostName, HostPort, ServerName, ServerID, os, platform, mac, device_model, device_sys, device_ram, idfa,
            device_id, device_token, push_channel);
    // Looks like a member to scripts, but DistributionManager holds the value.
    type.property(
        "isGuest", [](const Data&) { return DistributionManager::Instance().isGuest; },
        [](Data&, bool isGuest) { DistributionManager::Instance().isGuest = isGuest; });
    type.property("channelUserId", [](const Data&) { return DistributionManager::Instance().ChannelUserId(); });
    type.property("token", [](const Data&) { return DistributionManager::Instance().Token(); });
}

DESCRIBE(RuntimeCameraData, "Client.RuntimeCameraData") {
    type.constructor<>();
    MEMBERS(WorldCameraInputEnable, WorldCameraDragEnable, WorldCameraPinchEnable, WorldCameraTapEnable,
            CameraZoomingValue);
}

DESCRIBE(AppData, "Client.AppData") {
    type.constructor<>();
    MEMBERS(startUrl, appVersion, buildResource);
}

DESCRIBE(NetDataManager, "Client.NetDataManager") {
    // Unlike the members below, the pointers among these can be null, so a script has to expect
    // that. No constructor is described, as scripts get the one object through Instance.
    MEMBERS(DistributionConfigData, simpleTable, factionViewMapData, InnerAssetsData, LocalCheckSumData,
            RemoteCheckSumData, LocalAssetData, RemoteAssetData);
    PROPERTIES(Instance);
    // These members are never null: what a script assigns is copied into them.
    auto holder = [&](const char* name, auto member) {
        using Value = std::remove_reference_t<decltype(std::declval<NetDataManager&>().*member)>;
        // Value is the member's own type, for example AppData for appData. The return type must be
        // spelled out as a reference, because a lambda would otherwise return a copy and changes
        // to it would be lost.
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
