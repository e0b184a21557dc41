// Events of the world map for scripts: what came into view or left it, and where the player tapped.
#pragma once

#include "base/callback.h"
#include "base/geometry.h"

namespace Worldmap {

// One callback for each kind of event; an empty one means that nobody listens.
struct Event {
    static constexpr int EVENT_RESOURCE_GC_THRESHOLD = 8192;  // scene node events between resource clean-ups

    using BoxCallback = base::Callback<void(const base::Bounds&)>;
    static void SetSceneNodeVisibleCallback(BoxCallback callback);
    static void SetSceneNodeInvisibleCallback(BoxCallback callback);
    static void SetAttackRouteVisibleCallback(base::Callback<void(int id)> callback);
    static void SetAttackRouteInvisibleCallback(base::Callback<void(int id)> callback);
    static void SetPickupCallback(base::Callback<void(const base::Ray&)> callback);

    static void Clear();  // removes all callbacks

    static void AttackRouteVisible(int id);
    static void AttackRouteInvisible(int id);
    static void OnPickup(const base::Ray& ray);  // from the camera through the point that was tapped
};

}  // namespace Worldmap
