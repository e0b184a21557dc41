/*
 * Stands between the engine's gestures and the listeners. Init installs a filter that asks
 * CheckByPosition, and connects OnGesture for four kinds of gesture; OnGesture then calls the
 * listeners in the list for its type.
 */
#include "scene/input/input_manager.h"

#include "engine/canvas/raycaster.h"
#include "engine/scene_object.h"

namespace Client::Input {

using engine::Gestures, engine::GraphicRaycaster;

// Only what lies below these roots blocks gestures: the widgets and the developers' console.
static bool IsOnInterface(const engine::CanvasHit& hit) {
    // Starts at the hit object itself and climbs to the top, so a widget counts however deep it
    // lies.
    for (const engine::Transform* at = &hit.object->GetTransform(); at; at = at->Parent())
        for (const char* root : {"XUIRoot", "XUIRootScene", "XUIRootBoard", "XUIRootConsole"})
            if (at->Name() == root) return true;
    return false;
}

void InputManager::Init() {
    // Drops all listeners, so they have to be added after Init.
    lists_ = {};
    Gestures& gestures = Gestures::Get();
    gestures.filter = [](int, const base::Vector2& position) { return CheckByPosition(position); };
    // Fini leaves the handlers connected. Without this flag, another Init would add them a second
    // time.
    if (!std::exchange(isConnected_, true)) {
        gestures.OnDrag.Add({this, &InputManager::OnGesture<engine::DragGesture>});
        gestures.OnTap.Add({this, &InputManager::OnGesture<engine::TapGesture>});
        gestures.OnPinch.Add({this, &InputManager::OnGesture<engine::PinchGesture>});
        gestures.OnLongPress.Add({this, &InputManager::OnGesture<engine::LongPressGesture>});
    }
    isInited_ = true;
}

// Iterates over a copy, because listeners may be added and removed meanwhile.
template <class T>
void InputManager::OnGesture(const T& gesture) {
    base::CallEach(List<T>(Listeners<T>()), gesture);
}

bool InputManager::CheckByPosition(const base::Vector2& position) {
    const auto hits = GraphicRaycaster::RaycastAll(position);
    // A single hit on the interface is enough to block the position.
    return std::none_of(hits.begin(), hits.end(), &IsOnInterface);
}

}  // namespace Client::Input
