// Loads the sprites of the interface by name.
#pragma once

#include "engine/canvas/graphic.h"
#include "ui/named_assets.h"

namespace XUI {

// An asset at "prefabs/ui/Sprite/NAME". It refers to the sprite that views ask for as NAME.
class XUISpriteObject final : public engine::Asset {
public:
    base::Ref<engine::Sprite> sprite;
};

using XUISprites = NamedAssets<XUISpriteObject, engine::Sprite, engine::SpriteImage>;

class XUISpriteManager final : public NamedAssetsModule<XUISpriteManager, XUISprites> {
public:
    XUISpriteManager() : NamedAssetsModule("Sprite", "UI", &XUISpriteObject::sprite, &engine::SpriteImage::SetSprite) {}

    // `to` is an image, or a callback that gets the sprite.
    static void FillSprite(const std::string& spriteName, auto to) {
        Instance().assets_.Fill(spriteName, std::move(to));
    }
    // Unloads the sprite, unless the quality settings keep such assets in memory.
    static void EmptySprite(const std::string& spriteName);
};

}  // namespace XUI
