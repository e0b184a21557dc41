// Requests to the game server and the answers to them: numbers, queues, pairs and groups.
#pragma once

#include <deque>

#include "base/callback.h"
#include "net/protocol.h"

namespace Client {

using Vortel::IO::Protocol;

// What a message's serial says: its number, 0 where no answer is expected, and whose it is.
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
inline bool IsServerMessage(const Protocol& protocol) {  // one that the server sends by itself
    return protocol.GetSerial() & Protocol::FLAG_SYNC;
}
inline bool IsClientMessage(const Protocol& protocol) {
    return !IsServerMessage(protocol);
}
inline bool IsLuaMessage(const Protocol& protocol) {  // one of the scripts
    return protocol.GetSerial() & Protocol::FLAG_LUA;
}
// Whether the player is kept waiting for the answer.
inline bool NeedLockUnlockUI(const Protocol& protocol) {
    return protocol.GetProtocolType() < 10'000'000;
}

// Messages are numbered by their serial. A request with a number waits in a queue, is sent when the one before it has
// been answered, and survives a lost link; whatever has the number 0 is sent at once or not at all. Until a handshake
// is complete only its own requests go out: the server would read all else under the wrong key.
class Requests {
public:
    using Action = base::Callback<void()>;

    struct Link {
        virtual ~Link() = default;
        virtual bool IsOnline() const = 0;
        virtual void LockUI() = 0;  // the player waits for an answer
        virtual void UnlockUI() = 0;
        // The type of the answer to a type of request; none for what isn't answered.
        virtual std::optional<int32_t> GetPairedMessageId(int32_t sentMessageId) const = 0;
    };
    explicit Requests(Link& link) : link_(&link) {}

    // A message of the scripts says by its serial, 1 or 0, whether it is to have a number.
    void Send(base::Shared<Protocol> message, bool isHandshake);
    // The callback runs when the last request of the group has been answered; at once when there was none.
    void BeginGroup();
    void EndGroup(Action completed);
    void DropGroup() { groupSize_ = NO_GROUP; }

    // Takes in what came. `deliver` gets the type of message whose processor it is for.
    void Receive(const Protocol& message, const std::function<void(int32_t listenerId)>& deliver);
    void Clear();                                   // forgets all requests and starts the numbers afresh
    bool HasSession() const { return wasOnline_; }  // whether a handshake has been completed since then

    // For the handshake.
    void BeginHandshake();
    bool CompleteHandshake();       // true for the first one since the numbers started afresh
    int32_t PendingSerial() const;  // the number of the oldest unanswered request, or the last one given out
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
    bool wasOnline_ = false;  // since the numbers started afresh
    int32_t clientSerial_ = 0;
    int32_t serverSerial_ = 0;
    int32_t lastAnswer_ = 0;  // its whole serial

    static constexpr int NO_GROUP = -1;
    int groupSize_ = NO_GROUP;  // requests in the open group
    std::deque<Group> groups_;
};

}  // namespace Client
