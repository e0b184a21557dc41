#include "ui/sprite_manager.h"

#include "core/net_data_manager.h"

namespace XUI {

using namespace base;

DESCRIBE(XUISpriteObject, "XUI.XUISpriteObject") {
    type.base<engine::Asset>();
    type.field("sprite", &XUISpriteObject::sprite);
}

DESCRIBE(XUISpriteManager, "XUI.XUISpriteManager") {
    XUISpriteManager::Describe(type, "FillSprite");
    type.function("EmptySprite", &XUISpriteManager::EmptySprite);
}

void XUISpriteManager::FillSprite(const std::string& spriteName, engine::SpriteImage* image) {
    Instance().assets_.Fill(spriteName, image);
}

void XUISpriteManager::FillSprite(const std::string& spriteName, XUISprites::Callback onCallBack) {
    Instance().assets_.Fill(spriteName, std::move(onCallBack));
}

void XUISpriteManager::EmptySprite(const std::string& spriteName) {
    if (Client::NetDataManager::Instance().RuntimeEnvironmentData.UIModelUnloadOnClose)
        Instance().assets_.LetGo(spriteName);
}

}  // namespace XUI
