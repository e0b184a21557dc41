// The global data of this run. All of the client, scripts included, may read and write it.
#pragma once

#include "config/json_dictionary_data.h"
#include "config/json_wrapper.h"
#include "core/battle_info.h"
#include "core/view_map_data.h"
#include "engine/engine.h"
#include "framework/module.h"
#include "resources/asset_list.h"
#include "utils/script_utilities.h"

namespace Client {

struct RuntimeEnvironmentData {
    using IsObject = void;

    std::string ServerCheckCode;  // version in distribution.json, which the server checks at the login
    std::string AppVersion;
    std::string ResVersion;
    std::string ConfigServerURL;
    std::string ResourceServerURL;           // if empty, all assets come with the app
    base::Json UpdateUILocalizationRawData;  // the update screen's texts in all languages; null until they are loaded

    bool NetMessageLog = false;  // logs every message
    bool ModuleProfiler = false;
    bool PayEnable = true;
    bool OfflineMode = false;
    bool ShowConsole = false;
    bool ShowFPS = false;

    // QualityManager sets these to suit the device's memory.
    bool UICleanPoolOnClose = false;
    bool UIUnloadOnClose = false;
    bool UIModelUnloadOnClose = true;
    bool WorldmapModelCache = false;

    static bool IsSDKMode();
    static int Platform();
    static std::string PlatformName();  // names the platform's folder on the web servers
    static int OSBit();
    static std::string Distribution();
    static void SetAutoRotation(bool isOn);
};

// The server to connect to, and what it is told about the device.
struct NetMessageData {
    using IsObject = void;

    base::Text HostName = nullptr;  // HostName, ServerName and ServerID are null until they are set
    int HostPort = 0;
    std::string CommonKey;  // secret of the server and all clients; set by the deployment, hidden from scripts
    base::Text ServerName = nullptr;
    base::Text ServerID = nullptr;

    int os = 3;
    std::string platform;
    std::string mac;
    std::string device_model;
    std::string device_sys;
    int device_ram = 0;
    std::string idfa;
    std::string device_id;
    std::string device_token;
    int push_channel = 0;
};

// Which gestures reach the camera over the world, and its zoom.
struct RuntimeCameraData {
    using IsObject = void;

    bool WorldCameraInputEnable = true;  // false disables all gestures
    bool WorldCameraDragEnable = true;
    bool WorldCameraPinchEnable = true;
    bool WorldCameraTapEnable = true;
    float CameraZoomingValue = 0;
};

// The content of appinfo.json, which ships with the app.
struct AppData {
    using IsObject = void;

    std::string startUrl;  // base URL of distribution.json; empty if that file ships with the app
    std::string appVersion = "0.0.0";
    bool buildResource = false;  // all assets are built in
};

class NetDataManager final : public Framework::IModule {
public:
    using IsObject = void;
    static NetDataManager& Instance() { return engine::Current().Service<NetDataManager>(); }

    Client::RuntimeEnvironmentData RuntimeEnvironmentData;
    Client::NetMessageData NetMessageData;
    RuntimeCameraData RuntimeCameraDt;
    std::shared_ptr<JsonWrapper> DistributionConfigData;  // null until it is loaded
    JsonDictionaryData UpdateUILocalizationData;          // the update screen's texts in the player's language
    LogicData::RoleInfoLogicData roleInfo;
    std::shared_ptr<LogicData::SimpleTable> simpleTable;         // for scripts only
    std::shared_ptr<LogicData::ViewMapData> factionViewMapData;  // null before Init and after Fini
    LogicData::BattleInfoLogicData BattleInfo;
    LogicData::BattleReportLogicData reportData;

    // Contents of the files that the client reads while it starts.
    AppData appData;
    std::shared_ptr<InnerFilesData> InnerAssetsData;
    std::optional<AssetData> LocalCheckSumData, RemoteCheckSumData;  // checksums of the lists below
    std::shared_ptr<AssetsData> LocalAssetData = std::make_shared<AssetsData>();
    std::shared_ptr<AssetsData> RemoteAssetData = std::make_shared<AssetsData>();

    void Init() override;
    void Fini() override;
};

}  // namespace Client
