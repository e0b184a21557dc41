/*
 * Finds assets by name in a list of opened sources, loads them together with the assets they need,
 * and destroys those that nobody uses. A load passes through Begin, which reads and decodes on
 * another thread, then on the main thread through Decoded, which requests the needed assets, Make,
 * which creates the asset once these are done, and Finish. Finish also wakes the entries that
 * waited for this one, so both success and failure travel up the chain of needs. The entries are
 * shared by the store and the callers that hold a load, and the store reads their use count to see
 * whether anybody still does.
 */
#include "engine/assets/asset_store.h"

#include <filesystem>
#include <unordered_set>

#include "base/log.h"
#include "engine/assets/background.h"
#include "engine/files.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

struct AssetEntry final : AssetLoad {
    AssetSource* source;  // valid until the entry is done
    std::string name;
    DecodedAsset decoded;
    // Filled by Decoded and cleared by Finish. Left in place, these pointers would raise the use
    // counts of the needed entries, and DestroyUnused would take them for loads that somebody
    // holds.
    std::vector<std::pair<std::string, std::shared_ptr<AssetEntry>>> needs;
    std::vector<Ref<Living>> held;  // references that keep the needed assets loaded until this asset is done
    size_t missing = 0;             // number of needed assets that aren't loaded yet
    std::vector<std::weak_ptr<AssetEntry>> wantedBy;

    // Further objects that were made with the asset. They are destroyed after it, since it may
    // still refer to them.
    std::vector<Onlooker<Living>> parts;
    uint32_t ownUsers = 0;  // number of references to the asset from its own objects; these don't keep it loaded

    using AssetLoad::asset_;
    using AssetLoad::error_;
    using AssetLoad::isDecoded_;
    using AssetLoad::isDone_;
};

struct AssetSource {
    std::shared_ptr<AssetFiles> files;
    std::string name;
    std::unordered_map<std::string, size_t> byKey;                    // file by name, with and without the ending
    // The index as key makes "textures/stone" and "textures/stone.png" share one entry if both
    // lead to the same file.
    std::unordered_map<size_t, std::shared_ptr<AssetEntry>> entries;  // by the index of the file
};

namespace {

// Does nothing for nullptr or for an object that is neither an Asset nor a SceneObject.
void Destroy(Living* object) {
    if (auto* asset = dynamic_cast<Asset*>(object))
        asset->Destroy();
    else if (auto* sceneObject = dynamic_cast<SceneObject*>(object))
        sceneObject->Destroy();
}

// The files are listed once, in the constructor. Afterwards the members stay unchanged, so several
// threads can call Read at the same time.
class Folder final : public AssetFiles {
public:
    explicit Folder(std::string path) : path_(std::move(path) + "/") {
        namespace fs = std::filesystem;
        // A folder that doesn't exist becomes a source without files.
        if (!fs::is_directory(path_)) return;
        constexpr auto THROUGH_LINKS = fs::directory_options::follow_directory_symlink;
        for (auto at = fs::recursive_directory_iterator(path_, THROUGH_LINKS); at != fs::recursive_directory_iterator();
             ++at) {
            const std::string file = at->path().lexically_relative(path_).generic_string();
            const bool isContainer = at->is_directory() && file.ends_with(".container");
            // A container is a folder that counts as a single file, so the files inside it must
            // not be listed as assets of their own.
            if (isContainer) at.disable_recursion_pending();
            if (isContainer || at->is_regular_file()) files_.push_back(file);
        }
        // The order in which a file system lists files isn't fixed. Sorting makes the choice
        // between files of the same name the same everywhere.
        std::sort(files_.begin(), files_.end());
        // Files of known kinds come first, because the first file of a name becomes the asset: oak.glb, not the
        // oak.blend that it was made from.
        std::stable_partition(files_.begin(), files_.end(),
                              [](auto& file) { return !AssetKind::Of(AssetKey(file)).ending.empty(); });
    }

