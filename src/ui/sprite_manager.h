// Sprites of the interface by name.
#pragma once

#include "engine/canvas/graphic.h"
#include "framework/module.h"
#include "ui/named_assets.h"

namespace XUI {

// What a sprite's asset holds.
class XUISpriteObject final : public engine::Asset {
public:
    base::Ref<engine::Sprite> sprite;
};

class XUISpriteManager final : public Framework::IModule {
public:
    using IsObject = void;
    using Sprites = NamedAssets<XUISpriteObject, engine::Sprite, engine::SpriteImage>;
    static XUISpriteManager& Instance() { return engine::Current().Service<XUISpriteManager>(); }

    void Init() override { isInit_ = true; }
    bool IsInited() override { return isInit_; }
    void Fini() override;

    static void FillSprite(const std::string& spriteName, engine::SpriteImage* image);
    static void FillSprite(const std::string& spriteName, Sprites::Callback onCallBack);
    // Lets go of the sprite, where the device has to be sparing with memory.
    static void EmptySprite(const std::string& spriteName);

private:
    bool isInit_ = false;
    Sprites sprites_{"Sprite", &XUISpriteObject::sprite, &engine::SpriteImage::SetSprite};
};

}  // namespace XUI
