/*
 * Delivers events to the handlers subscribed to their type, either at once or when Tick drains a
 * queue. Both ways lead through _FireEventImmediate, which marks the type being delivered, so that
 * subscription changes made by handlers wait in pending_. Outside a delivery the same changes pass
 * through pending_ and are applied at once. ClientEventOneshot sits in front of the shared manager
 * and remembers which types it has passed on.
 */
#include "utils/client_events.h"

#include "base/format.h"
#include "base/log.h"
#include "engine/engine.h"

using base::Format;

std::string_view NameOf(ClientEvents event) {
    // The order must follow the enumerators' values, as the value is the index; a value beyond the
    // table, such as 3, gives "?".
    static constexpr std::string_view NAMES[] = {"None", "HPChanged", "Max"};
    return size_t(event) < std::size(NAMES) ? NAMES[size_t(event)] : "?";
}

std::string ClientEventArgs::ToString() const {
    return Format("Type:{0}, eventType:{1}", ClassName(), NameOf(eventType_));
}

void ClientEventSource::SubscribeEvent(ClientEvents eventType, EventHandlerDelegate handler) {
    if (handler) events_[eventType].push_back(std::move(handler));
}

void ClientEventSource::UnsubscribeEvent(ClientEvents eventType, const EventHandlerDelegate& handler) {
    auto& handlers = events_[eventType];
    // Searches from the back, so the latest of equal handlers goes first. The base of a reverse
    // iterator lies one element further on, hence std::next: in {a, b, a}, the match for a is
    // index 2 and so is the erased element.
    auto last = std::find(handlers.rbegin(), handlers.rend(), handler);
    if (last != handlers.rend()) handlers.erase(std::next(last).base());
}

void ClientEventSource::FireEvent(ClientEventArgs& value) const {
    auto found = events_.find(value.eventType());
    if (found == events_.end()) return;
    // Reached when the type's list exists but is empty, for instance after its last handler was
    // unsubscribed; a type without a list has returned silently above.
    if (found->second.empty()) return base::log::Info("[FireEvent()] OnEvent is null");
    auto handlers = found->second;
    for (auto& handler : handlers) handler(value);
}

bool ClientEventSource::HasClient() const {
    return std::any_of(events_.begin(), events_.end(), [](auto& entry) { return !entry.second.empty(); });
}

ClientEventManager& ClientEventManager::Instance() {
    return engine::Current().Service<ClientEventManager>();
}

void ClientEventManager::FireEvent(ClientEvents eventType, Usage usage) {
    FireEvent(std::make_shared<ClientEventArgs>(eventType), usage);
}

void ClientEventManager::FireEvent(std::shared_ptr<ClientEventArgs> value, Usage usage) {
    if (usage == Usage::AfterTick)
        tickEvents_.push_back(std::move(value));
    else if (usage == Usage::Immediate)
        _FireEventImmediate(*value);
}

void ClientEventManager::_FireEventImmediate(ClientEventArgs& value) {
    // A destructor does this so that the mark is cleared and waiting changes are applied even if a
    // handler throws.
    struct End {
        ClientEventManager& manager;
        ~End() {
            manager.firingEventType_ = ClientEvents::None;
            manager.ApplyChanges();
        }
    } end{*this};
    firingEventType_ = value.eventType();
    source_.FireEvent(value);
}

void ClientEventManager::SubscribeEvent(ClientEvents eventType, Handler handler) {
    if (firingEventType_ == eventType)
        base::log::Warning(Format("Can not SubscribeEvent during FireEvent[{0}]! Check Code!", NameOf(eventType)));
    ChangeLater({true, eventType, std::move(handler)});
}

void ClientEventManager::UnsubscribeEvent(ClientEvents eventType, Handler handler) {
    if (firingEventType_ == eventType)
        base::log::Warning(Format("Can not UnsubscribeEvent during FireEvent[{0}]! Check Code!", NameOf(eventType)));
    ChangeLater({false, eventType, std::move(handler)});
}

// A change that repeats the last pending one of the same handler is dropped.
void ClientEventManager::ChangeLater(Change change) {
    // Outside a delivery pending_ is empty here, so subscribing a handler twice adds it twice.
    // During a delivery, add, add, remove shrinks to add, remove.
    auto last = std::find_if(pending_.rbegin(), pending_.rend(), [&](const Change& known) {
        return known.eventType == change.eventType && known.handler == change.handler;
    });
    if (last == pending_.rend() || last->isAdded != change.isAdded) pending_.push_back(std::move(change));
    if (firingEventType_ == ClientEvents::None) ApplyChanges();
}

void ClientEventManager::ApplyChanges() {
    for (Change& change : std::exchange(pending_, {})) {
        if (change.isAdded)
            source_.SubscribeEvent(change.eventType, std::move(change.handler));
        else
            source_.UnsubscribeEvent(change.eventType, change.handler);
    }
}

// Events that the handlers fire are delivered in the same tick.
void ClientEventManager::Tick(float) {
    while (!tickEvents_.empty()) {
        // The event leaves the queue before its delivery, because a handler may append to
        // tickEvents_ and move its elements.
        auto next = std::move(tickEvents_.front());
        tickEvents_.erase(tickEvents_.begin());
        _FireEventImmediate(*next);
    }
}

void ClientEventOneshot::FireEventOneshot(ClientEvents eventType, Usage usage) {
    FireEvent(std::make_shared<ClientEventArgs>(eventType), false, usage);
}

void ClientEventOneshot::FireEvent(ClientEvents eventType, Usage usage) {
    FireEvent(std::make_shared<ClientEventArgs>(eventType), true, usage);
}

void ClientEventOneshot::FireEvent(std::shared_ptr<ClientEventArgs> value, bool forceFire, Usage usage) {
    // A forced event is recorded too, so a forced HPChanged makes a later FireEventOneshot of
    // HPChanged do nothing.
    bool isFirst = fireEvents_.insert(value->eventType()).second;
    if (isFirst || forceFire) ClientEventManager::Instance().FireEvent(std::move(value), usage);
}

void ClientEventOneshot::SubscribeEvent(ClientEvents eventType, ClientEventManager::Handler handler) {
    ClientEventManager::Instance().SubscribeEvent(eventType, std::move(handler));
}

void ClientEventOneshot::UnsubscribeEvent(ClientEvents eventType, ClientEventManager::Handler handler) {
    ClientEventManager::Instance().UnsubscribeEvent(eventType, std::move(handler));
}
