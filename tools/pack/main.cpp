// Packs a folder of assets into bundles, one for each of its folders, with the list of them and the list's checksum.
// The same files give the same bundles, to the byte.
#include <filesystem>
#include <set>

#include "base/json.h"
#include "base/text.h"
#include "engine/assets/archive.h"
#include "engine/assets/asset_kind.h"
#include "engine/files.h"
#include "resources/asset_list.h"

namespace {

using namespace base;
using namespace engine;

constexpr const char* USAGE =
    "pack FOLDER OUTPUT [options]\n"
    "  --version TEXT      the version of the assets\n"
    "  --optional FOLDER   its files, and those of all folders in it, are fetched while the game runs, not before, "
    "unless\n"
    "                      others need them from the start; may be given again\n"
    "  --inner-files FILE  writes the list of the bundles that an app ships with\n"
    "  --forgiving         only tells what can't be used, and goes on\n";

struct Options {
    std::string folder, output, version = "1", innerFiles;
    std::vector<std::string> optional;  // folders, in lower case
    bool isForgiving = false;

    // The slash keeps similar names apart: the folder "maps" covers "maps/a.png", but not
    // "maps2/a.png".
    bool IsOptional(const std::string& file) const {
        return std::any_of(optional.begin(), optional.end(), [name = ToLower(file)](const std::string& parent) {
            return name.starts_with(parent + "/");
        });
    }
    // Returns when the run is forgiving, so each caller has to be able to go on without what it
    // complained about.
    void Complain(const std::string& fault) const {
        if (!isForgiving) throw std::runtime_error(fault);
        std::fprintf(stderr, "%s\n", fault.c_str());
    }
};

struct Bundle {
    std::vector<ArchiveFile> files;
    std::vector<std::string> assets;
    // Only the first file that needs an asset is kept, which is enough for a message.
    std::map<std::string, std::string> needs;  // names of assets, each with a file that refers to it
    // Starts as true and is combined with each file, so one file outside the optional folders
    // makes the whole bundle required.
    bool isOptional = true;                    // whether it may be fetched while the game runs
};

constexpr const char* LIST = "asset.bundle";  // the bundle that holds the list of the others

// "UI/Icons/a.png" goes to "ui_icons.bundle", and a file outside of any folder to "main.bundle".
std::string BundleOf(std::string_view file) {
    const size_t slash = file.rfind('/');
    std::string name = slash == file.npos ? "main" : ToLower(file.substr(0, slash));
    std::replace(name.begin(), name.end(), '/', '_');
    return name + ".bundle";
}

// Size, checksum and hash are taken from the very bytes that are written. The caller fills in the
// rest of the entry.
AssetData Write(const std::string& folder, const std::string& file, const std::vector<ArchiveFile>& content) {
    const std::string bytes = PackArchive(content);
    Files::Write(folder + "/" + file, bytes, Files::Readers::All);
    AssetData data;
    data.File = file;
    data.Size = int(bytes.size());
    data.Crc = Crc32(bytes);
    data.HashString = ToText(Hash128::Of(bytes));
    return data;
}

// Works in a fixed order: it sorts the files into bundles, drops needs that nobody meets, marks
// what has to be there from the start, and only then writes. The list comes after the bundles
// because it holds their hashes, and the checksum after the list.
void Pack(const Options& options) {
    // Decodes every asset once, to find broken files and the other assets that each one needs.
    std::map<std::string, Bundle> bundles;
    std::map<std::string, std::string> bundleOf;  // by the asset's name, with and without the ending
    auto source = OpenFolder(options.folder);
    for (size_t i = 0; i < source->Files().size(); ++i) {
        const std::string& file = source->Files()[i];
        const std::string key = AssetKey(file), name(AssetKind::NameOf(key)), bundleName = BundleOf(file);
        // A top folder called "asset" would lead to the name of the list and clash with it.
        if (bundleName == LIST) {
            options.Complain(file + ": its folder needs another name, because " + LIST + " is the list of bundles");
            continue;
        }
        std::string bytes = source->Read(i);
        DecodedAsset decoded;
        try {
            // In a forgiving run a file that can't be decoded is still packed, but without any
            // needs.
            decoded = AssetKind::Of(key).decode(bytes, name);
        } catch (const std::exception& error) {
            options.Complain(file + ": " + error.what());
        }
        // Names without the ending have to be unique across all folders, because other assets may
        // refer to them that way. The first file keeps the name.
        if (!bundleOf.emplace(name, bundleName).second) {
            options.Complain(file + ": another file gives the asset " + name + " already");
            continue;
        }
        bundleOf[key] = bundleName;
        Bundle& bundle = bundles[bundleName];
        bundle.files.push_back({file.substr(0, file.size()), std::move(bytes)});
        bundle.assets.push_back(name);
        bundle.isOptional = bundle.isOptional && options.IsOptional(file);
        for (const std::string& need : decoded.needs) bundle.needs.emplace(need, file);
    }

    // This has to come before neededBy, which looks up every need and would throw for a missing
    // one.
    for (auto& [name, bundle] : bundles)
        std::erase_if(bundle.needs, [&](auto& need) {
            if (bundleOf.contains(AssetKey(need.first))) return false;
            options.Complain(need.second + " needs " + need.first + ", which isn't there");
            return true;
        });

    // Finds all bundles that one needs, directly or through others: if a needs b and b needs c,
    // the result for a is b and c. Bundles may need each other in a circle; each is followed only
    // once, and the one asked about is left out.
    auto neededBy = [&](const std::string& name) {
        std::set<std::string> found;
        std::function<void(const std::string&)> collect = [&](const std::string& bundle) {
            for (auto& [need, file] : bundles[bundle].needs) {
                const std::string& other = bundleOf.at(AssetKey(need));
                if (other != name && found.insert(other).second) collect(other);
            }
        };
        collect(name);
        return std::vector(found.begin(), found.end());
    };

    // What a required bundle needs is required too. One pass is enough, because neededBy already
    // follows the needs to their end.
    for (auto& [name, bundle] : bundles)
        if (!bundle.isOptional)
            for (const std::string& need : neededBy(name)) bundles[need].isOptional = false;

    // Removes bundles of folders that are gone by now. Complaints come before this point, so a run
    // that they stop leaves the old bundles in place.
    for (const std::string& old : Files::List(options.output, ".bundle"))
        std::filesystem::remove(options.output + "/" + old);
    AssetsData list;
    list.Version = options.version;
    // The map is sorted by name, so the list has the same order in every run.
    for (auto& [name, bundle] : bundles) {
        auto data = std::make_shared<AssetData>(Write(options.output, name, bundle.files));
        data->Aseets = bundle.assets;
        data->Bundles = neededBy(name);
        data->optional = bundle.isOptional;
        list.Assets.push_back(std::move(data));
    }
    // The list is packed like any other bundle. Its own size and hash can't stand inside it, so
    // they go to checksum.txt.
    const AssetData checksum = Write(options.output, LIST, {{"asset.json", ToJson(list).dump(1)}});
    Files::Write(options.output + "/checksum.txt", ToJson(checksum).dump(1), Files::Readers::All);
    if (options.innerFiles.empty()) return;
    // The list's bundle comes first, then all the others, with the optional ones among them.
    Json inner{{"Assets", Json::array({checksum.File})}};
    for (auto& [name, bundle] : bundles) inner["Assets"].push_back(name);
    Files::Write(options.innerFiles, inner.dump(1), Files::Readers::All);
}

Options Read(const std::vector<std::string>& words) {
    Options options;
    std::vector<std::string> folders;
    for (size_t i = 0; i < words.size(); ++i) {
        // An option that stands last without its value matches no branch of its own and ends in
        // the error for unknown options. A folder for --optional loses its closing slash and its
        // capitals, so "Maps/" and "maps" mean the same to IsOptional.
        const bool hasValue = i + 1 < words.size();
        if (words[i] == "--version" && hasValue)
            options.version = words[++i];
        else if (words[i] == "--optional" && hasValue)
            options.optional.push_back(ToLower(std::filesystem::path(words[++i] + "/").parent_path().string()));
        else if (words[i] == "--inner-files" && hasValue)
            options.innerFiles = words[++i];
        else if (words[i] == "--forgiving")
            options.isForgiving = true;
        else if (words[i].starts_with("-"))
            throw std::invalid_argument("There is no option " + words[i] + ", or it lacks its value\n" + USAGE);
        else
            folders.push_back(words[i]);
    }
    if (folders.size() != 2) throw std::invalid_argument(USAGE);
    if (!std::filesystem::is_directory(folders[0])) throw std::invalid_argument("There is no folder " + folders[0]);
    options.folder = folders[0];
    options.output = folders[1];
    return options;
}

}  // namespace

int main(int count, char** words) {
    try {
        Pack(Read({words + 1, words + count}));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
