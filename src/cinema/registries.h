// The events that a cinema sends and the commands that it takes, by name.
#pragma once

#include "base/log.h"
#include "base/value_list.h"

namespace Cinema {

// Handlers by name. Adding or removing one during a call takes effect from the next call on.
template <class... Args>
class TRegFunc {
public:
    using Handler = base::Callback<void(Args...)>;

    void Register(const std::string& name, Handler handler) {
        if (handler && !name.empty()) handlers_[name].push_back(std::move(handler));
    }
    // Removes only one handler: of several equal ones, the one that was added last.
    void UnRegister(const std::string& name, const Handler& handler) {
        auto entry = handlers_.find(name);
        if (entry == handlers_.end()) return;
        auto& list = entry->second;
        auto found = std::find(list.rbegin(), list.rend(), handler);
        if (found != list.rend()) list.erase(std::next(found).base());
        if (list.empty()) handlers_.erase(entry);
    }
    void Clear() { handlers_.clear(); }

protected:
    // False if the name has no handlers. An error in one of them is logged, and the next one is still called.
    bool Call(const std::string& name, Args... args) const {
        auto entry = handlers_.find(name);
        if (entry == handlers_.end()) return false;
        for (const Handler& handler : std::vector(entry->second)) {
            try {
                handler(args...);
            } catch (const std::exception& error) {
                base::log::Error(name + ": " + error.what());
            }
        }
        return true;
    }

private:
    std::map<std::string, std::vector<Handler>> handlers_;
};

class EventNotify : public TRegFunc<> {
public:
    void Notify(const std::string& name) const { Call(name); }
};

class CmdParse : public TRegFunc<const std::vector<base::Value>&> {
public:
    void ExeCmd(const std::string& name, const std::vector<base::Value>& args) const;  // logs unknown names
};

}  // namespace Cinema
