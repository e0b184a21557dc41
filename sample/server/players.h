// What the server remembers of its players, so that they can resume their session after a lost connection.
#pragma once

#include <deque>

#include "net/octets.h"

namespace sample {

// One player, identified by the device. Only the connection that logged in last counts; messages that arrive late on an
// earlier one are ignored. A push is a message that the server sends without being asked.
class Player {
public:
    using Octets = Vortel::Common::Octets;

    // How many messages there were. Requests without a serial number aren't counted.
    struct Counts {
        int requests = 0, lost = 0, doubled = 0;  // doubled: received before
        int pushes = 0;
    };

    static int32_t Number(int32_t serial) { return serial & 0x0FFFFFFF; }

    // A client can resume its session only if the last push that it received has a number from `pushFrom` to `pushTo`.
    // `request` is the number of the last request that the server received.
    struct Ranges {
        int32_t request, pushFrom, pushTo;
    };

    Ranges Enter(const void* connection);
    bool Hears(const void* connection, int32_t serial);  // false if the connection doesn't count any more
    void KeepAnswer(int32_t serial, const Octets& frame);
    int32_t NextPush();
    void KeepPush(const Octets& frame);
    // Returns the frames to send again: the answers to the request with the number `request` (0 for none), and all
    // pushes from the number `push` on. If `request` is -1, a new session starts, whose first request has the number 1.
    std::vector<Octets> Missed(int32_t request, int32_t push);
    Counts Count() const;

private:
    mutable std::mutex lock_;  // guards what follows
    const void* connection_ = nullptr;
    int32_t request_ = 0;          // number of the last request received
    std::vector<Octets> answers_;  // to the last request
    int32_t push_ = 0;             // number of the last push sent
    int32_t startedAt_ = 0;        // push_ at the beginning of the session
    std::deque<Octets> pushes_;    // the latest pushes, to be sent again
    Counts counts_;
};

class Players {
public:
    Player& Get(const std::string& device);
    Player::Counts Count();  // the sum for all players

private:
    std::mutex lock_;  // guards players_
    std::map<std::string, Player> players_;
};

}  // namespace sample
