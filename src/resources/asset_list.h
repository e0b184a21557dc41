// The list of all bundles of a version of the game's assets, as files hold it.
#pragma once

#include "base/ordered_map.h"
#include "engine/assets/hash128.h"

struct AssetData {
    std::string File;  // the bundle's name
    int Size = 0;      // in octets
    uint32_t Crc = 0;
    engine::Hash128 Hash;  // as HashString says
    std::string HashString;
    std::vector<std::string> Aseets;   // what it holds; the name is spelled so in the files
    std::vector<std::string> Bundles;  // all others that its assets need
    bool optional = false;             // fetched on demand only

    static AssetData Read(std::string_view json, const std::string& name);
    void CopyFrom(const AssetData& other);  // all but `optional`
    int CompareTo(const AssetData& other) const { return File.compare(other.File); }
};

struct AssetsData {
    using IsObject = void;

    std::string Version;
    std::vector<std::shared_ptr<AssetData>> Assets;
    base::OrderedMap<std::string, std::shared_ptr<AssetData>> AssetMap;  // by file: the last of each

    // Bundles whose names lead out of their folder are dropped, with an error in the log.
    static AssetsData Read(std::string_view json, const std::string& name);
    void Init();
    void Clear();
};

// What the app ships with beside its built-in assets.
struct InnerFilesData {
    using IsObject = void;

    std::vector<std::string> Assets;           // names of bundles
    std::unordered_set<std::string> AssetMap;  // the same

    static InnerFilesData Read(std::string_view json, const std::string& name);
    void Clear();
};

namespace Framework {

// Names of bundles become parts of addresses and paths.
bool IsBundleName(std::string_view name);

}  // namespace Framework
