// Where the texts of all scripts are kept. They are in memory before the first script runs.
#pragma once

#include "base/common.h"

// Reads the assets that scripts are packed in. The room that knows assets fills it in.
class ScriptAssets {
public:
    struct File {
        std::string path;
        std::string bytes;
    };
    virtual ~ScriptAssets() = default;

    // `loaded` comes on a later pass of the main loop, with nothing when there is no such asset. The asset is given
    // back after it.
    virtual void LoadText(const std::string& path, std::function<void(const std::string* text)> loaded) = 0;
    virtual void LoadFiles(const std::string& path, std::function<void(std::vector<File>* files)> loaded) = 0;
};

// There is one at a time: a new one replaces the one before.
class ScriptLoader {
public:
    static ScriptLoader& Instance();  // an EditorScriptLoader when none was made
    static void SetInstance(std::unique_ptr<ScriptLoader> loader);

    virtual ~ScriptLoader() = default;
    std::optional<std::string_view> GetScript(const std::string& name) const;
    virtual void Load() = 0;
    virtual bool IsLoaded() const = 0;
    void Unload();  // ends this loader
    virtual void Reload(std::string fileName) = 0;
    virtual void ReloadAll() = 0;

    virtual std::string GetBindingScriptRootPath() const = 0;
    virtual std::string GetBindingScriptListFilePath() const = 0;
    virtual std::string GetGameLuaScriptRootPath() const = 0;
    virtual std::string GetGameLuaScriptListFilePath() const = 0;

protected:
    bool Add(const std::string& path, std::string bytes);  // false, and an error, when the path is taken

    std::unordered_map<std::string, std::string> scripts_;
};

// An installed game's: fills the store from packages that two lists name.
class RuntimeScriptLoader final : public ScriptLoader {
public:
    RuntimeScriptLoader(ScriptAssets& assets, int osBit) : assets_(assets), osBit_(osBit) {}

    void Load() override;
    bool IsLoaded() const override { return listCounter_ == 0 && assetCounter_ == 0; }
    void Reload(std::string fileName) override;  // refused
    void ReloadAll() override;                   // refused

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
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);  // for answers that come after the end
};

// A developer's: reads loose files below two folders, given with the slash at their ends. Without folders there are
// none.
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

// What the Lua host reads scripts through, `require` included. There is one while the host lives.
class LuaScriptLoader {
public:
    LuaScriptLoader();
    ~LuaScriptLoader();
    static LuaScriptLoader* Current();

    // With or without ".lua". A script that isn't there gives a warning and nothing.
    std::optional<std::string_view> ReadFile(std::string fileName) const;
    void Load() { ScriptLoader::Instance().Load(); }
    bool IsLoaded() const { return ScriptLoader::Instance().IsLoaded(); }
    void Unload() { ScriptLoader::Instance().Unload(); }
    void Reload(std::string fileName) { ScriptLoader::Instance().Reload(std::move(fileName)); }
};

// Development aids for scripts.
class LuaScriptReloader {
public:
    static void ReloadScript(std::string moduleName);  // "UI.Common.Tips"
    static void ReloadAllScripts();
};
