// Passes gestures to listeners, except those that begin on the user interface.
#pragma once

#include "engine/engine.h"
#include "engine/gestures/gestures.h"
#include "framework/module.h"

namespace Client::Input {

// T is one of the gestures in engine/gestures/gestures.h.
template <class T>
using GestureEventHandler = base::Callback<void(const T&)>;

class InputManager final : public Framework::IModule {
public:
    static InputManager& Instance() { return engine::Current().Service<InputManager>(); }

    // Does nothing if the handler is already a listener.
    template <class T>
    void AddListener(GestureEventHandler<T> handler);
    template <class T>
    void RemoveListener(const GestureEventHandler<T>& handler) {
        std::erase(Listeners<T>(), handler);
    }
    // Replaces all listeners of this kind of gesture, and returns them.
    template <class T>
    std::vector<GestureEventHandler<T>> MonopolizeListener(GestureEventHandler<T> handler) {
        return std::exchange(Listeners<T>(), {std::move(handler)});
    }
    template <class T>
    void ClearListener() {
        Listeners<T>().clear();
    }

    // Returns true if no element of the user interface is at the position.
    static bool CheckByPosition(const base::Vector2& position);

    void Init() override;
    bool IsInited() override { return isInited_; }
    void Fini() override { isInited_ = false; }

private:
    template <class T>
    using List = std::vector<GestureEventHandler<T>>;
    using Lists = std::tuple<List<engine::DragGesture>, List<engine::TapGesture>, List<engine::PinchGesture>,
                             List<engine::LongPressGesture>>;

    template <class T>
    List<T>& Listeners() {
        return std::get<List<T>>(lists_);
    }
    template <class T>
    void OnGesture(const T& gesture);

    Lists lists_;
    bool isConnected_ = false;
    bool isInited_ = false;
};

template <class T>
void InputManager::AddListener(GestureEventHandler<T> handler) {
    auto& listeners = Listeners<T>();
    if (std::find(listeners.begin(), listeners.end(), handler) == listeners.end())
        listeners.push_back(std::move(handler));
}

}  // namespace Client::Input
