#include "net/io/robot_linker.h"

#include "net/io/active_io.h"
#include "net/logger.h"

namespace robot {

using Vortel::CloseCode;
using Vortel::Common::Logger;

void RobotLinker::Open(const std::string& address, int32_t port) {
    std::lock_guard guard(lock_);
    if (status_ != LinkState::Closed) {
        Logger::Error("Try to open when GameLinker is {0}", Name(status_));
        return;
    }
    stat_.clear();
    SwitchOpening(Vortel::IO::IPAddressUtil::GetServerIP(address).first, port, true);
}

void RobotLinker::Close() {
    std::lock_guard guard(lock_);
    const bool isQuiet = events_.empty();
    CloseByThisSide();
    if (isQuiet) events_.clear();
}

void RobotLinker::Send(Protocol& message) {
    SessionPtr session = LiveSession();
    if (!session) {
        Logger::Error("Failed to send {0}, not connected", message.ToString());
        return;
    }
    if (!Manager::Send(session, message)) return;
    std::lock_guard guard(lock_);
    Statistics& statistics = Count(message);
    ++statistics.send;
    statistics.send_size += message.size;
    totalsend_ += message.size;
}

RobotLinker::Statistics& RobotLinker::Count(const Protocol& message) {
    int32_t type = message.GetProtocolType();
    Statistics& statistics = stat_[type];
    statistics.name = std::to_string(type);
    statistics.timestamp = std::chrono::system_clock::now();
    return statistics;
}

RobotLinker::Statistics RobotLinker::Stat(int32_t type) const {
    std::lock_guard guard(lock_);
    auto found = stat_.find(type);
    return found == stat_.end() ? Statistics() : found->second;
}

int32_t RobotLinker::TotalSend() const {
    std::lock_guard guard(lock_);
    return totalsend_;
}

int32_t RobotLinker::TotalRecv() const {
    std::lock_guard guard(lock_);
    return totalrecv_;
}

void RobotLinker::OnConnectOpenFail(int32_t generation, const std::string& reason) {
    std::lock_guard guard(lock_);
    if (generation == generation_) SwitchClosed(reason);
}

void RobotLinker::OnRecvProtocol(Vortel::IO::Session& session, base::Shared<Protocol> message) {
    std::lock_guard guard(lock_);
    if (&session != session_.get()) return;
    Statistics& statistics = Count(*message);
    ++statistics.recv;
    statistics.recv_size += message->size;
    totalrecv_ += message->size;
    EnqueueEvent({.type = Event::Type::Protocol, .protocol = std::move(message)});
}

}  // namespace robot
