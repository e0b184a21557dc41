// The kinds of assets, by the endings of their files. Each kind registers itself, next to its code:
//
//   static const AssetKind PICTURE(".png", [](std::string bytes, const std::string& name) { ... });
//
// The asset textures/stone.png is known as "textures/stone". A file of no known kind becomes a TextAsset.
#pragma once

#include "base/json.h"
#include "engine/graphics/asset.h"

namespace engine {

struct DecodedAsset {
    // `make` creates the asset on the main thread, so it has to be fast. If the asset needs further objects, `make`
    // creates them, too, and puts them into `parts`: they are unloaded after the asset.
    using Parts = std::vector<base::Living*>;
    std::function<base::Living&(Parts& parts)> make;
    std::vector<std::string> needs = {};  // names of other assets, which are loaded before `make` is called
};

struct AssetKind {
    // Runs on another thread. Fails with a text that says what is wrong.
    using Decoder = DecodedAsset (*)(std::string bytes, const std::string& name);
    AssetKind(std::string ending, Decoder decode);

    static const AssetKind& Of(std::string_view file);  // by the file's ending; `file` must be in lower case
    // The file's name without its ending.
    static std::string_view NameOf(std::string_view file);

    std::string ending;
    Decoder decode;
};

// The form in which names of assets are compared: upper and lower case, / and \ make no difference.
std::string AssetKey(std::string_view name);

// The names in all {"$asset": "name"} of the document.
std::vector<std::string> AssetsIn(const base::Json& json);
// The asset to which {"$asset": "name"} refers. While an asset is made, those that it needs are loaded already; others
// are loaded by this call.
base::Living& FindAsset(const std::string& name);

}  // namespace engine
