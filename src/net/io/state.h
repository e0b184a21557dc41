#pragma once

#include "base/common.h"

namespace Vortel::IO {

// The message types that a session accepts in one state, and how long it may stay there. Sessions don't use states yet.
class State {
public:
    explicit State(int64_t timeout) : timeout_(timeout) {}  // negative for none

    void AddProtocolType(int32_t type) { set_.insert(type); }
    bool TypePolicy(int32_t type) const { return set_.contains(type); }
    bool TimePolicy(int64_t t) const { return timeout_ < 0 || t < timeout_; }

    using Table = std::unordered_map<std::string, State>;  // the keys are names in upper case
    static void Import(Table table);                       // replaces an earlier table
    static const State* Get(std::string_view name);        // ignores case; null if there is none

private:
    std::unordered_set<int32_t> set_;
    int64_t timeout_;
};

}  // namespace Vortel::IO
