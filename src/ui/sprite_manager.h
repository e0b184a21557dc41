// Sprites of the interface by name.
#pragma once

#include "engine/canvas/graphic.h"
#include "ui/named_assets.h"

namespace XUI {

// What a sprite's asset holds.
class XUISpriteObject final : public engine::Asset {
public:
    base::Ref<engine::Sprite> sprite;
};

using XUISprites = NamedAssets<XUISpriteObject, engine::Sprite, engine::SpriteImage>;

class XUISpriteManager final : public NamedAssetsModule<XUISpriteManager, XUISprites> {
public:
    XUISpriteManager() : NamedAssetsModule("Sprite", "UI", &XUISpriteObject::sprite, &engine::SpriteImage::SetSprite) {}

    // An image, or a callback gets it.
    static void FillSprite(const std::string& spriteName, auto to) {
        Instance().assets_.Fill(spriteName, std::move(to));
    }
    // Lets go of the sprite, where the device has to be sparing with memory.
    static void EmptySprite(const std::string& spriteName);
};

}  // namespace XUI
