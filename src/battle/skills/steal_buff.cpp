/*
 * Plays the transfer of a buff as a timed flight and then changes the receiving unit's buffs.
 * PassBuffOn finds the receiver in the removal's transfer effects, moves a visual effect towards
 * it frame by frame, and calls Land only after arrival. The routine refers to the removal and the
 * receiver across frames, so both must outlive it.
 */
#include "battle/skills/steal_buff.h"

#include "battle/battle_manager.h"
#include "battle/gfx/gfx.h"
#include "battle/units/battle_unit_manager.h"
#include "config/config_data_manager.h"
#include "config/tables/SkillConfig.h"

namespace Client::Battle {

using GFXProcessor::GFXManager;
using Unit::BattleUnit, Unit::BattleUnitManager;

static const GameConfiguration::SkillConfig& Config() {
    return *ConfigDataManager::Instance().SkillConfigRef;
}

static base::Vector3 AttachPoint(const BattleUnit& unit) {
    return unit.GetUnitNode(Config().StealBuffGFXAttachPoint)->GetTransform().Position();
}

// A failed addition counts too, so the flight is shown even if the buff isn't gained. The first
// matching effect decides.
static BattleUnit* WhoGains(const Report::RemoveBuffEffect& removal) {
    for (auto& effect : removal.transferEffects)
        if (dynamic_cast<Report::AddBuffEffect*>(effect.get()) ||
            dynamic_cast<Report::AddBuffFailEffect*>(effect.get()))
            return BattleUnitManager::Instance().GetBattleUnit(effect->targetId);
    return nullptr;
}

// Needs at least one transfer effect; PassBuffOn ensures this by stopping early when WhoGains
// finds none.
static void Land(const Report::RemoveBuffEffect& removal, BattleUnit& to) {
    auto& effects = removal.transferEffects;
    if (dynamic_cast<Report::AddBuffFailEffect*>(effects[0].get())) return;
    for (auto& effect : effects) {
        if (auto* removed = dynamic_cast<Report::RemoveBuffEffect*>(effect.get()))
            to.GetBuffProcessor().RemoveBuff(*removed);
        if (auto* added = dynamic_cast<Report::AddBuffEffect*>(effect.get())) to.GetBuffProcessor().AddBuff(*added);
    }
}

engine::Routine PassBuffOn(const Report::RemoveBuffEffect& removal, BattleUnit& from) {
    BattleUnit* to = WhoGains(removal);
    if (!to) co_return;
    // World units per second. A configured speed below SLOWEST is replaced by OTHERWISE.
    constexpr float SLOWEST = 0.1f, OTHERWISE = 5;
    const float speed = Config().StealBuffGFXFlySpeed < SLOWEST ? OTHERWISE : Config().StealBuffGFXFlySpeed;
    auto gfx = GFXManager::Instance().CreateGFX();
    gfx->SetLifeTime(-1);
    gfx->SetDisapperTime(-1);
    gfx->Load(Config().StealBuffGFXPath, nullptr,
              [](auto loaded) { std::static_pointer_cast<GFXProcessor::GFX>(loaded)->Play(); });
    gfx->SetPosition(AttachPoint(from));

    // The effect follows the other unit, and arrives on time even if that unit moves.
    auto& playback = Battle();
    const double arrival = playback.Now() + glm::distance(AttachPoint(from), AttachPoint(*to)) / speed;
    // Each step covers the share of the remaining way that the frame took of the remaining time.
    // Over 10 units at speed 5 the flight lasts 2 seconds, and frames of 0.5 seconds cover 1/4,
    // 1/3, 1/2 and then all of what is left. The cap of 1 keeps a late last frame from
    // overshooting.
    for (double last = playback.Now(); last < arrival; last = playback.Now()) {
        co_await engine::NextFrame();
        const auto left = float(arrival - last), passed = float(playback.Now() - last);
        gfx->SetPosition(glm::mix(gfx->GetPosition(), AttachPoint(*to), std::min(1.0f, passed / left)));
    }
    GFXManager::Instance().DestroyGFX(gfx);
    Land(removal, *to);
}

}  // namespace Client::Battle
