/*
 * Loads sprites by name and puts them on the wrapped image. A new name requests both the sprite
 * and the default one, and either may arrive first. On arrival, the callbacks compare the names
 * and isLoaded_ to decide whether their sprite is still wanted.
 */
#include "ui/controls/image.h"

namespace XUI {

using namespace base;

DESCRIBE(XUIImage, "XUI.XUIImage") {
    using Self = XUIImage;
    Self::Describe(type);
    MEMBERS(EmptySprite);
    type.property("Sprite", nullptr, &Self::SetSprite).property("DefaultSprite", nullptr, &Self::SetDefaultSprite);
    type.property("Image", &Self::Get);
    type.property("color", nullptr, [](Self& self, const Color& color) { self.Get()->SetColor(color); });
    type.property("MainTexture", [](const Self& self) {
        const Ref<engine::Material> material = self.Get()->GetMaterial();
        return material ? material->MainTexture() : nullptr;
    });
}

void XUIImage::SetSprite(const std::string& name) {
    if (name == spriteName_) return;
    spriteName_ = name;
    isLoaded_ = false;
    // Requested before the default: if the sprite is delivered at once, isLoaded_ is already set
    // and the default is not requested.
    FillSprite();
    FillDefaultSprite();
}

void XUIImage::SetDefaultSprite(const std::string& name) {
    if (name == defaultName_) return;
    defaultName_ = name;
    FillDefaultSprite();
}

// Sprites load asynchronously. By the time one is loaded, the image may have to show a different one.

void XUIImage::FillSprite() {
    if (spriteName_.empty())
        return log::Error("XUIError: XUIImage sprite name is null or empty! GameObject name = " +
                          (Get() ? Get()->Name() : ""));
    // The shared pointer keeps this wrapper alive until the sprite arrives. The name is copied to
    // compare it then: if "b" was set while "a" was loading, "a" is ignored.
    auto show = [self = shared_from_this(), name = spriteName_](const Ref<engine::Sprite>& sprite) {
        if (self->spriteName_ != name) return;
        if (!sprite) return log::Error("SpriteName = " + name + " That Its SpritePrefab's Sprite Is Null!");
        if (!self->Get()) return;
        self->isLoaded_ = true;
        self->Get()->SetSprite(sprite);
    };
    XUISpriteManager::FillSprite(spriteName_, std::move(show));
}

void XUIImage::FillDefaultSprite() {
    if (isLoaded_ || defaultName_.empty()) return;
    auto show = [self = shared_from_this(), name = defaultName_](const Ref<engine::Sprite>& sprite) {
        if (self->Get() && !self->isLoaded_ && self->defaultName_ == name) self->Get()->SetSprite(sprite);
    };
    XUISpriteManager::FillSprite(defaultName_, std::move(show));
}

void XUIImage::EmptySprite(bool isRelease) {
    isLoaded_ = false;
    if (Get()) Get()->SetSprite(nullptr);
    if (isRelease) XUISpriteManager::EmptySprite(spriteName_);
    // Cleared last, because the release needs the name. After this, a sprite still loading is
    // ignored, and the same name can be set again.
    spriteName_.clear();
}

}  // namespace XUI
