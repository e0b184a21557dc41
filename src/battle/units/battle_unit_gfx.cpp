// Lets effect actions (see GFXAction) highlight or hide a hero and its soldiers, and start slow motion.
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

void BattleUnit::SetBlackScreenLayer(int layer, bool alsoChangeArmyLayer) {
    highlight_.SetLayer(layer);
    if (alsoChangeArmyLayer && battleArmy_) battleArmy_->SetArmyLayer(layer);
    // ResetBlackScreenLayer reads this to decide whether the army's layer has to be put back as
    // well.
    isArmyHighlighted_ = alsoChangeArmyLayer;
}

void BattleUnit::ResetBlackScreenLayer() {
    highlight_.Reset();
    // Clearing the flag in the same step makes a second reset leave the army alone. The army goes
    // to the hero's origin layer, as no layer of its own is stored here.
    if (std::exchange(isArmyHighlighted_, false) && battleArmy_) battleArmy_->SetArmyLayer(highlight_.OriginLayer());
}

void BattleUnit::HideBattleUnit(bool alsoHideSoldiers) {
    SetBattleUnitHiding(true);
    if (alsoHideSoldiers && battleArmy_) battleArmy_->SetArmyHiding(true);
}

// Shows the soldiers too, even if HideBattleUnit hid only the hero.
void BattleUnit::ShowBattleUnit() {
    SetBattleUnitHiding(false);
    if (battleArmy_) battleArmy_->SetArmyHiding(false);
}

void BattleUnit::SetBattleUnitHiding(bool hidden) {
    // Without a model the request is dropped, not stored for a model that comes later.
    if (Model()) Model()->SetSkinnedMeshRenderersVisible(!hidden);
}

void BattleUnit::FrameChange(float timeScale, float lastTime) {
    BattleFrameChangeManager::Instance().Run(timeScale, lastTime);
}

}  // namespace Client::Battle::Unit
