// Positions of the world's models within their cells, by mesh, from a data asset.
#pragma once

#include "base/callback.h"
#include "base/maths.h"
#include "engine/graphics/asset.h"

struct ModelOffsetInfo {
    int meshId = 0;
    base::Vector3 offset;
};

class WorldModelOffset final : public engine::Asset {
public:
    std::vector<ModelOffsetInfo> infos;
};

struct WorldModelOffsetReader {
    static constexpr std::string_view AssetPath = "Worldmap/Offset/WorldModelOffset";
    // Calls `action` once the asset has loaded, and never if it is missing. The asset stays loaded.
    static void Read(base::Callback<void(std::vector<ModelOffsetInfo>&)> action);
};
