// An image as scripts use it: it takes its sprite by name, and shows a default one where there is none.
#pragma once

#include "ui/controls/wrapper.h"
#include "ui/sprite_manager.h"

namespace XUI {

class XUIImage : public Wrapper<XUIImage, engine::SpriteImage> {
public:
    static constexpr const char* KIND = "Image";

    void SetSprite(const std::string& name);
    void SetDefaultSprite(const std::string& name);
    void EmptySprite(bool isRelease);  // and lets others do without it

private:
    friend Wrapper;
    void Listen(engine::SpriteImage&) {}
    void Forget() { isLoaded_ = false; }
    void FillSprite();
    void FillDefaultSprite();

    std::string defaultName_ = "common_Error";
    std::string spriteName_;
    bool isLoaded_ = false;  // the sprite that it is named for
};

}  // namespace XUI
