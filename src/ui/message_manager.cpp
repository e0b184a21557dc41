/*
 * Hands message names to the script handler SendMessageNoParameter, and registers the manager for
 * scripts.
 */
#include "ui/message_manager.h"

#include "lua/support_modules.h"

namespace XUI {

void XUIMessageManager::Send(const std::string& msgName) const {
    LuaHandlerTools::Instance().Call("SendMessageNoParameter", msgName);
}

DESCRIBE(XUIMessageManager::MessageType, "XUI.XUIMessageManager.MessageType") {
    // Each constant's value is its own name, so sending MessageType.BattleEnd passes the string
    // "BattleEnd" to Send.
    for (const char* name : {"BattleInfo", "BattleStart", "BattleEnd", "BattleBuffInfo", "BattleActionBar",
                             "BattleHeroDie", "BattleHeroHP", "BattleHeroCD", "ShowBattleStory", "FactionViewMap"})
        type.constant(name, name);
}

DESCRIBE(XUIMessageManager, "XUI.XUIMessageManager") {
    MEMBERS(Create, Send);
    PROPERTIES(Instance);
}

}  // namespace XUI
