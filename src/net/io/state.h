#pragma once

#include "base/common.h"

namespace Vortel::IO {

// The message types that a session would accept at some stage, and for how long. Sessions accept all for now.
class State {
public:
    explicit State(int64_t timeout) : timeout_(timeout) {}  // negative for none

    void AddProtocolType(int32_t type) { set_.insert(type); }
    bool TypePolicy(int32_t type) const { return set_.contains(type); }
    bool TimePolicy(int64_t t) const { return timeout_ < 0 || t < timeout_; }

    using Table = std::unordered_map<std::string, State>;  // by names in upper case
    static void Import(Table table);                       // takes the place of an earlier table
    static const State* Get(std::string_view name);        // in any case; none when absent

private:
    std::unordered_set<int32_t> set_;
    int64_t timeout_;
};

}  // namespace Vortel::IO
