/*
 * Manages two kinds of markers: a root for each camp, attached to the acting unit, and one shared
 * effect on a bone. LoadGFX creates them inactive, and ShowRootGFX activates and attaches them.
 * They are hidden separately: HideRootGFX handles the roots, while Finish, called back by
 * BattleFrameChangeManager, handles the bone effect.
 */
#include "battle/presentation/unit_indicators.h"

#include "base/format.h"
#include "base/log.h"
#include "battle/battle_speed.h"
#include "battle/config.h"
#include "battle/units/battle_unit_manager.h"
#include "engine/audio/audio_source.h"
#include "engine/particles/particle_system.h"

namespace Client::Battle {

using Framework::ResourceGameObject;

BattleUnitIndicatorManager::BattleUnitIndicatorManager() {
    BattleFrameChangeManager::Instance().FinishCallBack.Add({this, &BattleUnitIndicatorManager::Finish});
}

static std::shared_ptr<ResourceGameObject> Load(const char* name, const std::string& path,
                                                const Framework::ResourceGroupRef& group) {
    auto object = std::make_shared<ResourceGameObject>();
    object->QarnGameObject()->SetName(name);
    object->SetActive(false);
    object->Load(path, group);
    return object;
}

void BattleUnitIndicatorManager::LoadGFX(const Framework::ResourceGroupRef& group) {
    // What is already loaded is kept, so repeated calls are harmless; after Clear everything is
    // loaded again.
    if (unitRootIndicatorDic_.empty()) {
        unitRootIndicatorDic_[CampType::E_Attacker] =
            Load("AttackerRootIndicator", Config().AttackerBattleUnitIndicatorRootGFXPath, group);
        unitRootIndicatorDic_[CampType::E_Defender] =
            Load("DefenderRootIndicator", Config().DefenderBattleUnitIndicatorRootGFXPath, group);
    }
    if (!unitGFX_) unitGFX_ = Load("UnitGFX", Config().BattleUnitIndicatorGFXPath, group);
}

static base::Vector3 SizeOfAsset(const ResourceGameObject& object) {
    // The size comes from the loaded asset itself, so that attaching keeps its own scale. If there
    // is no such asset yet, the scale is 1.
    auto* asset = object.Resource() ? dynamic_cast<engine::SceneObject*>(object.Resource()->Asset()) : nullptr;
    return asset ? asset->GetTransform().LocalScale() : base::Vector3(1);
}

void BattleUnitIndicatorManager::ShowRootGFX(int64_t unitId) {
    // The other camp's root may still be showing from the last turn. If the unit isn't found, no
    // root stays visible.
    HideRootGFX();
    auto* unit = Unit::BattleUnitManager::Instance().GetBattleUnit(unitId);
    if (!unit) return base::log::Error(base::Format("cur.BaseUnitReport.unitId: {0}  is invalid !!!", unitId));
    if (auto root = unitRootIndicatorDic_.find(unit->Camp()); root != unitRootIndicatorDic_.end()) {
        root->second->SetActive(true);
        unit->AttachChild(root->second.get(),
                          {Config().BattleUnitIndicatorRootGFXPosX, Config().BattleUnitIndicatorRootGFXPosY,
                           Config().BattleUnitIndicatorRootGFXPosZ},
                          {}, SizeOfAsset(*root->second));
    }
    if (!unitGFX_) return;
    unitGFX_->SetActive(true);
    // If the unit lacks the bone, the effect keeps its former parent.
    if (auto* bone = unit->GetBoneTransform(Config().BattleUnitIndicatorGFXBindNode)) unitGFX_->SetParent(bone);
    // The rotation is reset in world space after the parent is set, so the bone's own rotation
    // doesn't tilt the effect.
    unitGFX_->SetRotation({}, Framework::Space::World);
    // The effect may still be active from the previous turn, so its sounds and particles are
    // started explicitly.
    for (auto* sound : unitGFX_->QarnGameObject()->GetAllBelow<engine::AudioSource>(true)) sound->Play();
    for (auto* particles : unitGFX_->QarnGameObject()->GetAllBelow<engine::ParticleSystem>(true)) particles->Play();
}

void BattleUnitIndicatorManager::HideRootGFX() {
    for (auto& [camp, root] : unitRootIndicatorDic_) {
        // Detaching stops the root from following the unit that acted last.
        root->SetParent(nullptr);
        root->SetActive(false);
    }
}

void BattleUnitIndicatorManager::Finish() {
    if (unitGFX_) unitGFX_->SetActive(false);
}

void BattleUnitIndicatorManager::Clear() {
    // The members are emptied before the objects are destroyed, so neither refers to a destroyed
    // marker.
    for (auto& [camp, root] : std::exchange(unitRootIndicatorDic_, {})) root->Destroy();
    if (unitGFX_) std::exchange(unitGFX_, nullptr)->Destroy();
}

}  // namespace Client::Battle
