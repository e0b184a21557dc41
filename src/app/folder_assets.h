// Assets straight from the files of the data folder.
#pragma once

#include "engine/graphics/asset.h"

namespace client {

// "textures/stone.png" and "materials/wall.json" are files; "shapes/box" and the like are made. Each is loaded once.
void UseFolderAssets();
engine::Asset& FindAsset(const std::string& path);

}  // namespace client
