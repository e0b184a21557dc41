// An image as scripts use it: it takes its sprite by name, and shows a default one where there is none.
#pragma once

#include "ui/sprite_manager.h"

namespace XUI {

class XUIImage : public std::enable_shared_from_this<XUIImage> {
public:
    // None, with a warning, without an image.
    static std::shared_ptr<XUIImage> Create(engine::SpriteImage* image);
    static void Release(const std::shared_ptr<XUIImage>& image);
    explicit XUIImage(engine::SpriteImage& image) : image_(&image) {}

    engine::SpriteImage* Image() const { return image_.Get(); }
    void SetSprite(const std::string& name);
    void SetDefaultSprite(const std::string& name);
    void EmptySprite(bool isRelease);  // and lets others do without it

private:
    void FillSprite();
    void FillDefaultSprite();

    base::Ref<engine::SpriteImage> image_;
    std::string defaultName_ = "common_Error";
    std::string spriteName_;
    bool isLoaded_ = false;  // the sprite that it is named for
};

}  // namespace XUI
