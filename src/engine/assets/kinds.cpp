// The kinds of assets for pictures, fonts, materials, scene templates, data objects and animator controllers.
#include "engine/animation/animator_controller.h"
#include "engine/assets/asset_kind.h"
#include "engine/canvas/font.h"
#include "engine/graphics/material.h"
#include "engine/graphics/texture.h"
#include "engine/scene_template.h"

namespace engine {

using namespace base;

namespace {

// Decodes the picture at once; the texture is made when the returned function is called. That
// function moves the image out, so it can make just one texture.
DecodedAsset Picture(std::string bytes, const std::string& name) {
    auto image =
        std::make_shared<Image>(DecodeImage({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}, name));
    return {[image](auto&) -> Living& {
        auto& texture = Asset::Make<Texture2D>(std::move(*image));
        texture.mayShrink = true;
        return texture;
    }};
}
const AssetKind PNG(".png", &Picture), JPG(".jpg", &Picture), JPEG(".jpeg", &Picture);

DecodedAsset Letters(std::string bytes, const std::string& name) {
    auto file = std::make_shared<std::string>(std::move(bytes));
    return {[file, name](auto&) -> Living& { return Asset::Make<Font>(std::move(*file), name); }};
}
const AssetKind TTF(".ttf", &Letters), OTF(".otf", &Letters);

// For assets that are written as JSON and may refer to other assets.
template <Living& Make(const Json& json, const std::string& name)>
DecodedAsset Document(std::string bytes, const std::string& name) {
    auto json = std::make_shared<const Json>(ParseJson(bytes, name));
    return {[json, name](auto&) -> Living& { return Make(*json, name); }, AssetsIn(*json)};
}

Living& MakeMaterial(const Json& json, const std::string& name) {
    return Material::Read(json, name, [](const std::string& path) -> Texture& {
        // The cast gives null for an asset of another kind, so a material that names a font here
        // fails with that path.
        if (auto* texture = dynamic_cast<Texture*>(&FindAsset(path))) return *texture;
        throw std::runtime_error(path + " is no texture");
    });
}
const AssetKind MATERIAL(".material.json", &Document<MakeMaterial>);

Living& MakeTemplate(const Json& json, const std::string& name) {
    SceneObject& root = BuildTemplate(json, name);
    // Without a name of its own, the template "trees/Oak" is called "Oak". A name without a slash
    // stays whole, as npos + 1 is 0.
    if (!json.contains("name")) root.SetName(name.substr(name.rfind('/') + 1));
    return root;
}
const AssetKind TEMPLATE(".template.json", &Document<MakeTemplate>);

void ReadAsset(const Json& json, const std::string& name, const Type& type, void* address) {
    LogUnknownFields(json, type, name + ": " + type.Name());
    // Resolves a reference such as {"$asset": "trees/Oak"}; at() throws when the path isn't there.
    JsonValues values([](const Json& reference, const Type*) {
        return ObjectOf(&FindAsset(reference.at("$asset").get<std::string>()));
    });
    ReadFields(values, values.Add(json), type, address);
}

// {"type": "Weather", ...}: makes an object of that class, which has to derive from Asset, and sets its fields.
Living& MakeData(const Json& json, const std::string& name) {
    const std::string typeName = json.is_object() ? json.value("type", "") : "";
    const Type* type = Type::Find(typeName);
    // Refuses unknown classes, classes without a way to make objects and classes that aren't
    // assets, before anything is made.
    if (!type || !type->make || !type->Is(Type::Of<Asset>()))
        throw std::runtime_error("there are no data objects of the type \"" + typeName + "\"");
    // Owned here until Keep, so the object is freed if reading its fields throws.
    std::unique_ptr<Asset> asset(dynamic_cast<Asset*>(type->make()));
    // The cast to void* gives the start of the whole object, which is what the fields of its own
    // type need; the Asset part may lie elsewhere in it.
    ReadAsset(json, name, *type, dynamic_cast<void*>(asset.get()));
    Asset& made = *asset;
    Asset::Keep(std::move(asset));
    return made;
}
const AssetKind DATA(".data.json", &Document<MakeData>);

Living& MakeAnimatorController(const Json& json, const std::string& name) {
    auto controller = std::make_unique<AnimatorController>();
    ReadAsset(json, name, Type::Of<AnimatorController>(), controller.get());
    // Runs once the fields are set and before Keep, so a controller for which it throws is freed
    // and never kept.
    controller->Check();
    Asset& made = *controller;
    Asset::Keep(std::move(controller));
    return made;
}
const AssetKind ANIMATOR(".animator.json", &Document<MakeAnimatorController>);

}  // namespace

}  // namespace engine
