// Owns the assets that are given to Asset::Keep, until they are destroyed.
#pragma once

#include "engine/engine.h"
#include "engine/graphics/asset.h"

namespace engine {

struct KeptAssets {
    std::unordered_map<const Asset*, std::unique_ptr<Asset>> all;

    static KeptAssets& Get() { return Current().Service<KeptAssets>(); }
};

}  // namespace engine
