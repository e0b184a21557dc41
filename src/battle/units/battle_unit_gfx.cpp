// How a hero takes part in effect actions, and what they do to it.
#include "base/format.h"
#include "base/log.h"
#include "battle/battle_speed.h"
#include "battle/gfx/gfx_action.h"
#include "battle/units/army.h"
#include "battle/units/battle_unit.h"
#include "config/config_data_manager.h"
#include "config/tables/BattleSkillTemplate.h"

namespace Client::Battle::Unit {

using namespace GFXProcessor;
using GFXAction::GFXActionManager;

// What its skills ask and are told.

std::vector<GFXCastReceiver> BattleUnit::GetGFXCastReceivers(int64_t gfxActionUID) {
    if (auto* skill = skillProcessor_.GetSkillByGFXActionUID(gfxActionUID))
        return skill->GetGFXCastReceivers(gfxActionUID);
    return {{.UnitReceiver = std::static_pointer_cast<UnitBase>(shared_from_this())}};
}

void BattleUnit::GFXCastHitDamageProcess(const GFXCastReceiver& gfxReceiver, int64_t gfxActionUID,
                                         int multiStepAttackCount, int multiStepAttackIndex) {
    if (auto* skill = skillProcessor_.GetSkillByGFXActionUID(gfxActionUID))
        skill->GFXCastHit(gfxReceiver, multiStepAttackCount, multiStepAttackIndex);
}

void BattleUnit::GFXCastCastEffectCollect(int64_t gfxActionUID, const GFXRef& castGFX) {
    if (auto* skill = skillProcessor_.GetSkillExtraGFXActionUIDInfoSkill(gfxActionUID)) skill->AddExtraCastGFX(castGFX);
}

void BattleUnit::GFXCastHitEffectCollect(int64_t gfxActionUID, const GFXRef& hitGFX) {
    buffGFX_.Collect(gfxActionUID, hitGFX);
}

void BattleUnit::GFXCollectForBlackScreenGFXHighlight(int64_t gfxActionUID, const GFXRef& gfx) {
    highlight_.Collect(gfxActionUID, gfx);
}

// What they do to its looks.

void BattleUnit::SetBlackScreenLayer(int layer, bool alsoChangeArmyLayer) {
    highlight_.SetLayer(layer);
    if (alsoChangeArmyLayer && battleArmy_) battleArmy_->SetArmyLayer(layer);
    isArmyHighlighted_ = alsoChangeArmyLayer;
}

void BattleUnit::ResetBlackScreenLayer() {
    highlight_.Reset();
    if (std::exchange(isArmyHighlighted_, false) && battleArmy_) battleArmy_->SetArmyLayer(highlight_.OriginLayer());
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
