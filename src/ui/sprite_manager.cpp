/*
 * Registers sprite assets and their manager for scripts, and releases single sprites on request.
 */
#include "ui/sprite_manager.h"

#include "core/net_data_manager.h"

namespace XUI {

using namespace base;

DESCRIBE(XUISpriteObject, "XUI.XUISpriteObject") {
    type.base<engine::Asset>();
    MEMBERS(sprite);
}

DESCRIBE(XUISpriteManager, "XUI.XUISpriteManager") {
    XUISpriteManager::Describe(type, "FillSprite");
    MEMBERS(EmptySprite);
}

void XUISpriteManager::EmptySprite(const std::string& spriteName) {
    // LetGo also forgets the images and callbacks still waiting for this sprite, so a late arrival
    // fills nothing.
    if (Client::NetDataManager::Instance().RuntimeEnvironmentData.UIModelUnloadOnClose)
        Instance().assets_.LetGo(spriteName);
}

}  // namespace XUI
