// Loaders for table files: from the assets of an installed game, or from a developer's folder.
#pragma once

#include "config/config_loader.h"
#include "resources/resource_group.h"
#include "resources/web_loader.h"

// Loads the table files of an installed game. A list, itself an asset, names the containers that hold them.
class RuntimeConfigLoader final : public ConfigLoader {
public:
    static constexpr std::string_view ROOT_PATH = "VersionedData/{0}/Config/";  // {0} is the data version
    static constexpr std::string_view LIST_FILE_PATH = "VersionedData/{0}/Config/ConfigList";

    std::string GetRootPath() const override;
    std::string GetListFilePath() const override;
    bool IsValid() const override { return isValid_; }

protected:
    void OnInit() override;
    void OnFini() override;

private:
    void OnListFileLoaded(Framework::ResourceRef resource);
    void LoadContainers(std::string_view list);
    void OnResourceGroupLoaded(Framework::ResourceGroupRef group);

    Framework::ResourceRef list_;        // while it loads
    Framework::ResourceGroupRef group_;  // the containers, while they load
    bool isValid_ = false;
};

// Reads all files from a folder before Init returns. If the folder is missing, the loader is valid but has no files.
class EditorConfigLoader final : public ConfigLoader {
public:
    static constexpr std::string_view ROOT_PATH = "Assets/StreamingAssets/VersionedConfig/";  // in the data folder

    std::string GetRootPath() const override;
    bool IsValid() const override { return isValid_; }

protected:
    void OnInit() override;
    void OnFini() override { isValid_ = false; }

private:
    bool isValid_ = false;
};

// Loads the same files as EditorConfigLoader, but asynchronously, with WWWLoader.
class StreamingAssetsEditorConfigLoader final : public ConfigLoader {
public:
    static std::string ROOT_PATH();

    std::string GetRootPath() const override;
    bool IsValid() const override { return isValid_; }
    void Load();

protected:
    void OnInit() override { Load(); }
    void OnFini() override;

private:
    void OnWWWLoaded(Framework::WWWResourceRef resource);

    std::map<std::string, Framework::WWWResourceRef> awaited_;  // by path
    bool isValid_ = false;
};

// Loads single files for scripts that parse the data themselves instead of using ConfigDataManager.
class LuaConfigLoader {
public:
    static LuaConfigLoader& Instance() { return engine::Current().Service<LuaConfigLoader>(); }

    using Parser = base::Callback<void(std::string path, std::shared_ptr<CodedInputStream>)>;
    void LoadResource(const std::string& path, Parser parser);
    // Releases all files. This also happens automatically when all have been parsed. The argument is ignored.
    void UnloadResource(const Framework::ResourceGroupRef& group = nullptr);
    bool IsValid() const { return group_ && group_->LoadedCallback && group_->IsValid(); }

    using IsObject = void;

private:
    // Static, because this object may be gone when a load ends.
    static void Release(const Framework::ResourceGroupRef& group);

    Framework::ResourceGroupRef group_;
};

namespace LoaderUtility {

// Names of the files with an ending like ".bytes" in a subfolder of the data folder, in ascending order.
std::vector<std::string> GenerateFileList(const std::string& root, std::string_view ending);

}  // namespace LoaderUtility
