// Loads the texts of all scripts into memory, before the first script runs.
#pragma once

#include "base/common.h"

// Interface to the assets that scripts are packed in; the application implements it.
class ScriptAssets {
public:
    struct File {
        std::string path;
        std::string bytes;
    };
    virtual ~ScriptAssets() = default;

    // `loaded` is called later, with nullptr if there is no such asset. The asset is unloaded after that call.
    virtual void LoadText(const std::string& path, std::function<void(const std::string* text)> loaded) = 0;
    virtual void LoadFiles(const std::string& path, std::function<void(std::vector<File>* files)> loaded) = 0;
};

// Keeps the texts of the scripts. There is one loader at a time: a new one replaces the previous one.
class ScriptLoader {
public:
    static ScriptLoader& Instance();  // an EditorScriptLoader if none was set
    static void SetInstance(std::unique_ptr<ScriptLoader> loader);

    virtual ~ScriptLoader() = default;
    std::optional<std::string_view> GetScript(const std::string& name) const;
    virtual void Load() = 0;
    virtual bool IsLoaded() const = 0;
    void Unload();  // destroys this loader
    virtual void Reload(std::string fileName) = 0;
    virtual void ReloadAll() = 0;

    virtual std::string GetBindingScriptRootPath() const = 0;
    virtual std::string GetBindingScriptListFilePath() const = 0;
    virtual std::string GetGameLuaScriptRootPath() const = 0;
    virtual std::string GetGameLuaScriptListFilePath() const = 0;

protected:
    bool Add(const std::string& path, std::string bytes);  // false, and logs an error, if the path is taken

    std::unordered_map<std::string, std::string> scripts_;
};

// The loader of an installed game: it reads the packages that two list files name.
class RuntimeScriptLoader final : public ScriptLoader {
public:
    RuntimeScriptLoader(ScriptAssets& assets, int osBit) : assets_(assets), osBit_(osBit) {}

    void Load() override;
    bool IsLoaded() const override { return listCounter_ == 0 && assetCounter_ == 0; }
    void Reload(std::string fileName) override;  // only logs an error
    void ReloadAll() override;                   // only logs an error

    std::string GetBindingScriptRootPath() const override;
    std::string GetBindingScriptListFilePath() const override;
    std::string GetGameLuaScriptRootPath() const override;
    std::string GetGameLuaScriptListFilePath() const override;

private:
    void LoadList(const std::string& listPath, const std::string& rootPath);
    void LoadPackage(const std::string& path);

    ScriptAssets& assets_;
    int osBit_;
    int listCounter_ = 0;
    int assetCounter_ = 0;
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);  // tells late callbacks that the loader is gone
};

// The loader for development: it reads loose files below two folders, whose paths must end with a slash. A folder with
// an empty path is skipped.
class EditorScriptLoader final : public ScriptLoader {
public:
    explicit EditorScriptLoader(std::string gameFolder = "", std::string bindingFolder = "")
        : gameFolder_(std::move(gameFolder)), bindingFolder_(std::move(bindingFolder)) {}

    void Load() override;
    bool IsLoaded() const override { return true; }
    void Reload(std::string fileName) override;
    void ReloadAll() override;

    std::string GetBindingScriptRootPath() const override { return bindingFolder_; }
    std::string GetBindingScriptListFilePath() const override { return bindingFolder_ + "BindingScripts"; }
    std::string GetGameLuaScriptRootPath() const override { return gameFolder_; }
    std::string GetGameLuaScriptListFilePath() const override { return gameFolder_ + "GameLuaScripts"; }

private:
    void LoadFolder(const std::string& root);

    std::string gameFolder_;
    std::string bindingFolder_;
};

// Finds the scripts that the client's Lua state runs, or loads with `require`. There is one instance while the
// LuaManager runs.
class LuaScriptLoader {
public:
    LuaScriptLoader();
    ~LuaScriptLoader();
    static LuaScriptLoader* Current();

    // The name may end with ".lua" or not. For a missing script, a warning is logged and the result is none.
    std::optional<std::string_view> ReadFile(std::string fileName) const;
    void Load() { ScriptLoader::Instance().Load(); }
    bool IsLoaded() const { return ScriptLoader::Instance().IsLoaded(); }
    void Unload() { ScriptLoader::Instance().Unload(); }
    void Reload(std::string fileName) { ScriptLoader::Instance().Reload(std::move(fileName)); }
};

// Reloads scripts during development.
class LuaScriptReloader {
public:
    static void ReloadScript(std::string moduleName);  // "UI.Common.Tips"
    static void ReloadAllScripts();
};
