// What the server remembers of its players, so that they can go on after a lost connection.
#pragma once

#include <deque>

#include "net/octets.h"

namespace sample {

// One player, known by the device. The connection that entered last speaks for it; what arrives late on an earlier one
// doesn't count.
class Player {
public:
    using Octets = Vortel::Common::Octets;

    // What went wrong with the numbered requests, and how many there were.
    struct Counts {
        int requests = 0, lost = 0, doubled = 0;  // an earlier one that comes again is doubled
        int pushes = 0;
    };

    static int32_t Number(int32_t serial) { return serial & 0x0FFFFFFF; }

    // From where it can go on: at the last request, and anywhere in a range of pushes.
    struct Ranges {
        int32_t request, pushFrom, pushTo;
    };

    Ranges Enter(const void* connection);
    bool Hears(const void* connection, int32_t serial);  // false for what doesn't count any more
    void KeepAnswer(int32_t serial, const Octets& frame);
    int32_t NextPush();
    void KeepPush(const Octets& frame);
    // The frames to send again: the answer to one request (0 for none), and all pushes from a number on. A request
    // number of -1 starts the player's numbers afresh.
    std::vector<Octets> Missed(int32_t request, int32_t push);
    Counts Count() const;

private:
    mutable std::mutex lock_;  // guards what follows
    const void* connection_ = nullptr;
    int32_t request_ = 0;          // the last one that was taken in
    std::vector<Octets> answers_;  // to that
    int32_t push_ = 0;             // the last one that was sent
    int32_t startedAt_ = 0;        // the last push when the client started afresh
    std::deque<Octets> pushes_;    // the latest of them
    Counts counts_;
};

class Players {
public:
    Player& Get(const std::string& device);
    Player::Counts Count();  // of all together

private:
    std::mutex lock_;  // guards players_
    std::map<std::string, Player> players_;
};

}  // namespace sample
