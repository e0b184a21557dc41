// Where table files come from: an installed game's from its assets, a developer's from a folder.
#pragma once

#include "config/config_loader.h"
#include "resources/resource_group.h"
#include "resources/web_loader.h"

// A list asset names the containers that hold the files.
class RuntimeConfigLoader final : public ConfigLoader {
public:
    static constexpr std::string_view ROOT_PATH = "VersionedData/{0}/Config/";  // with the data version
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
    Framework::ResourceGroupRef group_;  // the same for the containers
    bool isValid_ = false;
};

// Reads loose files at once. There is nothing in it when there is no such folder.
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

// Loads loose files the way a device does, as downloads.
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

// Single files that scripts load and parse outside the registry.
class LuaConfigLoader {
public:
    static LuaConfigLoader& Instance() { return engine::Current().Service<LuaConfigLoader>(); }

    using Parser = base::Callback<void(std::string path, std::shared_ptr<CodedInputStream>)>;
    void LoadResource(const std::string& path, Parser parser);
    // Lets go of all that was loaded; happens by itself once everything asked for has come.
    void UnloadResource(const Framework::ResourceGroupRef& group = nullptr);
    bool IsValid() const { return group_ && group_->LoadedCallback && group_->IsValid(); }

    using IsObject = void;

private:
    // Who began a load may be gone when it ends.
    static void Release(const Framework::ResourceGroupRef& group);

    Framework::ResourceGroupRef group_;
};

namespace LoaderUtility {

// Names of the files in a folder of the data folder that end like that (".bytes"), in ascending order.
std::vector<std::string> GenerateFileList(const std::string& root, std::string_view ending);

}  // namespace LoaderUtility
