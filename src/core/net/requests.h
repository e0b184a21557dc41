// Gives numbers to the requests to the game server, queues them, and finds the request for each answer.
#pragma once

#include <deque>

#include "base/callback.h"
#include "net/protocol.h"

namespace Client {

using Vortel::IO::Protocol;

// The parts of a message's serial: its number, which is 0 if the message may get lost, and flags for its origin.
constexpr int32_t GetSerialNumber(int32_t serial) {
    return serial & 0x0FFFFFFF;
}
constexpr int32_t GetSerialFlag(int32_t serial) {
    return serial & 0x70000000;
}
constexpr int32_t AddLuaMessageSerialFlag(int32_t serial) {
    return serial | Protocol::FLAG_LUA;
}
inline bool IsImportantMessage(const Protocol& protocol) {
    return GetSerialNumber(protocol.GetSerial()) != 0;
}
inline bool IsServerMessage(const Protocol& protocol) {  // sent by the server without being asked
    return protocol.GetSerial() & Protocol::FLAG_SYNC;
}
inline bool IsClientMessage(const Protocol& protocol) {
    return !IsServerMessage(protocol);
}
inline bool IsLuaMessage(const Protocol& protocol) {  // written or read by scripts
    return protocol.GetSerial() & Protocol::FLAG_LUA;
}
// True if the interface is locked until the answer arrives.
inline bool NeedLockUnlockUI(const Protocol& protocol) {
    return protocol.GetProtocolType() < 10'000'000;
}

// A request with a number waits in a queue, is sent when the one before it has been answered, and survives a lost link.
// A message with the number 0 is sent at once or not at all. Until a handshake is complete, only its own requests are
// sent, because the server might decrypt others with the wrong key.
class Requests {
public:
    using Action = base::Callback<void()>;

    struct Link {
        virtual ~Link() = default;
        virtual bool IsOnline() const = 0;
        virtual void LockUI() = 0;  // the player has to wait for an answer
        virtual void UnlockUI() = 0;
        // The type of the answer to a type of request; none if it isn't answered.
        virtual std::optional<int32_t> GetPairedMessageId(int32_t sentMessageId) const = 0;
    };
    explicit Requests(Link& link) : link_(&link) {}

    // Before a script's message is sent, its serial must be 1 if an answer is expected, otherwise 0. Send replaces it.
    void Send(base::Shared<Protocol> message, bool isHandshake);
    // A group consists of the requests sent between Begin and End. The callback runs when the last one has been
    // answered, or at once if there was none.
    void BeginGroup();
    void EndGroup(Action completed);
    void DropGroup() { groupSize_ = NO_GROUP; }

    // Handles a received message. `deliver` has to pass it to the processor of the message type `listenerId`.
    void Receive(const Protocol& message, const std::function<void(int32_t listenerId)>& deliver);
    void Clear();                                   // forgets all requests and starts the numbers afresh
    bool HasSession() const { return wasOnline_; }  // true once a handshake has been completed since Clear

    // Called during the handshake.
    void BeginHandshake();
    bool CompleteHandshake();       // true for the first one since Clear
    int32_t PendingSerial() const;  // number of the oldest unanswered request; without one, the last number given out
    int32_t ServerSerial() const { return serverSerial_; }
    bool IsWaiting() const { return !requests_.waiting.empty(); }
    void SendAgain();

private:
    struct Queue {
        std::deque<base::Shared<Protocol>> waiting;
        bool isFirstSent = false;
    };
    struct Group {
        int32_t lastSerial;
        Action completed;
    };

    int32_t AssignSerial(const Protocol& message, bool isHandshake);
    int32_t NextSerial();
    void SendNext();
    void CheckServerSerial(const Protocol& message);
    int32_t PairAnswer(const Protocol& answer);
    void CompleteGroup(int32_t serial);

    Link* link_;
    Queue handshake_, requests_;
    bool isHandshaked_ = false;
    bool wasOnline_ = false;  // a handshake has been completed since Clear
    int32_t clientSerial_ = 0;
    int32_t serverSerial_ = 0;
    int32_t lastAnswer_ = 0;  // the whole serial, with its flags

    static constexpr int NO_GROUP = -1;
    int groupSize_ = NO_GROUP;  // requests in the open group
    std::deque<Group> groups_;
};

}  // namespace Client
