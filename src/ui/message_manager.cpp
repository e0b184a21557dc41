#include "ui/message_manager.h"

#include "lua/support_modules.h"

namespace XUI {

void XUIMessageManager::Send(const std::string& msgName) const {
    LuaHandlerTools::Instance().Call("SendMessageNoParameter", msgName);
}

DESCRIBE(XUIMessageManager::MessageType, "XUI.XUIMessageManager.MessageType") {
    using Message = XUIMessageManager::MessageType;
    for (const char* name : {Message::BattleInfo, Message::BattleStart, Message::BattleEnd, Message::BattleBuffInfo,
                             Message::BattleActionBar, Message::BattleHeroDie, Message::BattleHeroHP,
                             Message::BattleHeroCD, Message::ShowBattleStory, Message::FactionViewMap})
        type.constant(name, name);
}

DESCRIBE(XUIMessageManager, "XUI.XUIMessageManager") {
    type.staticProperty("Instance", &XUIMessageManager::Instance);
    type.method("Create", &XUIMessageManager::Create).method("Send", &XUIMessageManager::Send);
}

}  // namespace XUI
