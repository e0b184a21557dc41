/*
 * Loads an asset on its first use and keeps it under its path. FindAsset looks into the current
 * engine's LoadedAssets and on a miss calls Load, which makes a shape or reads a file according to
 * its extension. A material leads back into FindAsset through FindTexture, so materials share
 * their textures. UseFolderAssets installs all this as the engine's asset finder.
 */
#include "app/folder_assets.h"

#include <fstream>

#include "engine/canvas/font.h"
#include "engine/engine.h"
#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"
#include "engine/scene_template.h"

namespace client {

using namespace base;
using namespace engine;

namespace {

std::vector<uint8_t> ReadFile(const std::string& path) {
    std::ifstream file(Current().GetHost().DataFolder() + "/" + path, std::ios::binary);
    if (!file) throw std::runtime_error("There is no asset " + path);
    return {std::istreambuf_iterator<char>(file), {}};
}

Asset& Load(const std::string& path);

struct LoadedAssets {
    std::map<std::string, Ref<Asset>> all;
};

}  // namespace

Asset& FindAsset(const std::string& path) {
    // Loading a material adds its textures to the same map, but insertions into a std::map leave
    // this reference valid. If Load throws, the entry stays empty and the next call tries again.
    Ref<Asset>& asset = Current().Service<LoadedAssets>().all[path];
    if (!asset) {
        asset = &Load(path);
        asset->SetName(path);
    }
    return *asset;
}

namespace {

Texture& FindTexture(const std::string& path) {
    if (auto* texture = dynamic_cast<Texture*>(&FindAsset(path))) return *texture;
    throw std::runtime_error(path + " is no texture");
}

Asset& Load(const std::string& path) {
    static const std::map<std::string, MeshData (*)()> SHAPES = {
        {"shapes/plane", &MakePlane},
        {"shapes/box", &MakeBox},
        {"shapes/sphere", [] { return MakeSphere(); }},
        {"shapes/cylinder", [] { return MakeColumn(); }},
        {"shapes/column", [] { return MakeColumn(0.85f); }},
        {"shapes/cone", [] { return MakeColumn(0); }},
    };
    if (auto shape = SHAPES.find(path); shape != SHAPES.end()) return Asset::Make<Mesh>(shape->second());

    std::vector<uint8_t> file = ReadFile(path);
    if (path.ends_with(".ttf")) return Asset::Make<Font>(std::string(file.begin(), file.end()), path);
    // Any other extension is taken for an image.
    if (!path.ends_with(".json")) return Asset::Make<Texture2D>(DecodeImage(file, path));
    std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
    return Material::Read(ParseJson(text, path), path, &FindTexture);
}

}  // namespace

void UseFolderAssets() {
    // The wanted type is ignored; the path alone decides what is loaded.
    SetAssetFinder([](const std::string& path, const Type*) { return ObjectOf(&FindAsset(path)); });
}

}  // namespace client
