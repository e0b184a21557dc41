#include "core/net/net_message_lua_connector.h"

#include "base/describe.h"

namespace Client {

DESCRIBE(NetMessageLuaConnector, "Client.NetMessageLuaConnector") {
    MEMBERS(Register, Send);
    type.function("SendGroup", &NetMessageLuaConnector::SendGroup, NetMessageManager::Action());
}

void NetMessageLuaConnector::Register(NetMessageManager::LuaListener func) {
    NetMessageManager::Instance().LuaMessageListener = std::move(func);
}

void NetMessageLuaConnector::Send(const std::string&, int32_t protoType, std::vector<uint8_t> data, int32_t,
                                  bool important) {
    auto message = base::MakeShared<Vortel::IO::LuaProtocol>(protoType);
    message->data = std::move(data);
    message->SetSerial(important ? 1 : 0);
    NetMessageManager::Instance().SendMessage(std::move(message));
}

void NetMessageLuaConnector::SendGroup(NetMessageManager::Action sendFunc,
                                       NetMessageManager::Action completedCallback) {
    NetMessageManager::Instance().SendMessageGroup(sendFunc, std::move(completedCallback));
}

}  // namespace Client
