// The list of all asset bundles of a version of the game, as it is stored in files.
#pragma once

#include "base/ordered_map.h"
#include "engine/assets/hash128.h"

struct AssetData {
    std::string File;  // the bundle's name
    int Size = 0;      // in bytes
    uint32_t Crc = 0;
    engine::Hash128 Hash;  // parsed from HashString
    std::string HashString;
    std::vector<std::string> Aseets;   // the bundle's assets; the key in the files is misspelled, too
    std::vector<std::string> Bundles;  // the other bundles that its assets need
    bool optional = false;             // may be missing at first; it is then downloaded while the game runs

    static AssetData Read(std::string_view json, const std::string& name);
    void CopyFrom(const AssetData& other);  // copies all but `optional`
    int CompareTo(const AssetData& other) const { return File.compare(other.File); }
};

struct AssetsData {
    using IsObject = void;

    std::string Version;
    std::vector<std::shared_ptr<AssetData>> Assets;
    base::OrderedMap<std::string, std::shared_ptr<AssetData>> AssetMap;  // by File; of duplicates, the last

    // Drops bundles whose names aren't safe as a part of URLs and paths, and logs an error for each.
    static AssetsData Read(std::string_view json, const std::string& name);
    void Init();
    void Clear();
};

// The bundles that the app ships with, in addition to its built-in assets.
struct InnerFilesData {
    using IsObject = void;

    std::vector<std::string> Assets;           // names of bundles
    std::unordered_set<std::string> AssetMap;  // the same names

    static InnerFilesData Read(std::string_view json, const std::string& name);
    void Clear();
};

namespace Framework {

// Returns whether a bundle's name is safe as a part of URLs and paths.
bool IsBundleName(std::string_view name);

}  // namespace Framework
