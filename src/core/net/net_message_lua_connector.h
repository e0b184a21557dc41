// Lets scripts send and receive messages, whose bodies they encode and decode themselves.
#pragma once

#include "core/net/net_message_manager.h"

namespace Client {

struct NetMessageLuaConnector {
    static void Register(NetMessageManager::LuaListener func);  // replaces the earlier listener
    // An important message is kept until it can be sent, and expects an answer. Any other is sent at once or dropped.
    static void Send(const std::string& protoName, int32_t protoType, std::vector<uint8_t> data, int32_t maxSize,
                     bool important);
    static void SendGroup(NetMessageManager::Action sendFunc, NetMessageManager::Action completedCallback);
};

}  // namespace Client
