// What the whole client, its scripts included, knows about this run: plain data that anybody reads and writes.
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

    std::string ServerCheckCode;  // this client's version, as the server checks it
    std::string AppVersion;
    std::string ResVersion;
    std::string ConfigServerURL;
    std::string ResourceServerURL;           // none: all assets are there already
    base::Json UpdateUILocalizationRawData;  // the update screen's texts in all languages; none until they have loaded

    bool NetMessageLog = false;  // logs every message
    bool ModuleProfiler = false;
    bool PayEnable = true;
    bool OfflineMode = false;
    bool ShowConsole = false;
    bool ShowFPS = false;

    // What the interface and the map let go of to save memory.
    bool UICleanPoolOnClose = false;
    bool UIUnloadOnClose = false;
    bool UIModelUnloadOnClose = true;
    bool WorldmapModelCache = false;

    static bool IsSDKMode();
    static int Platform();
    static std::string PlatformName();  // as the folders on the servers are called
    static int OSBit();
    static std::string Distribution();
    static void SetAutoRotation(bool isOn);
};

// The server to connect to, and what it is told about the device.
struct NetMessageData {
    using IsObject = void;

    base::Text HostName = nullptr;  // these three until a script sets them
    int HostPort = 0;
    std::string CommonKey;  // that the server shares with its clients; the deployment sets it, and scripts don't see it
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

// What a player's fingers may do to the camera over the world.
struct RuntimeCameraData {
    using IsObject = void;

    bool WorldCameraInputEnable = true;  // none of the others without this one
    bool WorldCameraDragEnable = true;
    bool WorldCameraPinchEnable = true;
    bool WorldCameraTapEnable = true;
    float CameraZoomingValue = 0;
};

// What the app says about itself.
struct AppData {
    using IsObject = void;

    std::string startUrl;  // below it stands the distribution's configuration; none: the app brings its own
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
    std::shared_ptr<JsonWrapper> DistributionConfigData;  // none until it has loaded
    JsonDictionaryData UpdateUILocalizationData;          // the update screen's texts in the player's language
    LogicData::RoleInfoLogicData roleInfo;
    std::shared_ptr<LogicData::SimpleTable> simpleTable;         // the scripts'
    std::shared_ptr<LogicData::ViewMapData> factionViewMapData;  // from Init to Fini
    LogicData::BattleInfoLogicData BattleInfo;
    LogicData::BattleReportLogicData reportData;

    // What the client starts from. Each is there once its file has been read.
    AppData appData;
    std::shared_ptr<InnerFilesData> InnerAssetsData;
    std::optional<AssetData> LocalCheckSumData, RemoteCheckSumData;  // of the lists below
    std::shared_ptr<AssetsData> LocalAssetData = std::make_shared<AssetsData>();
    std::shared_ptr<AssetsData> RemoteAssetData = std::make_shared<AssetsData>();

    void Init() override;
    void Fini() override;
};

}  // namespace Client
