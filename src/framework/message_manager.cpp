#include "framework/message_manager.h"

namespace Framework {

void MessageManager::Unregister(const Registration& registration) {
    auto waiting = std::find(pendingRegister_.begin(), pendingRegister_.end(), registration);
    if (waiting != pendingRegister_.end())
        pendingRegister_.erase(waiting);
    else
        pendingUnregister_.push_back(registration);
}

void MessageManager::SendThreadSafely(std::unique_ptr<Message> message) {
    std::lock_guard guard(lock_);
    pendingFromThreads_.push_back(std::move(message));
}

void MessageManager::SendDirectly(Message& message) {
    ApplyRegistrations();
    QueuePending();
    Deliver(message);
}

void MessageManager::Process() {
    ApplyRegistrations();
    QueuePending();
    while (!queue_.empty()) {
        auto message = std::move(queue_.front());
        queue_.pop_front();
        Deliver(*message);
    }
}

void MessageManager::Clear() {
    queue_.clear();
    pending_.clear();
    handlers_.clear();
    pendingRegister_.clear();
    pendingUnregister_.clear();
    std::lock_guard guard(lock_);
    pendingFromThreads_.clear();
}

// Removes handlers before it adds new ones, so a handler that was unregistered and then registered again is kept. From
// then on, it is called after the older handlers.
void MessageManager::ApplyRegistrations() {
    for (auto& [type, handler] : std::exchange(pendingUnregister_, {})) {
        auto found = handlers_.find(type);
        if (found == handlers_.end()) continue;
        found->second.Remove(handler);
        if (found->second.Empty()) handlers_.erase(found);
    }
    for (auto& [type, handler] : std::exchange(pendingRegister_, {})) handlers_[type].Add(handler);
}

void MessageManager::QueuePending() {
    for (auto& message : std::exchange(pending_, {})) queue_.push_back(std::move(message));
    std::lock_guard guard(lock_);
    for (auto& message : pendingFromThreads_) queue_.push_back(std::move(message));
    pendingFromThreads_.clear();
}

void MessageManager::Deliver(Message& message) {
    auto found = handlers_.find(typeid(message));
    if (found != handlers_.end()) found->second(message);
}

}  // namespace Framework
