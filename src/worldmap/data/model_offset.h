// Where the meshes of the world's models stand within their cell, from a data asset.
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
    // Calls once the asset is there, and not at all when it is missing. The asset stays loaded.
    static void Read(base::Callback<void(std::vector<ModelOffsetInfo>&)> action);
};
