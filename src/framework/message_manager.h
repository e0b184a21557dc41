// Messages of any class, delivered to who registered for exactly that class.
#pragma once

#include <deque>
#include <typeindex>

#include "base/callback.h"

namespace Framework {

class Message {
public:
    virtual ~Message() = default;

protected:
    Message() = default;
};

// Registrations and posted messages wait for the next Process, so a handler may change them while it runs.
// Main thread only, except SendThreadSafely.
class MessageManager {
public:
    using Handler = base::Callback<void(Message&)>;

    template <std::derived_from<Message> T>
    void Register(Handler handler) {
        pendingRegister_.push_back({typeid(T), std::move(handler)});
    }
    // Takes back a registration that still waits; otherwise ends one at the next Process.
    template <std::derived_from<Message> T>
    void Unregister(const Handler& handler) {
        Unregister({typeid(T), handler});
    }

    void Send(std::unique_ptr<Message> message) { pending_.push_back(std::move(message)); }
    void SendThreadSafely(std::unique_ptr<Message> message);
    // Delivers inside this call, before all that was posted.
    void SendDirectly(Message& message);

    // Delivers what was posted, that of the main thread first. An error of a handler ends the pass and comes out here;
    // the messages behind it stay for the next one.
    void Process();
    void Clear();

private:
    struct Registration {
        std::type_index type;
        Handler handler;
        bool operator==(const Registration&) const = default;
    };
    void Unregister(const Registration& registration);
    void ApplyRegistrations();
    void QueuePending();
    void Deliver(Message& message);

    std::unordered_map<std::type_index, base::Event<Message&>> handlers_;
    std::vector<Registration> pendingRegister_;
    std::vector<Registration> pendingUnregister_;
    std::deque<std::unique_ptr<Message>> queue_;
    std::vector<std::unique_ptr<Message>> pending_;
    std::mutex lock_;  // guards the list below
    std::vector<std::unique_ptr<Message>> pendingFromThreads_;
};

}  // namespace Framework
