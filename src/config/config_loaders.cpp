/*
 * Fills a loader's map of files from one of three sources, and loads single files for scripts.
 * RuntimeConfigLoader goes in two steps: a list asset names the containers, then a resource group
 * loads them, and its callback stores their files and makes the loader valid. EditorConfigLoader
 * reads a folder in one go, while StreamingAssetsEditorConfigLoader requests each file and crosses
 * off the paths that have arrived. These three store a file under its name without the ending, as
 * ConfigLoader::Find looks it up. LuaConfigLoader stores no bytes and passes them to a parser.
 */
#include "config/config_loaders.h"

#include <filesystem>

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "base/text.h"
#include "config/versioned_data.h"
#include "engine/assets/text_asset.h"
#include "engine/files.h"

using namespace base;
using namespace Framework;

namespace {

constexpr std::string_view ENDING = ".bytes";

int Version() {
    return VersionedDataModule::Instance().CurrnetVersion();
}
std::string InDataFolder(std::string_view path) {
    return engine::Current().GetHost().DataFolder() + "/" + std::string(path);
}
std::vector<uint8_t> ToBytes(std::string_view text) {
    return {text.begin(), text.end()};
}

}  // namespace

// For installed games

std::string RuntimeConfigLoader::GetRootPath() const {
    return Format(ROOT_PATH, Version());
}
std::string RuntimeConfigLoader::GetListFilePath() const {
    return Format(LIST_FILE_PATH, Version());
}

void RuntimeConfigLoader::OnInit() {
    OnFini();
    // The loader must be owned by a shared_ptr, as Make arranges; otherwise shared_from_this
    // throws.
    auto self = std::static_pointer_cast<RuntimeConfigLoader>(shared_from_this());
    list_ = ResourceManager::Instance().LoadAsync(GetListFilePath(), {self, &RuntimeConfigLoader::OnListFileLoaded});
}

void RuntimeConfigLoader::OnFini() {
    isValid_ = false;
    // Each handle is cleared as it is given back, so a second OnFini doesn't release it again.
    ResourceManager::Instance().Unload(std::exchange(list_, nullptr));
    ResourceGroupManager::Instance().Release(std::exchange(group_, nullptr));
}

void RuntimeConfigLoader::OnListFileLoaded(ResourceRef resource) {
    // The cast gives nullptr for a missing asset and for one of another type.
    if (auto* list = dynamic_cast<engine::TextAsset*>(resource->Asset())) LoadContainers(list->Text());
    // If the list is missing or empty, the loader never becomes valid, and only this error tells why.
    if (!group_) log::Error(Format("加载Config文件列表失败: {0}", resource->Path()));
    ResourceManager::Instance().Unload(std::exchange(list_, nullptr));
}

void RuntimeConfigLoader::LoadContainers(std::string_view list) {
    // Line ends of both styles work: "a\r\nb" becomes "a", "" and "b", and the empty piece is
    // skipped.
    for (const std::string& line : Split(Replace(list, "\r", "\n"), '\n')) {
        if (line.empty()) continue;
        // The group is created only for the first name, because OnListFileLoaded takes a null
        // group_ as the sign of an empty list.
        if (!group_) {
            auto self = std::static_pointer_cast<RuntimeConfigLoader>(shared_from_this());
            group_ = ResourceGroupManager::Instance().Create({self, &RuntimeConfigLoader::OnResourceGroupLoaded});
        }
        // With version 7, the line "Heroes.asset" gives "VersionedData/7/Config/Heroes".
        group_->LoadAsync(GetRootPath() + Replace(line, ".asset", ""));
    }
}

void RuntimeConfigLoader::OnResourceGroupLoaded(ResourceGroupRef group) {
    // The first file of a name is kept. The error for a repeated one waits until the group has
    // been released, and it leaves the loader invalid. A missing container is only logged, and the
    // others still count.
    std::string repeated;
    for (auto& resource : group->ResourceList()) {
        if (!resource->Asset()) log::Error("Configuration files are missing: " + resource->Path());
        auto* container = dynamic_cast<engine::FileContainer*>(resource->Asset());
        if (!container) continue;
        for (auto& file : container->files)
            if (!datas_.emplace(Replace(file.path, ENDING, ""), file.bytes).second) repeated = file.path;
    }
    ResourceGroupManager::Instance().Release(std::exchange(group_, nullptr));
    if (!repeated.empty()) throw std::runtime_error("Two configuration files have the name " + repeated);
    isValid_ = true;
}

// For developers

std::vector<std::string> LoaderUtility::GenerateFileList(const std::string& root, std::string_view ending) {
    return engine::Files::List(InDataFolder(root), ending);
}

std::string EditorConfigLoader::GetRootPath() const {
    return Format("{0}{1}/", ROOT_PATH, Version());
}

void EditorConfigLoader::OnInit() {
    isValid_ = false;
    const std::string root = GetRootPath();
    for (const std::string& name : LoaderUtility::GenerateFileList(root, ENDING)) {
        std::string bytes;
        // A file that can't be read is stored as an empty one, so that the check below reports
        // both cases and the other files still load.
        try {
            bytes = engine::Files::Read(InDataFolder(root + name));
        } catch (const std::exception&) {
        }
        auto& kept = datas_[Replace(name, ENDING, "")] = std::make_shared<std::string>(std::move(bytes));
        if (kept->empty()) log::Error(Format("EditorConfigLoader load asset error {0}", root + name));
    }
    isValid_ = true;
}

