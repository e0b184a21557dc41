#include "worldmap/data/model_offset.h"

#include "base/describe.h"
#include "base/log.h"
#include "resources/resource_manager.h"

void WorldModelOffsetReader::Read(base::Callback<void(std::vector<ModelOffsetInfo>&)> action) {
    Framework::ResourceManager::Instance().LoadAsync(AssetPath, [action](Framework::ResourceRef resource) {
        if (!resource->Asset()) base::log::Warning("Failed to Find Resource at: " + std::string(AssetPath));
        if (auto* offsets = dynamic_cast<WorldModelOffset*>(resource->Asset())) action(offsets->infos);
    });
}

DESCRIBE(ModelOffsetInfo, "ModelOffsetInfo") {
    type.constructor<>();
    MEMBERS(meshId, offset);
}
DESCRIBE(WorldModelOffset, "WorldModelOffset") {
    type.base<engine::Asset>();
    MEMBERS(infos);
}
DESCRIBE(WorldModelOffsetReader, "WorldModelOffsetReader") {
    type.constant("AssetPath", WorldModelOffsetReader::AssetPath);
    MEMBERS(Read);
}
