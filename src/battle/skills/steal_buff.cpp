#include "battle/skills/steal_buff.h"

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

void StealBuffProcessor::StartSealBuff(ClientEffectReport& removal, BattleUnit& startUnit) {
    auto& effects = static_cast<Report::RemoveBuffEffect&>(*removal.Effect).transferEffects;
    auto gained = std::find_if(effects.begin(), effects.end(), [](auto& effect) {
        return std::dynamic_pointer_cast<Report::AddBuffEffect>(effect) ||
               std::dynamic_pointer_cast<Report::AddBuffFailEffect>(effect);
    });
    auto* endUnit =
        gained == effects.end() ? nullptr : BattleUnitManager::Instance().GetBattleUnit((*gained)->targetId);
    if (!endUnit) return removal.SingleFinish();

    constexpr float SLOWEST = 0.1f, OTHERWISE = 5;  // units a second
    const float speed = Config().StealBuffGFXFlySpeed < SLOWEST ? OTHERWISE : Config().StealBuffGFXFlySpeed;
    const base::Vector3 from = AttachPoint(startUnit);
    auto gfx = GFXManager::Instance().CreateGFX();
    gfx->SetLifeTime(-1);
    gfx->SetDisapperTime(-1);
    gfx->Load(Config().StealBuffGFXPath, nullptr,
              [](auto loaded) { std::static_pointer_cast<GFXProcessor::GFX>(loaded)->Play(); });
    gfx->SetPosition(from);
    const float seconds = glm::distance(from, AttachPoint(*endUnit)) / speed;
    stealBuffs_.push_back({&removal, endUnit->Reference(), speed, Framework::Counter(seconds), gfx});
}

void StealBuffProcessor::Update(float deltaTime) {
    if (stealBuffs_.empty()) return;
    std::vector<StealBuff> arrived;
    std::erase_if(stealBuffs_, [&](StealBuff& flying) {
        if (flying.flight.Increase(deltaTime)) {
            arrived.push_back(flying);
            return true;
        }
        const base::Vector3 way = AttachPoint(*flying.endUnit) - flying.gfx->GetPosition();
        if (way != base::Vector3(0))
            flying.gfx->SetPosition(flying.gfx->GetPosition() + glm::normalize(way) * (flying.speed * deltaTime));
        return false;
    });
    for (auto& steal : arrived) {
        GFXManager::Instance().DestroyGFX(steal.gfx);
        Land(*steal.removal, *steal.endUnit);
    }
}

void StealBuffProcessor::Land(ClientEffectReport& removal, BattleUnit& endUnit) {
    auto& effects = static_cast<Report::RemoveBuffEffect&>(*removal.Effect).transferEffects;
    const bool hasFailed = std::dynamic_pointer_cast<Report::AddBuffFailEffect>(effects[0]) != nullptr;
    for (auto& effect : std::exchange(effects, {})) {
        if (hasFailed) break;
        if (auto* removed = dynamic_cast<Report::RemoveBuffEffect*>(effect.get()))
            endUnit.GetBuffProcessor().RemoveBuff(nullptr, *removed);
        if (auto* added = dynamic_cast<Report::AddBuffEffect*>(effect.get()))
            endUnit.GetBuffProcessor().AddBuff(*added, nullptr);
    }
    removal.SingleFinish();
}

void StealBuffProcessor::Clear() {
    for (auto& steal : std::exchange(stealBuffs_, {})) GFXManager::Instance().DestroyGFX(steal.gfx);
}

}  // namespace Client::Battle
