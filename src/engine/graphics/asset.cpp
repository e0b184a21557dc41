/*
 * Numbers the assets and holds the kept ones in KeptAssets by their address until Destroy takes
 * them out.
 */
#include "engine/graphics/asset.h"

#include "base/describe.h"
#include "engine/graphics/kept_assets.h"

namespace engine {

Asset::Asset() {
    static std::atomic<int> made = 0;
    id_ = ++made;
}

void Asset::Keep(std::unique_ptr<Asset> asset) {
    const Asset* key = asset.get();
    KeptAssets::Get().all[key] = std::move(asset);
}

void Asset::Destroy() {
    if (!IsAlive()) return;
    EndLife();
    // Taking the entry out first lets the destructor run when the map no longer contains it. The
    // asset is gone when this method returns.
    auto owned = KeptAssets::Get().all.extract(this);
}

DESCRIBE(Asset, "Asset") {
    type.property("name", &Asset::Name, &Asset::SetName);
    type.method("GetInstanceID", &Asset::Id);
}

}  // namespace engine
