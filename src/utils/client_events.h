// Event bus of the client. Handlers subscribe to a type of event.
#pragma once

#include "base/callback.h"

enum class ClientEvents { None = 0, HPChanged = 1, Max = 2 };
std::string_view NameOf(ClientEvents event);

class ClientEventArgs {
public:
    explicit ClientEventArgs(ClientEvents eventType) : eventType_(eventType) {}
    virtual ~ClientEventArgs() = default;
    ClientEvents eventType() const { return eventType_; }
    std::string ToString() const;

protected:
    virtual std::string_view ClassName() const { return "ClientEventArgs"; }

private:
    ClientEvents eventType_;
};

class HPChangedEvent final : public ClientEventArgs {
public:
    explicit HPChangedEvent(int64_t ownerId) : ClientEventArgs(ClientEvents::HPChanged), OwnerID(ownerId) {}
    int64_t OwnerID;  // the player whose unit's hit points changed

protected:
    std::string_view ClassName() const override { return "HPChangedEvent"; }
};

// The handlers for each type of event.
class ClientEventSource {
public:
    using EventHandlerDelegate = base::Callback<void(ClientEventArgs&)>;

    void SubscribeEvent(ClientEvents eventType, EventHandlerDelegate handler);
    void UnsubscribeEvent(ClientEvents eventType, const EventHandlerDelegate& handler);  // only one of equal handlers
    void FireEvent(ClientEventArgs& value) const;  // calls the handlers that were subscribed before the call
    bool HasClient() const;

private:
    std::unordered_map<ClientEvents, std::vector<EventHandlerDelegate>> events_;
};

// Subscriptions that change during a delivery take effect after it, in the order of the changes.
class ClientEventManager {
public:
    enum class Usage { Immediate = 0, AfterTick = 1 };
    using Handler = ClientEventSource::EventHandlerDelegate;

    static ClientEventManager& Instance();

    void FireEvent(ClientEvents eventType, Usage usage);
    void FireEvent(std::shared_ptr<ClientEventArgs> value, Usage usage);
    void SubscribeEvent(ClientEvents eventType, Handler handler);
    void UnsubscribeEvent(ClientEvents eventType, Handler handler);
    void Tick(float deltaTime);  // delivers the events fired with AfterTick; the client fires none and never calls this

private:
    struct Change {
        bool isAdded;
        ClientEvents eventType;
        Handler handler;
    };
    void _FireEventImmediate(ClientEventArgs& value);
    void ChangeLater(Change change);
    void ApplyChanges();

    ClientEventSource source_;
    ClientEvents firingEventType_ = ClientEvents::None;
    std::vector<Change> pending_;
    std::vector<std::shared_ptr<ClientEventArgs>> tickEvents_;
};

// Fires each type of event through the client's bus only once, unless forced.
class ClientEventOneshot {
public:
    using Usage = ClientEventManager::Usage;

    void FireEventOneshot(ClientEvents eventType, Usage usage);
    void FireEvent(ClientEvents eventType, Usage usage);
    void FireEvent(std::shared_ptr<ClientEventArgs> value, bool forceFire, Usage usage);
    void SubscribeEvent(ClientEvents eventType, ClientEventManager::Handler handler);
    void UnsubscribeEvent(ClientEvents eventType, ClientEventManager::Handler handler);

private:
    std::unordered_set<ClientEvents> fireEvents_;
};
