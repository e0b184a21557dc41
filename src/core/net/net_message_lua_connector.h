// The scripts' way to the message layer. They encode and decode the bodies of their messages themselves.
#pragma once

#include "core/net/net_message_manager.h"

namespace Client {

struct NetMessageLuaConnector {
    static void Register(NetMessageManager::LuaListener func);  // in place of the one before
    // An important message waits for its answer, and for a link if need be; any other needs a link now.
    static void Send(const std::string& protoName, int32_t protoType, std::vector<uint8_t> data, int32_t maxSize,
                     bool important);
    static void SendGroup(NetMessageManager::Action sendFunc, NetMessageManager::Action completedCallback);
};

}  // namespace Client
