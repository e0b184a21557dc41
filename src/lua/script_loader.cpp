#include "lua/script_loader.h"

#include <filesystem>
#include <fstream>

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"

using base::Format;

namespace {

// The current loader, and the object through which the Lua state reads scripts from it.
struct Readers {
    std::unique_ptr<ScriptLoader> loader;
    LuaScriptLoader* host = nullptr;
};
Readers& TheReaders() {
    return engine::Current().Service<Readers>();
}

std::string WithEnding(std::string fileName) {
    return fileName.ends_with(".lua") ? fileName : fileName + ".lua";
}

}  // namespace

ScriptLoader& ScriptLoader::Instance() {
    if (!TheReaders().loader) TheReaders().loader = std::make_unique<EditorScriptLoader>();
    return *TheReaders().loader;
}

void ScriptLoader::SetInstance(std::unique_ptr<ScriptLoader> loader) {
    TheReaders().loader = std::move(loader);
}

std::optional<std::string_view> ScriptLoader::GetScript(const std::string& name) const {
    auto found = scripts_.find(name);
    if (found == scripts_.end()) return std::nullopt;
    return found->second;
}

void ScriptLoader::Unload() {
    if (TheReaders().loader.get() == this) TheReaders().loader = nullptr;
}

bool ScriptLoader::Add(const std::string& path, std::string bytes) {
    if (scripts_.emplace(path, std::move(bytes)).second) return true;
    base::log::Error(Format("Lua脚本文件重名: {0}", path));
    return false;
}

// Packed scripts

std::string RuntimeScriptLoader::GetBindingScriptRootPath() const {
    return Format("Lua{0}/Binding/", osBit_);
}
std::string RuntimeScriptLoader::GetBindingScriptListFilePath() const {
    return Format("Lua{0}/BindingScripts", osBit_);
}
std::string RuntimeScriptLoader::GetGameLuaScriptRootPath() const {
    return Format("Lua{0}/Lua/", osBit_);
}
std::string RuntimeScriptLoader::GetGameLuaScriptListFilePath() const {
    return Format("Lua{0}/GameLuaScripts", osBit_);
}

void RuntimeScriptLoader::Load() {
    listCounter_ += 2;
    LoadList(GetBindingScriptListFilePath(), GetBindingScriptRootPath());
    LoadList(GetGameLuaScriptListFilePath(), GetGameLuaScriptRootPath());
}

// A list counts as loaded only after its packages are counted, so IsLoaded can't be true too early.
void RuntimeScriptLoader::LoadList(const std::string& listPath, const std::string& rootPath) {
    assets_.LoadText(listPath, [=, this, alive = std::weak_ptr(alive_)](const std::string* text) {
        if (alive.expired()) return;
        if (!text) base::log::Error(Format("加载Lua脚本文件列表失败: {0}", listPath));
        for (auto& line : base::Split(text ? base::Replace(*text, "\r", "\n") : "", '\n'))
            if (!line.empty()) LoadPackage(rootPath + base::Replace(line, ".asset", ""));
        --listCounter_;
    });
}

void RuntimeScriptLoader::LoadPackage(const std::string& path) {
    ++assetCounter_;
    assets_.LoadFiles(path, [=, this, alive = std::weak_ptr(alive_)](std::vector<ScriptAssets::File>* files) {
        if (alive.expired()) return;
        if (!files) base::log::Error(Format("加载Lua脚本文件失败: {0}", path));
        if (files)
            for (auto& file : *files) Add(file.path, std::move(file.bytes));
        --assetCounter_;
    });
}

void RuntimeScriptLoader::Reload(std::string fileName) {
    base::log::Error(Format("AssetBundle模式下不支持Reload脚本: {0}", fileName));
}

void RuntimeScriptLoader::ReloadAll() {
    Reload("*");
}

// Scripts in loose files

namespace {

std::string ReadWhole(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace

void EditorScriptLoader::Load() {
    LoadFolder(GetBindingScriptRootPath());
    LoadFolder(GetGameLuaScriptRootPath());
}

void EditorScriptLoader::LoadFolder(const std::string& root) {
    if (root.empty() || !std::filesystem::is_directory(root)) return;
    std::vector<std::string> names;
    for (auto& entry : std::filesystem::recursive_directory_iterator(root))
        if (entry.is_regular_file() && entry.path().extension() == ".lua")
            names.push_back(std::filesystem::relative(entry.path(), root).generic_string());
    std::sort(names.begin(), names.end());
    for (auto& name : names) {
        std::string bytes = ReadWhole(root + name);
        if (bytes.empty())
            base::log::Error(Format("Lua脚本文件为空: {0}", name));
        else
            Add(name, std::move(bytes));
    }
}

void EditorScriptLoader::Reload(std::string fileName) {
    std::string name = WithEnding(std::move(fileName));
    std::string bytes = gameFolder_.empty() ? "" : ReadWhole(gameFolder_ + name);
    if (bytes.empty()) return base::log::Error(Format("Lua脚本文件为空: {0}", name));
    scripts_[name] = std::move(bytes);
}

void EditorScriptLoader::ReloadAll() {
    scripts_.clear();
    Load();
}

// Reading scripts for the Lua state

LuaScriptLoader::LuaScriptLoader() {
    TheReaders().host = this;
}
LuaScriptLoader::~LuaScriptLoader() {
    if (TheReaders().host == this) TheReaders().host = nullptr;
}
LuaScriptLoader* LuaScriptLoader::Current() {
    return TheReaders().host;
}

std::optional<std::string_view> LuaScriptLoader::ReadFile(std::string fileName) const {
    std::string path = WithEnding(std::move(fileName));
    auto script = ScriptLoader::Instance().GetScript(path);
    if (!script) base::log::Warning(Format("加载Lua脚本文件失败: {0}", path));
    return script;
}

void LuaScriptReloader::ReloadScript(std::string moduleName) {
    if (auto* host = LuaScriptLoader::Current()) host->Reload(base::Replace(moduleName, ".", "/"));
}
void LuaScriptReloader::ReloadAllScripts() {
    if (TheReaders().host) ScriptLoader::Instance().ReloadAll();
}

DESCRIBE(LuaScriptReloader, "LuaScriptReloader") {
    type.constructor<>();
    MEMBERS(ReloadScript, ReloadAllScripts);
}