std::string StreamingAssetsEditorConfigLoader::ROOT_PATH() {
    return InDataFolder(EditorConfigLoader::ROOT_PATH);
}
std::string StreamingAssetsEditorConfigLoader::GetRootPath() const {
    // Contains the data folder, unlike the path of EditorConfigLoader, and has no slash at its
    // end, so Load adds one.
    return ROOT_PATH() + std::to_string(Version());
}

void StreamingAssetsEditorConfigLoader::Load() {
    OnFini();
    const std::string root = GetRootPath() + "/";
    // All paths are entered before the first request. Otherwise a file that arrives at once could
    // leave awaited_ empty and make the loader valid too early.
    for (const std::string& name : engine::Files::List(root, ENDING)) awaited_[root + name];
    auto self = std::static_pointer_cast<StreamingAssetsEditorConfigLoader>(shared_from_this());
    // The loop runs over a copy, because OnWWWLoaded erases entries. If it has already done so for
    // this path, there is no handle left to keep.
    for (auto& [path, resource] : std::map(awaited_)) {
        auto loading = WWWLoader::Instance().LoadAsync(path, {self, &StreamingAssetsEditorConfigLoader::OnWWWLoaded});
        if (auto awaited = awaited_.find(path); awaited != awaited_.end()) awaited->second = loading;
    }
}

void StreamingAssetsEditorConfigLoader::OnFini() {
    isValid_ = false;
    // The map is emptied before anything is unloaded, so a callback that still comes finds no
    // entry and is ignored.
    for (auto& [path, resource] : std::exchange(awaited_, {})) WWWLoader::Instance().Unload(resource);
}

void StreamingAssetsEditorConfigLoader::OnWWWLoaded(WWWResourceRef resource) {
    const std::string path = resource->Path();
    if (awaited_.erase(path) == 0) return;  // the load was cancelled
    // The stem of ".../7/herotemplate.bytes" is "herotemplate". The bytes are copied here, before
    // the resource is unloaded.
    auto& kept = datas_[std::filesystem::path(path).stem()] = std::make_shared<std::string>(resource->WWW()->Bytes());
    if (kept->empty()) log::Error(Format("EditorConfigLoader load asset error {0}", path));
    WWWLoader::Instance().Unload(resource);
    isValid_ = awaited_.empty();
}

// For scripts

void LuaConfigLoader::LoadResource(const std::string& path, Parser parser) {
    // A group without a callback has been released, and a complete one is about to be. Neither can load anything more.
    if (!group_ || !group_->LoadedCallback || group_->IsValid())
        group_ = ResourceGroupManager::Instance().Create(&LuaConfigLoader::Release);
    group_->LoadAsync(path, [path, parser](ResourceRef resource) {
        // For a missing asset the parser isn't called; an asset of another type is an error.
        if (!resource->Asset()) return;
        auto* file = dynamic_cast<engine::TextAsset*>(resource->Asset());
        if (!file) throw std::runtime_error(path + " is no file of bytes");
        ParseBytes(ToBytes(file->Bytes()), [&](auto& reader) {
            if (parser) parser(path, reader);
        });
    });
}

void LuaConfigLoader::UnloadResource(const ResourceGroupRef&) {
    Release(std::exchange(group_, nullptr));
}

// As a static function it can't clear group_, so LoadResource recognises a released group by its
// missing callback.
void LuaConfigLoader::Release(const ResourceGroupRef& group) {
    ResourceGroupManager::Instance().Release(group);
}

DESCRIBE(RuntimeConfigLoader, "RuntimeConfigLoader") {
    type.base<ConfigLoader>();
    // Scripts construct a loader through Make, so creating one also makes it the current loader.
    type.constructor(&ConfigLoader::Make<RuntimeConfigLoader>);
    type.constant("ROOT_PATH", RuntimeConfigLoader::ROOT_PATH);
    type.constant("LIST_FILE_PATH", RuntimeConfigLoader::LIST_FILE_PATH);
}
DESCRIBE(EditorConfigLoader, "EditorConfigLoader") {
    type.base<ConfigLoader>();
    type.constructor(&ConfigLoader::Make<EditorConfigLoader>);
    type.constant("ROOT_PATH", EditorConfigLoader::ROOT_PATH);
}
DESCRIBE(StreamingAssetsEditorConfigLoader, "StreamingAssetsEditorConfigLoader") {
    type.base<ConfigLoader>();
    type.constructor(&ConfigLoader::Make<StreamingAssetsEditorConfigLoader>);
    MEMBERS(Load);
    PROPERTIES(ROOT_PATH);
}
DESCRIBE(LuaConfigLoader, "LuaConfigLoader") {
    type.constructor<>();
    MEMBERS(LoadResource);
    PROPERTIES(Instance, IsValid);
    type.method("UnloadResource", &LuaConfigLoader::UnloadResource, nullptr);
}
