/*
 * Reads lists of bundles from JSON and derives what the JSON doesn't hold: parsed hashes and
 * lookups by name. The descriptions at the end decide which members are read, and the derived ones
 * aren't among them. Read therefore calls Init for the lists, and code that fills a list in
 * another way has to do so itself.
 */
#include "resources/asset_list.h"

#include "base/describe.h"
#include "base/json.h"
#include "base/log.h"
#include "base/text.h"

using namespace base;

AssetData AssetData::Read(std::string_view json, const std::string& name) {
    AssetData data;
    FromJson(ParseJson(json, name), data);
    data.Hash = engine::Hash128::Parse(data.HashString);
    return data;
}

void AssetData::CopyFrom(const AssetData& other) {
    const bool kept = optional;
    *this = other;
    optional = kept;
}

AssetsData AssetsData::Read(std::string_view json, const std::string& name) {
    AssetsData data;
    FromJson(ParseJson(json, name), data);
    data.Init();
    return data;
}

void AssetsData::Init() {
    // Done first, so that the loop below meets no null entries and AssetMap gets no rejected
    // names. A null entry is logged with an empty name.
    std::erase_if(Assets, [](auto& asset) {
        if (asset && Framework::IsBundleName(asset->File)) return false;
        log::Error("The list of assets names a bundle \"" + (asset ? asset->File : "") + "\", which can't be");
        return true;
    });
    for (auto& asset : Assets) {
        asset->Hash = engine::Hash128::Parse(asset->HashString);
        // List and map share the same object, so a change made through one is seen through the
        // other.
        AssetMap[asset->File] = asset;
    }
}

void AssetsData::Clear() {
    Assets.clear();
    AssetMap.Clear();
}

static void Init(InnerFilesData& data) {
    // Builds the set anew, so it can be called again after Assets has changed.
    data.AssetMap = {data.Assets.begin(), data.Assets.end()};
}

InnerFilesData InnerFilesData::Read(std::string_view json, const std::string& name) {
    InnerFilesData data;
    FromJson(ParseJson(json, name), data);
    ::Init(data);
    return data;
}

void InnerFilesData::Clear() {
    Assets.clear();
    AssetMap.clear();
}

bool Framework::IsBundleName(std::string_view name) {
    // A backslash or colon can have a meaning in paths, and the other characters have one in URLs.
    if (name.empty() || name.find_first_of("\\:?#%") != name.npos) return false;
    // Slashes may separate folders, so "ui/icons" passes. "/ui" and "ui//icons" have an empty
    // part, and "../ui" has one that starts with a dot, so they fail.
    for (const std::string& part : Split(name, '/'))
        if (part.empty() || part[0] == '.') return false;
    return true;
}

DESCRIBE(AssetData, "AssetData") {
    type.constructor<>();
    // These names are also the keys in the files, so renaming a member changes the format. Hash is
    // left out because it comes from HashString.
    MEMBERS(File, Size, Crc, HashString, Aseets, Bundles, optional);
}

DESCRIBE(AssetsData, "AssetsData") {
    type.constructor<>();
    MEMBERS(Version);
    // Stored as plain values although the list holds pointers. Reading makes new objects and
    // leaves hashes and AssetMap to Init; writing needs every entry to be non-null.
    type.stored(
        "Assets",
        [](const AssetsData& list) {
            std::vector<AssetData> assets;
            for (auto& asset : list.Assets) assets.push_back(*asset);
            return assets;
        },
        [](AssetsData& list, const std::vector<AssetData>& assets) {
            list.Assets.clear();
            for (auto& asset : assets) list.Assets.push_back(std::make_shared<AssetData>(asset));
        });
    MEMBERS(Init, Clear);
}

DESCRIBE(InnerFilesData, "InnerFilesData") {
    type.constructor<>();
    MEMBERS(Assets, Clear);
    type.method("Init", &::Init);
}
