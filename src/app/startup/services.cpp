/*
 * Wires the client's parts together and picks the loaders for scripts and tables. ConnectRooms
 * fills in callbacks that mostly look up their singleton when called, so the state they report is
 * current. UseInstalledData runs in DispatchState on each start and replaces both loaders.
 * UseLooseScripts has to come before that, because it sets the editor flag and the folder that
 * MakeScriptLoader reads.
 */
#include "app/startup/services.h"

#include <filesystem>

#include "base/log.h"
#include "config/config_loaders.h"
#include "config/game_language.h"
#include "core/net_data_manager.h"
#include "core/quality_manager.h"
#include "core/world_picture.h"
#include "core/xui_logic.h"
#include "engine/assets/text_asset.h"
#include "engine/device.h"
#include "framework/scene/scene_manager.h"
#include "lua/lua_manager.h"
#include "lua/script_logic_manager.h"
#include "lua/versioned_data_agent.h"
#include "resources/resource_manager.h"
#include "resources/resource_modules.h"
#include "scene/light_param.h"
#include "scene/take_over.h"
#include "ui/manager.h"
#include "ui/text/rich_text.h"
#include "utils/date_time_util.h"
#include "worldmap/camera/world_map_camera.h"
#include "worldmap/data/map_data_manager.h"

namespace Client {
namespace {

using Framework::ResourceManager;
using Framework::ResourceRef;

// Reads scripts through the ResourceManager. The callbacks get pointers to local copies, which are
// valid only during the call, or null if the asset is missing or has another type.
class PackedScripts final : public ScriptAssets {
public:
    void LoadText(const std::string& path, std::function<void(const std::string*)> loaded) override {
        Load<engine::TextAsset>(path, [loaded](engine::TextAsset* asset) {
            std::string text(asset ? asset->Text() : "");
            loaded(asset ? &text : nullptr);
        });
    }

    void LoadFiles(const std::string& path, std::function<void(std::vector<File>*)> loaded) override {
        Load<engine::FileContainer>(path, [loaded](engine::FileContainer* container) {
            std::vector<File> files;
            // The bytes are copied, because Load gives the resource back right after this
            // callback.
            if (container)
                for (auto& file : container->files) files.push_back({file.path, *file.bytes});
            loaded(container ? &files : nullptr);
        });
    }

private:
    template <class Asset>
    static void Load(const std::string& path, std::function<void(Asset*)> loaded) {
        ResourceManager::Instance().LoadAsync(path, [loaded](ResourceRef resource) {
            // The order matters: the callback still reads the asset, so the resource is unloaded
            // after it. The cast gives null for an asset of another type.
            loaded(dynamic_cast<Asset*>(resource->Asset()));
            ResourceManager::Instance().Unload(resource);
        });
    }
};

// Kept as an engine service, so that the folder set by UseLooseScripts is found again when a
// restart makes a new loader.
struct LooseScripts {
    std::string folder;
};

}  // namespace

void ConnectRooms() {
    VersionedDataModule::Instance().SetAgent(VersionedDataModule::WorldMap, std::make_unique<MapDataAgent>());
    VersionedDataModule::Instance().SetAgent(VersionedDataModule::Scripts, std::make_unique<LuaVersionedDataAgent>());
    ResourceManager::CollectScripts = [] { LuaManager::Instance().Collect(); };
    ResourceMemoryHoldPreLoader::IsMemoryLow = [] {
        return QualityManager::Instance().GetMemoryLevel() == MemoryLevel::Low;
    };
    // Gives null as long as no configuration has been stored, which is the case when
    // InitializationState first asks for the language.
    GameLanguageAgent::DistributionConfig = [] { return NetDataManager::Instance().DistributionConfigData.get(); };
    XUI::XUIRichText::MapSize = [] {
        const Point size = MapDataController::MapSize();
        return base::Vector2(size.x, size.y);
    };
    XUILogic::SetScreens(XUI::XUIManager::MakeScreens());
    Framework::SceneManager::IsCameraTaken = [] {
        // Either reason is enough: the world picture holds the camera, or the camera part has been
        // taken over.
        return !WorldPicture::Instance().IsCameraFree() || TakeOver::Get().Has(ClientPart::Camera);
    };
    WorldExtendLightParam::CameraValue = []() -> std::optional<float> {
        auto camera = WorldMapCameraTools::GetInstance();
        // Without a world map camera there is no value, which differs from a value of 0.
        return camera ? std::optional(camera->CameraValue()) : std::nullopt;
    };
    ScriptLogicManager::Instance().TotalSecond = &DateTimeUtil::TotalSecond;
    ScriptLogicManager::Instance().OpenAlertReconnectFailed = &XUILogic::OpenAlertReconnectFailed;
}

static std::unique_ptr<ScriptLoader> MakeScriptLoader() {
    // Static, so that the script source outlives each loader that is given it.
    static PackedScripts scripts;
    if (engine::Device::Get().isEditor)
        return std::make_unique<EditorScriptLoader>(engine::Current().Service<LooseScripts>().folder);
    return std::make_unique<RuntimeScriptLoader>(scripts, RuntimeEnvironmentData::OSBit());
}

void UseLooseScripts(std::string folder) {
    // Checked before anything is changed, so a wrong folder leaves the editor flag and the old
    // folder as they were.
    if (!std::filesystem::is_directory(folder)) throw std::invalid_argument("There is no folder " + folder);
    engine::Device::Get().isEditor = true;
    // The slash lets file names be appended directly: "work/lua" becomes "work/lua/".
    engine::Current().Service<LooseScripts>().folder = std::move(folder) + "/";
}

void UseInstalledData() {
    // This reads the editor flag, so a call of UseLooseScripts after this point takes effect only
    // at the next start.
    ScriptLoader::SetInstance(MakeScriptLoader());
    ConfigLoader::SetInstance(nullptr);  // after a restart, replacing the old loader directly would log an error
    ConfigLoader::Make<RuntimeConfigLoader>();
}

}  // namespace Client
