/*
 * Finds the soul's model through the configuration tables, falls back to a default model if the
 * optional resource manager rejects the configured path, and attaches the model to the hero once
 * it is loaded.
 */
#include "battle/units/battle_soul.h"

#include "base/format.h"
#include "base/log.h"
#include "battle/config.h"
#include "config/tables/ModelTemplate.h"
#include "config/tables/OptionalDefaultConfig.h"
#include "config/tables/SoulTemplate.h"
#include "resources/optional_resources.h"

namespace Client::Battle::Unit {

bool BattleSoul::LoadSoul(BattleUnit& battleUnit, int soulID, const Framework::ResourceGroupRef& group) {
    auto& tables = ConfigDataManager::Instance();
    auto* soul = tables.GetSoulTemplate(soulID);
    if (!soul) return false;
    auto* model = tables.GetModelTemplate(soul->ModelID);
    if (!model) {
        base::log::Error(base::Format("BattleSoul.LoadSoul(): modelTemplate {0} is invalid !!!", soul->ModelID));
        return false;
    }
    if (!OptionalResourceManager::Instance().IsValid(model->ModelPath))
        if (auto* byDefault = tables.GetModelTemplate(tables.OptionalDefaultConfigRef->DefaultSoulModelId))
            model = byDefault;
    // Loading may end after the hero is gone. The callback therefore holds the hero weakly, and
    // attaches nothing if the hero no longer exists or is already destroyed.
    LoadModel(model->ModelPath, group, [owner = std::weak_ptr(battleUnit.Reference())](Unit& loaded) {
        auto hero = owner.lock();
        if (!hero || hero->IsDestroyed()) return;
        auto& config = Config();
        hero->AttachChild(&loaded);
        loaded.SetPosition(config.EBattleSoulPos());
        loaded.SetScale(config.BattleSoulScale, Space::Self);
    });
    return true;
}

}  // namespace Client::Battle::Unit