    const std::vector<std::string>& Files() const override { return files_; }
    std::string Read(size_t file) override {
        const std::string path = path_ + files_[file];
        if (!std::filesystem::is_directory(path)) return Files::Read(path);
        // Only a container gets here. It is packed into one string of bytes, as its decoder
        // expects the same kind of input as for a file.
        std::vector<ArchiveFile> files;
        for (const std::string& name : Files::List(path, "", true))
            files.push_back({name, Files::Read(path + "/" + name)});
        return PackArchive(files, false);
    }

private:
    std::string path_;
    std::vector<std::string> files_;
};

}  // namespace

std::shared_ptr<AssetFiles> OpenFolder(const std::string& path) {
    return std::make_shared<Folder>(path);
}

AssetStore::AssetStore(Engine& engine) {
    engine.AddStep(Engine::Stage::EndOfFrame, [this] { DestroyUnused(); });
    // Opened first and therefore searched last by Find, so every source opened later can replace
    // built-in assets.
    Open(OpenFolder(engine.GetHost().DataFolder() + "/Resources"), "Resources");
}

// Defined here because deleting the sources needs the complete AssetSource, which the header only
// declares.
AssetStore::~AssetStore() = default;

AssetSource& AssetStore::Open(std::shared_ptr<AssetFiles> files, std::string name) {
    // The vector holds pointers, so the returned reference stays valid when more sources are
    // opened.
    AssetSource& source = *sources_.emplace_back(std::make_unique<AssetSource>());
    source.files = std::move(files);
    source.name = std::move(name);
    for (size_t i = 0; i < source.files->Files().size(); ++i) {
        const std::string key = AssetKey(source.files->Files()[i]);
        // emplace keeps an existing key, so the first file of a name wins. This is why the order
        // of Files matters.
        source.byKey.emplace(key, i);
        source.byKey.emplace(AssetKind::NameOf(key), i);
    }
    return source;
}

void AssetStore::Close(AssetSource& source, bool withAssets) {
    // The entries are moved out first, so the loop isn't disturbed if the calls inside it change
    // the map of the source.
    for (auto& [file, entry] : std::exchange(source.entries, {})) {
        if (!entry->isDone_) {
            // Ends the load for those who hold or await it. A result that arrives later is
            // dropped, because the entry is done or gone.
            Finish(entry, source.name + " was closed");
        } else if (withAssets) {
            Destroy(entry->Asset());
            for (auto& part : entry->parts) Destroy(part.Get());
        } else {
            // The assets stay, but their entries go. DestroyUnused still has to find the parts
            // once nobody refers to them.
            for (auto& part : entry->parts) orphans_.push_back(std::move(part));
        }
    }
    std::erase_if(sources_, [&](auto& each) { return each.get() == &source; });
}

std::vector<std::string> AssetStore::NamesIn(const AssetSource& source) {
    std::vector<std::string> names;
    for (const std::string& file : source.files->Files()) names.emplace_back(AssetKind::NameOf(AssetKey(file)));
    return names;
}

// Searches this source only. An unknown name gives a load that is done and has an error, not
// nullptr.
std::shared_ptr<AssetLoad> AssetStore::Load(AssetSource& source, std::string_view name) {
    auto file = source.byKey.find(AssetKey(name));
    if (file != source.byKey.end()) return Begin(source, file->second);
    auto none = std::make_shared<AssetEntry>();
    none->isDone_ = true;
    none->error_ = source.name + " has no asset " + std::string(name);
    return none;
}

std::shared_ptr<AssetLoad> AssetStore::Load(std::string_view name) {
    if (EntryRef found = Find(name, nullptr)) return found;
    auto none = std::make_shared<AssetEntry>();
    none->isDone_ = true;
    none->error_ = "there is no asset " + std::string(name);
    return none;
}

// Searches `first`, then the other sources from the newest to the oldest. A find also begins the
// load unless it is running or the asset exists.
AssetStore::EntryRef AssetStore::Find(std::string_view name, AssetSource* first) {
    const std::string key = AssetKey(name);
    auto in = [&](AssetSource& source) {
        auto file = source.byKey.find(key);
        return file == source.byKey.end() ? nullptr : Begin(source, file->second);
    };
    if (first)
        if (EntryRef found = in(*first)) return found;
    for (size_t i = sources_.size(); i-- > 0;)
        if (EntryRef found = in(*sources_[i])) return found;
    return nullptr;
}

