/*
 * Prepares a battle scene in steps: Init finds the configuration by id and passes its scene
 * template to BaseScene, LoadModelFinish needs the model to find or create the root for units and
 * then sets up the lighting, and Destroy lets go of both. The position lookups read the
 * configuration anew at each call. Those for units depend on the id from Init, those for soldiers
 * don't.
 */
#include "scene/battle_scene.h"

#include "base/describe.h"
#include "config/config_data_manager.h"
#include "framework/console_text.h"
#include "framework/helpers/extensions.h"
#include "scene/static_batch.h"

namespace Client::Scene {

using namespace base;
using Framework::ConsoleText::FormatMessage, Framework::ExtendedTransform::DeepFindEx;

// Two sides of 6 make 12 standing positions. With the 12 starting points listed after them, that
// is 24 entries.
constexpr int SIDE_POSITIONS = 6;
constexpr int STANDING_POSITIONS = 2 * SIDE_POSITIONS;
constexpr int ALL_POSITIONS = 2 * STANDING_POSITIONS;

const GameConfiguration::BattleSceneTemplate* BattleScene::BattleSceneTemplate() const {
    return ConfigDataManager::Instance().GetBattleSceneTemplate(battleSceneId_);
}

void BattleScene::Init(int id) {
    // Set first, because BattleSceneTemplate() looks up this id. If it is unknown, BaseScene::Init
    // isn't called.
    battleSceneId_ = id;
    if (const auto* record = BattleSceneTemplate()) return BaseScene::Init(record->SceneTemplateID);
    log::Error(Format("BattleSceneTemplate ID : {0} is invalid!!!", id));
}

void BattleScene::LoadModelFinish() {
    engine::Transform* scene = &SceneModel()->QarnGameObject()->GetTransform();
    BattleUnitRootT = DeepFindEx(scene, "battleunitroot");
    if (!BattleUnitRootT) {
        log::Warning("Failed to Find GameObject name \"battleunitroot\" from BattleScene.");
        engine::SceneObject* loaded = SceneModel()->ResourceObject();
        engine::Transform* parent = loaded ? &loaded->GetTransform() : scene;
        BattleUnitRootT = &engine::SceneObject::Create("battleunitroot", parent).GetTransform();
    }
    if (engine::Transform* location = DeepFindEx(scene, "location"))
        StaticBatch::Combine(location->GetObject());
    else
        log::Error(FormatMessage("Failed to Find GameObject name \"location\" from BattleScene."));
    ApplyBattleSceneRenderParam();
}

void BattleScene::Destroy() {
    battleSceneId_ = 0;
    BattleUnitRootT = nullptr;
    // The member is already null while Dispose runs, and `owner` keeps the object alive until it
    // returns.
    if (auto owner = std::exchange(renderParam_, nullptr)) owner->Dispose();
    BaseScene::Destroy();
}

const BattleScene::UnitPosition* BattleScene::GetBattleUnitPos(PlayerUIPosType side, int position) const {
    const auto* record = BattleSceneTemplate();
    // Position 7 belongs to E_Up, so asking for it with E_Down ends here. E_Null never matches.
    if (!record || side != (position < SIDE_POSITIONS ? PlayerUIPosType::E_Down : PlayerUIPosType::E_Up))
        return nullptr;
    const auto& all = record->BattleUnitPosInfos;
    // Compares PosIndex, not the place in the list, and stops after 12 entries so that it can't
    // return a starting point.
    for (size_t i = 0; i < std::min<size_t>(all.size(), STANDING_POSITIONS); ++i)
        if (int(all[i]->PosIndex) == position) return all[i].get();
    return nullptr;
}

const BattleScene::UnitPosition* BattleScene::GetBattleUnitBeginMovePos(int position) const {
    const auto* record = BattleSceneTemplate();
    const size_t count = record ? std::min<size_t>(record->BattleUnitPosInfos.size(), ALL_POSITIONS) : 0;
    // Here the place in the list counts: for a unit at position 3 the caller passes 15 and gets
    // the sixteenth entry.
    if (position >= 0 && size_t(position) < count) return record->BattleUnitPosInfos[size_t(position)].get();
    log::Error("Begin Move Pos Type Error!!! Check BattleSceneTemplate!!!");
    return nullptr;
}

static const auto& Soldiers() {
    // Static, because the returned reference may point into it and must outlive the call.
    static const GameConfiguration::BattleSceneConfig NONE;
    const auto& known = ConfigDataManager::Instance().BattleSceneConfigRef;
    const auto& config = known ? *known : NONE;
    // Chosen anew at each call, so the army size can change when highQuality does.
    return SceneManager::Instance().highQuality ? config.SoldierPosInfo : config.SoldierPosInfoLow;
}

int BattleScene::GetArmySize() const {
    return int(Soldiers().size());
}

const BattleScene::SoldierPosition* BattleScene::GetSoldierPosInfoByIndexType(int index) const {
    for (const auto& soldier : Soldiers())
        if (int(soldier->Index) == index) return soldier.get();
    return nullptr;
}

void BattleScene::ApplyBattleSceneRenderParam() {
    renderParam_ = std::make_shared<BattleSceneRenderParam>();
    renderParam_->Prepare();
    renderParam_->SwitchToNext();
}

void BattleScene::SwitchNextDayLight() {
    // Does nothing before ApplyBattleSceneRenderParam has run or after Destroy.
    if (renderParam_) renderParam_->SwitchToNext();
}

void BattleScene::ChangeRenderParamSpeed(float speed) {
    if (renderParam_) renderParam_->Speed = speed;
}

}  // namespace Client::Scene

namespace Client {

DESCRIBE(PlayerUIPosType, "Client.PlayerUIPosType") {
    VALUES(E_Null, E_Down, E_Up);
}

}  // namespace Client
