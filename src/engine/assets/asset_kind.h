// What becomes of files, by the end of their names. Each kind registers itself, next to its code:
//
//   static const AssetKind PICTURE(".png", [](std::string bytes, const std::string& name) { ... });
//
// The asset textures/stone.png is known as "textures/stone". A file of no kind is a TextAsset.
#pragma once

#include "base/json.h"
#include "engine/graphics/asset.h"

namespace engine {

struct DecodedAsset {
    // On the main thread, where little time is. What is made beside the asset itself goes into `parts`, and is
    // destroyed with it.
    using Parts = std::vector<base::Living*>;
    std::function<base::Living&(Parts& parts)> make;
    std::vector<std::string> needs = {};  // other assets, by name: they are there before it is made
};

struct AssetKind {
    // On another thread. Fails with a text that says what is wrong.
    using Decoder = DecodedAsset (*)(std::string bytes, const std::string& name);
    AssetKind(std::string ending, Decoder decode);

    static const AssetKind& Of(std::string_view file);  // in lower case
    // The file's name without its ending.
    static std::string_view NameOf(std::string_view file);

    std::string ending;
    Decoder decode;
};

// Upper and lower case, / and \ are the same in the names of assets.
std::string AssetKey(std::string_view name);

// The names in all {"$asset": "name"} of the document.
std::vector<std::string> AssetsIn(const base::Json& json);
// The asset that a document refers to so. It is there already while an asset is made that needs it; otherwise this
// loads it.
base::Living& FindAsset(const std::string& name);

}  // namespace engine
