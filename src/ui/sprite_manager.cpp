#include "ui/sprite_manager.h"

#include "core/net_data_manager.h"

namespace XUI {

using namespace base;

DESCRIBE(XUISpriteObject, "XUI.XUISpriteObject") {
    type.base<engine::Asset>();
    type.field("sprite", &XUISpriteObject::sprite);
}

DESCRIBE(XUISpriteManager, "XUI.XUISpriteManager") {
    using Self = XUISpriteManager;
    type.staticProperty("Instance", &Self::Instance);
    type.function("FillSprite",
                  [](const std::string& name, engine::SpriteImage* image) { Self::FillSprite(name, image); });
    type.function("FillSprite", [](const std::string& name, Self::Sprites::Callback call) {
        Self::FillSprite(name, std::move(call));
    });
    type.function("EmptySprite", &Self::EmptySprite);
}

void XUISpriteManager::Fini() {
    sprites_.LetGoOfAll();
    isInit_ = false;
}

void XUISpriteManager::FillSprite(const std::string& spriteName, engine::SpriteImage* image) {
    Instance().sprites_.Fill(spriteName, image);
}

void XUISpriteManager::FillSprite(const std::string& spriteName, Sprites::Callback onCallBack) {
    Instance().sprites_.Fill(spriteName, std::move(onCallBack));
}

void XUISpriteManager::EmptySprite(const std::string& spriteName) {
    if (Client::NetDataManager::Instance().RuntimeEnvironmentData.UIModelUnloadOnClose)
        Instance().sprites_.LetGo(spriteName);
}

}  // namespace XUI
