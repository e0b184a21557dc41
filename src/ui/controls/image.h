// Script wrapper for an image. It loads its sprite by name. Until that has loaded, it shows a default sprite.
#pragma once

#include "ui/controls/wrapper.h"
#include "ui/sprite_manager.h"

namespace XUI {

class XUIImage : public Wrapper<XUIImage, engine::SpriteImage> {
public:
    static constexpr const char* KIND = "Image";

    void SetSprite(const std::string& name);
    void SetDefaultSprite(const std::string& name);
    void EmptySprite(bool isRelease);  // isRelease: also unloads the sprite, unless the quality settings keep it

private:
    friend Wrapper;
    void Listen(engine::SpriteImage&) {}
    void Forget() { isLoaded_ = false; }
    void FillSprite();
    void FillDefaultSprite();

    std::string defaultName_ = "common_Error";
    std::string spriteName_;
    bool isLoaded_ = false;  // whether the sprite named `spriteName_` is shown
};

}  // namespace XUI
