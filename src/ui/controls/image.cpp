#include "ui/controls/image.h"

#include "engine/scene_object.h"

namespace XUI {

using namespace base;

DESCRIBE(XUIImage, "XUI.XUIImage") {
    using Self = XUIImage;
    type.function("Create", &Self::Create).function("Release", &Self::Release);
    type.property("Sprite", nullptr, &Self::SetSprite).property("DefaultSprite", nullptr, &Self::SetDefaultSprite);
    type.method("EmptySprite", &Self::EmptySprite).property("Image", &Self::Image);
    type.property("gameObject", [](const Self& self) { return &self.Image()->GetObject(); });
    type.property("color", nullptr, [](Self& self, const Color& color) { self.Image()->SetColor(color); });
    type.property("MainTexture", [](const Self& self) {
        const Ref<engine::Material> material = self.Image()->GetMaterial();
        return material ? material->MainTexture() : nullptr;
    });
}

std::shared_ptr<XUIImage> XUIImage::Create(engine::SpriteImage* image) {
    if (image) return std::make_shared<XUIImage>(*image);
    log::Warning("XUIWarning: Create Image using null!");
    return nullptr;
}

void XUIImage::Release(const std::shared_ptr<XUIImage>& image) {
    if (!image) return;
    image->image_ = nullptr;
    image->isLoaded_ = false;
}

void XUIImage::SetSprite(const std::string& name) {
    if (name == spriteName_) return;
    spriteName_ = name;
    isLoaded_ = false;
    FillSprite();
    FillDefaultSprite();
}

void XUIImage::SetDefaultSprite(const std::string& name) {
    if (name == defaultName_) return;
    defaultName_ = name;
    FillDefaultSprite();
}

void XUIImage::FillSprite() {
    if (spriteName_.empty())
        return log::Error("XUIError: XUIImage sprite name is null or empty! GameObject name = " +
                          (image_ ? image_->Name() : ""));
    // By the time it arrives, another one may be wanted.
    XUISpriteManager::FillSprite(
        spriteName_, [weak = weak_from_this(), name = spriteName_](const Ref<engine::Sprite>& sprite) {
            const auto self = weak.lock();
            if (!self || self->spriteName_ != name) return;
            if (!sprite) return log::Error("SpriteName = " + name + " That Its SpritePrefab's Sprite Is Null!");
            if (!self->image_) return;
            self->isLoaded_ = true;
            self->image_->SetSprite(sprite);
        });
}

void XUIImage::FillDefaultSprite() {
    if (isLoaded_ || defaultName_.empty()) return;
    XUISpriteManager::FillSprite(defaultName_,
                                 [weak = weak_from_this(), name = defaultName_](const Ref<engine::Sprite>& sprite) {
                                     const auto self = weak.lock();
                                     if (self && self->image_ && !self->isLoaded_ && self->defaultName_ == name)
                                         self->image_->SetSprite(sprite);
                                 });
}

void XUIImage::EmptySprite(bool isRelease) {
    isLoaded_ = false;
    if (image_) image_->SetSprite(nullptr);
    if (isRelease) XUISpriteManager::EmptySprite(spriteName_);
    spriteName_.clear();
}

}  // namespace XUI