AssetStore::EntryRef AssetStore::Begin(AssetSource& source, size_t file) {
    EntryRef& entry = source.entries[file];
    // An entry that is done but has no asset has failed, or its asset was destroyed. Both are
    // loaded anew.
    if (entry && (!entry->isDone_ || entry->Asset())) return entry;
    if (entry)
        for (auto& part : entry->parts) orphans_.push_back(std::move(part));
    entry = std::make_shared<AssetEntry>();
    entry->source = &source;
    entry->name = AssetKind::NameOf(source.files->Files()[file]);
    // The work shares ownership of the files, so the source can be closed while they are read. It
    // holds the entry only weakly, so that it doesn't count as a user.
    Background::Get().Run([this, files = source.files, file, name = entry->name, held = std::weak_ptr(entry)] {
        DecodedAsset decoded;
        std::string error;
        try {
            decoded = AssetKind::Of(AssetKey(files->Files()[file])).decode(files->Read(file), name);
        } catch (const std::exception& fault) {
            error = fault.what();
        }
        return [this, held, error, decoded = std::move(decoded)]() mutable {
            EntryRef entry = held.lock();
            if (!entry || entry->isDone_) return;
            error.empty() ? Decoded(entry, std::move(decoded)) : Finish(entry, std::move(error));
        };
    });
    return entry;
}

void AssetStore::Decoded(const EntryRef& entry, DecodedAsset decoded) {
    entry->isDecoded_ = true;
    entry->decoded = std::move(decoded);
    entry->missing = 1;                          // 1 for this entry itself, until all needed assets are requested
    // Needs are known only after decoding, so a circle shows when its last member is decoded. If A
    // needs B and B needs A, A is decoded first and waits; then B finds itself through A and
    // fails, which makes A fail, too. Without this check both would wait forever.
    std::unordered_set<const AssetEntry*> seen;  // entries that waitsForThis has already checked
    for (const std::string& name : entry->decoded.needs) {
        EntryRef needed = Find(name, entry->source);
        if (!needed) return Finish(entry, "it needs " + name + ", which isn't there");
        std::function<bool(const AssetEntry&)> waitsForThis = [&](const AssetEntry& other) {
            if (&other == entry.get()) return true;
            return seen.insert(&other).second && std::any_of(other.needs.begin(), other.needs.end(), [&](auto& need) {
                       return !need.second->isDone_ && waitsForThis(*need.second);
                   });
        };
        if (waitsForThis(*needed)) return Finish(entry, "it needs itself by way of " + name);
        entry->needs.emplace_back(name, needed);
        // Still nullptr if the asset isn't loaded; Finish of the needed entry then adds the real
        // reference.
        entry->held.push_back(needed->Asset());
        if (needed->isDone_) continue;
        needed->wantedBy.push_back(entry);
        ++entry->missing;
    }
    // Gives up the entry's own 1. With two needs, one of them loaded, `missing` went from 1 to 2
    // and is now 1, so Make waits for the other.
    if (--entry->missing == 0) Make(entry);
}

void AssetStore::Make(const EntryRef& entry) {
    // A needed asset is missing here if its load failed or it was destroyed in the meantime.
    for (auto& [name, needed] : entry->needs)
        if (!needed->Asset()) return Finish(entry, "it needs " + name + ", which failed to load");

    // `make` may call FindAsset, which can wait for another load and so make other assets inside
    // this call. The outer entry is therefore restored afterwards.
    AssetEntry* outer = std::exchange(inWork_, entry.get());
    DecodedAsset::Parts parts;
    std::string error;
    try {
        Living& asset = entry->decoded.make(parts);
        // An asset without a name gets the last part of its path: "textures/stone" becomes
        // "stone".
        if (auto* named = dynamic_cast<Asset*>(&asset); named && named->Name().empty())
            named->SetName(entry->name.substr(entry->name.rfind('/') + 1));
        entry->asset_ = Onlooker(&asset);
    } catch (const std::exception& fault) {
        error = fault.what();
        // Without an asset, no entry would take over the parts that were made before the failure.
        for (Living* part : parts) Destroy(part);
        parts.clear();
    }
    inWork_ = outer;
    for (Living* part : parts) entry->parts.emplace_back(part);
    Finish(entry, std::move(error));
}

