// How a hero takes part in effect actions: its own casts and hits, looping effects of buffs, the dark scene.
#include "base/format.h"
#include "base/log.h"
#include "battle/battle_speed.h"
#include "battle/gfx/gfx.h"
#include "battle/gfx/gfx_action.h"
#include "battle/units/army.h"
#include "battle/units/battle_unit.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleSkillTemplate.h"

namespace Client::Battle::Unit {

using namespace GFXProcessor;
using GFXAction::GFXActionManager;

// None when there is no such action.
GFXActionRef BattleUnit::MakeGFXAction(int gfxActionID) {
    if (!ConfigDataManager::Instance().GetGFXActionTemplate(gfxActionID)) return nullptr;
    return GFXActionManager::Instance().CreateGFXAction(gfxActionID, Reference(), false);
}

GFXActionRef BattleUnit::PlayGFXAction(int gfxActionID, int64_t gfxActionUID, bool flyToOtherTargets,
                                       bool disableGFXCastFlyOrAOE) {
    if (!ConfigDataManager::Instance().GetGFXActionTemplate(gfxActionID)) {
        base::log::Error(base::Format("GFXActionID {0} is invalid !!!", gfxActionID));
        return nullptr;
    }
    auto action = GFXActionManager::Instance().CreateGFXAction(gfxActionID, Reference(), flyToOtherTargets);
    action->DisableGFXCastFlyOrAOE = disableGFXCastFlyOrAOE;
    action->Play(gfxActionUID, 1);
    return action;
}

// What its skills ask and are told.

std::vector<GFXCastReceiver> BattleUnit::GetGFXCastReceivers(UnitBase*, int64_t gfxActionUID) {
    if (auto* skill = skillProcessor_.GetSkillByGFXActionUID(gfxActionUID))
        return skill->GetGFXCastReceivers(gfxActionUID);
    return {{.UnitReceiver = std::static_pointer_cast<UnitBase>(shared_from_this())}};
}

void BattleUnit::GFXCastHitDamageProcess(const GFXCastReceiver& gfxReceiver, int64_t gfxActionUID,
                                         int multiStepAttackCount, int multiStepAttackIndex) {
    auto* skill = skillProcessor_.GetSkillByGFXActionUID(gfxActionUID);
    if (!skill) return;
    if (skill->Template() && skill->Template()->IsMultiStageAttack)
        skill->MultistageAttackGFXHit(gfxReceiver, multiStepAttackCount, multiStepAttackIndex);
    else
        skill->GFXHit(gfxReceiver);
}

void BattleUnit::GFXCastCastEffectCollect(int64_t gfxActionUID, const GFXRef& castGFX) {
    if (auto* skill = skillProcessor_.GetSkillExtraGFXActionUIDInfoSkill(gfxActionUID)) skill->AddExtraCastGFX(castGFX);
}

// Buffs with the same action show it once, for as long as one of them lasts.

GFXActionRef BattleUnit::PlayBuffGFXAction(int gfxActionID, int64_t gfxActionUID, bool disableGFXCastPlay) {
    if (auto info = buffGFXInfoDic_.find(gfxActionID); info != buffGFXInfoDic_.end()) {
        ++info->second.Counter;
        return nullptr;
    }
    auto action = MakeGFXAction(gfxActionID);
    if (!action) return nullptr;
    buffGFXInfoDic_.emplace(gfxActionID, BuffGFXInfo{.UID = gfxActionUID});
    buffGFXActionIDDic_[gfxActionUID] = gfxActionID;
    action->DisableGFXCastPlay = disableGFXCastPlay;
    action->Play(gfxActionUID, 1);
    return action;
}

// It may come when the buffs are over.
void BattleUnit::GFXCastHitEffectCollect(int64_t gfxActionUID, const GFXRef& hitGFX) {
    const auto action = buffGFXActionIDDic_.extract(gfxActionUID);
    if (!action) return;
    auto info = buffGFXInfoDic_.find(action.mapped());
    if (info == buffGFXInfoDic_.end() || info->second.UID != gfxActionUID)
        return GFXManager::Instance().DestroyGFX(hitGFX);
    info->second.HitGFX = hitGFX;
}

void BattleUnit::StopBuffGFXAction(int gfxActionID) {
    auto info = buffGFXInfoDic_.find(gfxActionID);
    if (info == buffGFXInfoDic_.end() || --info->second.Counter > 0) return;
    GFXManager::Instance().DestroyGFX(info->second.HitGFX);
    buffGFXInfoDic_.erase(info);
}

// The dark scene: what stands on another layer keeps its light, with the effects of its skills.

void BattleUnit::AddGFXAtionUID(int64_t gfxActionUID) {
    runningGFXActionUIDList_.push_back(gfxActionUID);
}

void BattleUnit::RemoveGFXActionUIDs(std::span<const int64_t> gfxActionUIDs) {
    for (int64_t uid : gfxActionUIDs) std::erase(runningGFXActionUIDList_, uid);
}

void BattleUnit::GFXCollectForBlackScreenGFXHighlight(int64_t gfxActionUID, const GFXRef& gfx) {
    auto& running = runningGFXActionUIDList_;
    if (std::find(running.begin(), running.end(), gfxActionUID) == running.end()) return;
    for (auto& collected : collectGFXList_)
        if (collected.lock() == gfx) return;
    collectGFXList_.push_back(gfx);
    if (blackScreenLayer_) SetLayerOfCollectedGFXs(*blackScreenLayer_);
}

// Those of earlier casts no longer follow the hero.
void BattleUnit::ClearCollectedGFX() {
    collectGFXList_.clear();
}

void BattleUnit::SetBlackScreenLayer(int layer, bool alsoChangeArmyLayer) {
    blackScreenLayer_ = layer;
    alsoChangeArmyLayer_ = alsoChangeArmyLayer;
    SetLayer(layer);
}

void BattleUnit::ResetBlackScreenLayer() {
    blackScreenLayer_.reset();
    SetLayer(originLayer_);
    SetLayerOfCollectedGFXs(originLayer_);
    alsoChangeArmyLayer_ = false;
}

void BattleUnit::SetLayer(int layer) {
    for (auto& object : battleUnitGOList_)
        if (object) object->SetLayer(layer);
    if (alsoChangeArmyLayer_ && battleArmy_) battleArmy_->SetArmyLayer(layer);
}

void BattleUnit::SetLayerOfCollectedGFXs(int layer) {
    for (auto& collected : collectGFXList_) {
        auto gfx = collected.lock();
        if (gfx && gfx->QarnGameObject()) gfx->QarnGameObject()->SetLayer(layer, true);
    }
}

void BattleUnit::ClearGFX() {
    for (auto& [action, info] : std::exchange(buffGFXInfoDic_, {})) GFXManager::Instance().DestroyGFX(info.HitGFX);
    buffGFXActionIDDic_.clear();
    runningGFXActionUIDList_.clear();
    collectGFXList_.clear();
}

void BattleUnit::HideBattleUnit(bool alsoHideSoldiers) {
    SetBattleUnitHiding(true);
    if (alsoHideSoldiers && battleArmy_) battleArmy_->SetArmyHiding(true);
}

void BattleUnit::ShowBattleUnit() {
    SetBattleUnitHiding(false);
    if (battleArmy_) battleArmy_->SetArmyHiding(false);
}

void BattleUnit::SetBattleUnitHiding(bool hidden) {
    if (Model()) Model()->SetSkinnedMeshRenderersVisible(!hidden);
}

void BattleUnit::FrameChange(float timeScale, float lastTime) {
    BattleFrameChangeManager::Instance().Run(timeScale, lastTime);
}

}  // namespace Client::Battle::Unit
