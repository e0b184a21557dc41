/*
 * Runs one link on top of Linker: it guards the opening, sends and logs messages, and queues
 * received ones as events. The user's thread opens, sends and closes, while the network thread
 * reports failures and messages through the two callbacks. Both callbacks take the lock and ignore
 * what belongs to an earlier attempt or session.
 */
#include "net/io/game_linker.h"

#include "net/logger.h"

namespace Vortel {
namespace {

using Common::Logger;
using IO::LuaProtocol;
using IO::Protocol;

// Compares addresses, not contents: a message with an equal copy of the schema wouldn't count as a
// script's.
bool IsLua(const Protocol& message) {
    return &message.GetSchema() == &LuaProtocol::SCHEMA;
}

}  // namespace

// Never destroyed: the network thread may outlast main().
GameLinker& GameLinker::Instance() {
    static auto& instance = *new std::shared_ptr<GameLinker>(std::make_shared<GameLinker>());
    return *instance;
}

void GameLinker::Open(const std::string& hostName, int32_t port) {
    std::lock_guard guard(lock_);
    if (status_ != LinkState::Closed) {
        Logger::Error("Try to open when GameLinker is {0}", Name(status_));
        return;
    }
    // Only logs what is still unread; SwitchOpening then clears the queue.
    for (const Event& event : events_) {
        if (event.type == Event::Type::Connected) Logger::Log("event dropped: Open");
        if (event.type == Event::Type::Close) Logger::Log("event dropped: Close");
        if (event.protocol && !IsLua(*event.protocol))
            Logger::Log("event dropped: Protocol {0}", event.protocol->ToString());
    }
    SwitchOpening(hostName, port, false);
}

void GameLinker::Close() {
    std::lock_guard guard(lock_);
    CloseByThisSide();
}

void GameLinker::Send(Protocol& message) {
    // The copied pointer keeps the session alive while the message is sent without the lock. If
    // the session ends meanwhile, Manager::Send finds it no longer live.
    SessionPtr session = LiveSession();
    if (!session) {
        Logger::Error("Failed to send {0}, not connected", message.ToString());
        return;
    }
    // InputPolicy looks for the same bit in incoming serials. Setting it twice changes nothing, so
    // a message can be sent again.
    if (IsLua(message))
        message.SetSerial(message.GetSerial() | Protocol::FLAG_LUA);
    else if (!IsHidden(message))
        Logger::Log("Send {0} serial {1}", Shown(message), message.GetSerial());
    Manager::Send(session, message);
}

bool GameLinker::IsHidden(const Protocol& message) const {
    return isLogOnlyUnderVerbose_ && isLogOnlyUnderVerbose_(message.GetProtocolType());
}

std::string GameLinker::Shown(const Protocol& message) const {
    const bool isWhole = isLogAlwayDetail_ && isLogAlwayDetail_(message.GetProtocolType());
    return isWhole ? message.ToString() : std::string(message.Name());
}

int32_t GameLinker::GetNextSerial() {
    uint16_t serial = nextSerial_++;
    // After 65535 the 16-bit counter wraps to 0, which is skipped: the next serial is 1.
    if (nextSerial_ == 0) nextSerial_ = 1;
    return serial;
}

void GameLinker::OnConnectOpenFail(int32_t generation, const std::string& reason) {
    std::lock_guard guard(lock_);
    // Closing raises generation_. If attempt 3 is closed while it is still connecting, the number
    // is 4 by the time its failure arrives, and nothing is queued.
    if (generation == generation_) EnqueueEvent({.type = Event::Type::ConnectFailed, .reason = reason});
}

void GameLinker::OnRecvProtocol(IO::Session& session, base::Shared<Protocol> message) {
    std::lock_guard guard(lock_);
    if (&session != session_.get()) return;
    if (!IsLua(*message) && !IsHidden(*message))
        Logger::Log("Recving [{1}]{0} serial {2}", Shown(*message), message->size, message->GetSerial());
    EnqueueEvent({.type = Event::Type::Protocol, .protocol = std::move(message)});
}

}  // namespace Vortel
