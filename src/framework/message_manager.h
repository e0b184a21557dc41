// A message bus: it delivers each message to the handlers that are registered for exactly its class.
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

// Registrations wait for the next Process or SendDirectly, and sent messages for the next Process, so a handler may
// register and send while it runs. Main thread only, except SendThreadSafely.
class MessageManager {
public:
    using Handler = base::Callback<void(Message&)>;

    template <std::derived_from<Message> T>
    void Register(Handler handler) {
        pendingRegister_.push_back({typeid(T), std::move(handler)});
    }
    // Withdraws a registration that is still waiting; otherwise removes the handler at the next Process or
    // SendDirectly.
    template <std::derived_from<Message> T>
    void Unregister(const Handler& handler) {
        Unregister({typeid(T), handler});
    }

    void Send(std::unique_ptr<Message> message) { pending_.push_back(std::move(message)); }
    void SendThreadSafely(std::unique_ptr<Message> message);
    // Delivers the message inside this call, ahead of all waiting ones.
    void SendDirectly(Message& message);

    // Delivers the waiting messages, those of the main thread first. An exception of a handler leaves this function;
    // the remaining messages wait for the next call.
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
