/*
 * Keeps for each device what it takes to resume a session: the last request's number, its answers
 * and the latest pushes. Enter makes a connection the current one and tells which pushes can be
 * replayed; Missed drops those that the client already has and returns the rest. A push's number
 * isn't stored but follows from its position and push_, so NextPush and KeepPush must be called in
 * pairs and in the same order.
 */
#include "players.h"

namespace sample {
namespace {

constexpr int32_t LAST_NUMBER = 0x0FFFFFFF;
constexpr size_t MOST_PUSHES = 1000;

// 0 is reserved for "no number", so 0x0FFFFFFF is followed by 1.
int32_t After(int32_t number) {
    return number == LAST_NUMBER ? 1 : number + 1;
}

}  // namespace

Player& Players::Get(const std::string& device) {
    // The reference may outlive the lock, because std::map doesn't move its elements and none is
    // erased.
    std::lock_guard guard(lock_);
    return players_[device];
}

Player::Counts Players::Count() {
    std::lock_guard guard(lock_);
    Player::Counts all;
    for (auto& [device, player] : players_) {
        Player::Counts counts = player.Count();
        all.requests += counts.requests;
        all.lost += counts.lost;
        all.doubled += counts.doubled;
        all.pushes += counts.pushes;
    }
    return all;
}

Player::Ranges Player::Enter(const void* connection) {
    std::lock_guard guard(lock_);
    connection_ = connection;
    // The number before the oldest push kept: if push_ is 1200 and 1000 pushes are kept, these are
    // 201 to 1200, and a client that has received 200 can resume.
    int32_t oldest = push_ - static_cast<int32_t>(pushes_.size());
    // 0 stands for a client that hasn't received any push. It can resume while all pushes of the session are kept.
    return {.request = request_, .pushFrom = oldest <= startedAt_ ? 0 : oldest, .pushTo = push_};
}

bool Player::Hears(const void* connection, int32_t serial) {
    std::lock_guard guard(lock_);
    if (connection != connection_) return false;
    int32_t number = Number(serial);
    if (number == 0) return true;
    ++counts_.requests;
    int32_t expected = After(request_);
    // If request 7 follows request 4, two are lost: 5 and 6.
    if (number > expected) counts_.lost += number - expected;
    if (number < expected) ++counts_.doubled;
    request_ = number;
    answers_.clear();
    return true;
}

void Player::KeepAnswer(int32_t serial, const Octets& frame) {
    std::lock_guard guard(lock_);
    if (Number(serial) != 0) answers_.push_back(frame);
}

int32_t Player::NextPush() {
    std::lock_guard guard(lock_);
    ++counts_.pushes;
    return push_ = After(push_);
}

void Player::KeepPush(const Octets& frame) {
    std::lock_guard guard(lock_);
    pushes_.push_back(frame);
    if (pushes_.size() > MOST_PUSHES) pushes_.pop_front();
}

std::vector<Player::Octets> Player::Missed(int32_t request, int32_t push) {
    std::lock_guard guard(lock_);
    while (!pushes_.empty() && push_ - static_cast<int32_t>(pushes_.size()) + 1 < push) pushes_.pop_front();
    // If push_ is 10 and 7 to 10 were kept, a `push` of 9 has now dropped 7 and 8 for good.
    std::vector<Octets> frames;
    if (request == -1) {
        request_ = 0;
        startedAt_ = push_;
        answers_.clear();
    } else if (request != 0 && request == request_) {
        frames = answers_;
    }
    frames.insert(frames.end(), pushes_.begin(), pushes_.end());
    return frames;
}

Player::Counts Player::Count() const {
    std::lock_guard guard(lock_);
    return counts_;
}

}  // namespace sample
