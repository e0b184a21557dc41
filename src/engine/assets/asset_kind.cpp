/*
 * Keeps the decoders of assets by file ending and derives the names and keys under which assets
 * are found. Kinds enter the list as they are constructed, and a lookup takes the longest ending
 * that fits. References to assets are collected from JSON, too.
 */
#include "engine/assets/asset_kind.h"

#include "base/text.h"
#include "engine/assets/text_asset.h"

namespace engine {

using namespace base;

// Created on first use, because kinds in other files register during static initialization, whose
// order across files isn't fixed.
static std::vector<AssetKind>& Kinds() {
    static std::vector<AssetKind> kinds;
    return kinds;
}

AssetKind::AssetKind(std::string ending, Decoder decode) : ending(std::move(ending)), decode(decode) {
    Kinds().push_back(*this);
}

const AssetKind& AssetKind::Of(std::string_view file) {
    static const AssetKind TEXT("", [](std::string bytes, const std::string&) {
        auto text = std::make_shared<std::string>(std::move(bytes));
        return DecodedAsset{[text](auto&) -> Living& { return Asset::Make<TextAsset>(std::move(*text)); }};
    });
    const AssetKind* longest = &TEXT;
    // With kinds for ".json" and ".map.json", a.map.json gets the latter. TEXT remains if no
    // ending fits.
    for (const AssetKind& kind : Kinds())
        if (file.ends_with(kind.ending) && kind.ending.size() > longest->ending.size()) longest = &kind;
    return *longest;
}

std::string_view AssetKind::NameOf(std::string_view file) {
    const std::string& ending = Of(file).ending;
    const size_t name = file.rfind('/') + 1;
    const size_t dot = file.rfind('.');
    if (!ending.empty()) return file.substr(0, file.size() - ending.size());
    // A dot counts only inside the last part of the path: notes/read.me becomes notes/read, but
    // v1.2/read and notes/.me stay whole.
    return dot == file.npos || dot <= name ? file : file.substr(0, dot);
}

std::string AssetKey(std::string_view name) {
    std::string key = ToLower(name);
    std::replace(key.begin(), key.end(), '\\', '/');
    return key;
}

static void Collect(const Json& json, std::vector<std::string>& names) {
    if (!json.is_structured()) return;
    if (auto asset = json.find("$asset"); json.is_object() && asset != json.end() && asset->is_string())
        names.push_back(asset->get<std::string>());
    for (const Json& part : json) Collect(part, names);
}

std::vector<std::string> AssetsIn(const Json& json) {
    std::vector<std::string> names;
    Collect(json, names);
    std::sort(names.begin(), names.end());
    names.erase(std::unique(names.begin(), names.end()), names.end());
    return names;
}

}  // namespace engine
