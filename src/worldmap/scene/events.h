// What the scripts hear of the world map: what came into view or left it, and what the player tapped.
#pragma once

#include "base/callback.h"
#include "base/geometry.h"

namespace Worldmap {

// One function for each kind of news; none is nobody who listens.
struct Event {
    static constexpr int EVENT_RESOURCE_GC_THRESHOLD = 8192;  // squares that came or went between two clean-ups

    using BoxCallback = base::Callback<void(const base::Bounds&)>;
    static void SetSceneNodeVisibleCallback(BoxCallback callback);
    static void SetSceneNodeInvisibleCallback(BoxCallback callback);
    static void SetAttackRouteVisibleCallback(base::Callback<void(int id)> callback);
    static void SetAttackRouteInvisibleCallback(base::Callback<void(int id)> callback);
    static void SetPickupCallback(base::Callback<void(const base::Ray&)> callback);

    static void Clear();  // nobody listens any more

    static void AttackRouteVisible(int id);
    static void AttackRouteInvisible(int id);
    static void OnPickup(const base::Ray& ray);  // from the camera through the point that was tapped
};

}  // namespace Worldmap