void AssetStore::Finish(const EntryRef& entry, std::string error) {
    entry->isDone_ = true;
    if (!error.empty()) {
        entry->error_ = "Asset " + entry->name + " failed to load: " + error;
        log::Error(entry->error_);
    }
    entry->decoded = {};
    entry->needs.clear();
    entry->held.clear();
    // Has to come before the loop below, which gives out references that aren't the asset's own.
    if (Living* asset = entry->Asset()) entry->ownUsers = asset->Users();
    for (auto& held : std::exchange(entry->wantedBy, {})) {
        EntryRef waiting = held.lock();
        if (!waiting || waiting->isDone_) continue;
        waiting->held.push_back(entry->Asset());
        // Also reached after a failure: Make then finds no asset and ends the waiting entry with
        // an error.
        if (--waiting->missing == 0) Make(waiting);
    }
}

// For the main thread. The results called here may belong to any work, so other assets can be
// finished during the wait.
void AssetStore::Wait(const AssetLoad& load) {
    while (!load.IsDone()) Background::Get().CallNext();
}

Living* AssetStore::Needed(const std::string& name) const {
    // Names are compared exactly as they stand in `needs`. With another spelling, FindAsset goes
    // on to a normal load.
    if (!inWork_) return nullptr;
    for (auto& [needed, entry] : inWork_->needs)
        if (needed == name) return entry->Asset();
    return nullptr;
}

void AssetStore::UnloadUnused() {
    // Scene objects release their references only at the end of the frame in which they are destroyed, so the next
    // frame has to search again.
    cleaningFrames_ = 2;
}

void AssetStore::DestroyUnused() {
    if (cleaningFrames_ == 0) return;
    // Counted down before the search, so that a find can set it back to the full 2 frames.
    --cleaningFrames_;
    auto destroyUnused = [&](Living* object, uint32_t ownUsers) {
        // If an asset's own objects hold 3 references to it, it is unused at 3 users and in use at
        // 4.
        if (!object || object->Users() > ownUsers) return false;
        Destroy(object);
        UnloadUnused();  // again, for assets that only this one used
        return true;
    };
    for (auto& source : sources_)
        for (auto& [file, entry] : source->entries) {
            // Whoever still holds the AssetLoad may ask for the asset later.
            if (entry.use_count() == 1) destroyUnused(entry->Asset(), entry->ownUsers);
            // Parts are considered only once their asset is gone. Those that others still use stay
            // in the list for a later search.
            if (entry->isDone_ && !entry->Asset())
                std::erase_if(entry->parts, [&](auto& part) { return !part || destroyUnused(part.Get(), 0); });
        }
    std::erase_if(orphans_, [&](auto& part) { return !part || destroyUnused(part.Get(), 0); });
}

Living& FindAsset(const std::string& name) {
    Living* asset = AssetStore::Get().Needed(name);
    return asset ? *asset : Assets::Load(name);
}

namespace Assets {

std::shared_ptr<AssetLoad> LoadAsync(std::string_view name) {
    return AssetStore::Get().Load(name);
}

// The load is released on return, so only a reference of the caller protects the asset from a
// later UnloadUnused.
Living& Load(std::string_view name) {
    AssetStore& store = AssetStore::Get();
    auto load = store.Load(name);
    store.Wait(*load);
    if (load->Asset()) return *load->Asset();
    throw std::runtime_error(load->Error());
}

void WaitFor(const AssetLoad& load) {
    AssetStore::Get().Wait(load);
}

void Update() {
    Background::Get().CallResults();
}

void UnloadUnused() {
    AssetStore::Get().UnloadUnused();
}

}  // namespace Assets

}  // namespace engine
