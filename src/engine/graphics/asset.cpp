#include "engine/graphics/asset.h"

#include "base/describe.h"
#include "engine/engine.h"

namespace engine {
namespace {

struct KeptAssets {
    std::unordered_map<const Asset*, std::unique_ptr<Asset>> all;
};

KeptAssets& Kept() {
    return Current().Service<KeptAssets>();
}

}  // namespace

Asset::Asset() {
    static std::atomic<int> made = 0;
    id_ = ++made;
}

void Asset::Keep(std::unique_ptr<Asset> asset) {
    const Asset* key = asset.get();
    Kept().all[key] = std::move(asset);
}

void Asset::Destroy() {
    if (!IsAlive()) return;
    EndLife();
    auto owned = Kept().all.extract(this);
}

DESCRIBE(Asset, "Asset") {
    type.property("name", &Asset::Name, &Asset::SetName);
    type.method("GetInstanceID", &Asset::Id);
}

}  // namespace engine
