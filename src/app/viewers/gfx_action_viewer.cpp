/*
 * Plays one chosen effect action between an attacker and a defender in a battle scene.
 * ReloadGFXAction leads the way: it resets what the last action left, makes the scene once,
 * replaces the units if their settings changed, and starts DelayPlay, which waits for the units'
 * resources before the attacker acts. The scene arrives through a callback, possibly after the
 * units, so both MakeUnits and that callback place them. Scene and units have separate resource
 * groups, so that units can be exchanged while the scene stays.
 */
#include "app/viewers/gfx_action_viewer.h"

#include "audio/audio_clip_manager.h"
#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "base/text.h"
#include "battle/battle_speed.h"
#include "battle/gfx/gfx.h"
#include "battle/gfx/gfx_action.h"
#include "battle/gfx/sub_caster.h"
#include "battle/gfx/unit_effects.h"
#include "battle/presentation/post_processing.h"
#include "battle/units/battle_unit_manager.h"
#include "battle/units/hit_effects.h"
#include "cinema/cinema_manager.h"
#include "config/config_data_manager.h"
#include "config/tables/ModelTemplate.h"
#include "config/versioned_data.h"
#include "engine/gui/gui.h"
#include "engine/time.h"
#include "resources/resource_modules.h"
#include "scene/input/input_manager.h"

namespace Client {

using namespace Battle;
using namespace GFXProcessor;
using namespace GFXProcessor::GFXAction;
using Battle::Unit::BattleUnit, Battle::Unit::BattleUnitManager, Battle::Unit::GFXCastReceiver, Battle::Unit::Soldier;
using Framework::ResourceGroupManager;

namespace {

// The ids are fixed, so RemoveUnits can name both units without keeping track of them.
constexpr int64_t ATTACKER = 100001, DEFENDER = 100002;
const base::Vector3 ATTACKER_PLACE(0, 0.1f, -7), DEFENDER_PLACE(0, 0.1f, 7);

// Called for the hits of the action. A receiver that is empty or no BattleUnit is ignored. The
// logged name is that of the first child of the unit's first child, or empty if there is none.
void ShowHit(const GFXCastReceiver& receiver, int count, int index) {
    auto hit = std::dynamic_pointer_cast<BattleUnit>(receiver.UnitReceiver);
    if (!hit) return;
    hit->PlayAnimation(BattleUnit::ActionType::Hit);
    auto* model = hit->GetChildByIndex(0);
    base::log::Info(
        base::Format(" ================== GFXCastHitDamageProcess gfxReceiver = {0} multiStepAttackCount = {1} "
                     "multiStepAttackIndex = {2}",
                     model && model->ChildCount() > 0 ? model->Child(0).Name() : "", count, index));
}

}  // namespace

std::vector<Framework::IModule*> GFXActionViewer::Modules() const {
    return {
        &Cinema::CinemaManager::Instance(), &ResourceAgent::Instance(),    &VersionedDataModule::Instance(),
        &Input::InputManager::Instance(),   &GFXManager::Instance(),       &GFXCaster::GFXSubCasterManager::Instance(),
        &AudioClipManager::Instance(),      &GFXActionManager::Instance(), &BattleGethitEffectManager::Instance()};
}

void GFXActionViewer::Begin() {
    BattleSkillGFXActionPostProcessingCinemaManager::Instance();  // must exist, or effects lack their post-processing
    // With the id 0 neither scene nor units are made until the button is pressed.
    if (GFXActionId != 0) ReloadGFXAction();
}

// These two managers are not in the list of Modules, so the frame time is passed to them here.
void GFXActionViewer::Run() {
    Framework::ModelManager::Instance().Tick(engine::Time::Delta());
    BattleUnitManager::Instance().Update(engine::Time::Delta());
}

void GFXActionViewer::OnGui() {
    constexpr float WIDTH = 300, ROW = 30, GAP = 4, LABEL = 200;
    if (!IsRunning()) return;
    // A soldier as attacker needs seven rows and a hero six, so nine are enough for both.
    const engine::Gui::Group panel({16, 16, WIDTH, 9 * ROW});
    float y = 0;
    auto number = [&](const char* name, int& value) {
        engine::Gui::Label({0, y, LABEL, ROW}, name);
        const base::Rect place{LABEL, y, WIDTH - LABEL, ROW - GAP};
        // Zero is shown as an empty field, and text that cannot be parsed counts as zero, so a
        // cleared field stays empty instead of turning into "0" while someone types.
        const std::string written = value == 0 ? "" : std::to_string(value);
        value = base::Parse<int>(engine::Gui::TextField(name, place, written, "0")).value_or(0);
        y += ROW;
    };
    auto choice = [&](const char* name, bool& value) {
        value = engine::Gui::Toggle({0, y, WIDTH, ROW - GAP}, value, name);
        y += ROW;
    };
    number("GFXActionId", GFXActionId);
    int action = int(AttackerAction);
    number("ActionType", action);
    AttackerAction = ActionType(action);
    choice("isHeroBattleUnit", isHeroBattleUnit);
    if (isHeroBattleUnit) {
        number("AttackerHeroId", AttackerHeroId);
    } else {
        number("AttackerSoldierId", AttackerSoldierId);
        choice("isMeleeSoldier", isMeleeSoldier);
    }
    number("DefenderHeroId", DefenderHeroId);
    if (engine::Gui::Button({0, y, WIDTH, ROW - GAP}, "ReloadGFXAction")) ReloadGFXAction();
}

// Keeps the battle scene, but creates new units if other ones are to be shown.
void GFXActionViewer::ReloadGFXAction() {
    // The last action may be cut off halfway. Its black screen, frame changes, scaling, hidden
    // units and effects would otherwise carry over into the next one.
    BattleBlackScreenManager::Instance().ResetBlackScreen();
    BattleFrameChangeManager::Instance().ResetFrameChange();
    BattleUnitScaleManager::Instance().ResetBattleUnitScale();
    BattleUnitHideManager::Instance().ResetBattleUnitHide();
    GFXManager::Instance().DestroyAllGFX();
    // sceneGroup_ also marks that the scene has been requested, so BattleSceneId counts only on
    // the first call.
    if (!sceneGroup_) MakeScene();
    // Holds just what the units depend on: another GFXActionId replays with the same units, while
    // another DefenderHeroId creates new ones.
    const Pair wanted{isHeroBattleUnit ? AttackerHeroId : AttackerSoldierId, DefenderHeroId, isHeroBattleUnit,
                      isMeleeSoldier};
    if (shown_ != wanted) MakeUnits();
    shown_ = wanted;
    StartRoutine(DelayPlay());
}

void GFXActionViewer::MakeScene() {
    sceneGroup_ = ResourceGroupManager::Instance().Create();
    camera_ = std::make_shared<BattleCamera>();
    BattleCamera::Load(camera_, sceneGroup_);
    Scene::SceneManager::Instance().CreateScene(std::make_shared<Scene::BattleScene>(), BattleSceneId, sceneGroup_,
                                                [self = base::Ref(this)](std::shared_ptr<Framework::Model> scene) {
                                                    // The viewer may be destroyed before the scene has
                                                    // loaded; the reference is then empty and the
                                                    // callback must not touch it.
                                                    if (!self) return;
                                                    self->centre_ = scene->GetPosition();
                                                    self->PlaceUnits();
                                                });
}

// Runs again when the battle scene has loaded, to put the units on its ground.
void GFXActionViewer::PlaceUnits() {
    // Each unit is checked, since the scene may arrive before there are any, and soldier_ is set
    // only for a soldier as attacker. With the centre at (10, 0, 20), the attacker stands at (10,
    // 0.1, 13) and the defender at (10, 0.1, 27).
    if (hero_) hero_->SetBattlePosition(centre_ + ATTACKER_PLACE);
    if (soldier_) soldier_->TakePlace();
    if (defender_) defender_->SetBattlePosition(centre_ + DEFENDER_PLACE);
}

void GFXActionViewer::MakeUnits() {
    // The old units go first, because the group released next holds the resources they were loaded
    // with.
    RemoveUnits();
    if (unitGroup_) ResourceGroupManager::Instance().Release(unitGroup_);
    unitGroup_ = ResourceGroupManager::Instance().Create();

    // hero_ is made for a soldier, too, because the Soldier is constructed from it. If the
    // soldier's id is unknown, soldier_ stays empty and DelayPlay lets hero_ act.
    hero_ = std::make_shared<BattleUnit>();
    hero_->ID = ATTACKER;
    BattleUnitManager::Instance().AddBattleUnit(hero_);
    if (isHeroBattleUnit) {
        hero_->SetBattleHeroInfoForGFXView("Attacker Hero", AttackerHeroId, unitGroup_);
    } else if (auto* kind = ConfigDataManager::Instance().GetSoldierTemplate(AttackerSoldierId)) {
        hero_->SetRange(isMeleeSoldier ? 1 : 2);
        soldier_ = std::make_shared<Soldier>(*hero_, *kind, 0);
        if (auto* model = ConfigDataManager::Instance().GetModelTemplate(kind->ModelId))
            soldier_->LoadModel(model->ModelPath, unitGroup_,
                                [](Battle::Unit::Unit& loaded) { static_cast<Soldier&>(loaded).ResetState(); });
        else
            base::log::Error(base::Format("modelTemplate ID : {0} is invalid !!!", kind->ModelId));
    }
    defender_ = BattleUnitManager::Instance().CreateBattleUnit(DEFENDER).Reference();
    defender_->SetBattleHeroInfoForGFXView("Defender Hero", DefenderHeroId, unitGroup_);
    defender_->SetEulerAngle(180);
    PlaceUnits();
}

void GFXActionViewer::RemoveUnits() {
    // The soldier was built on hero_, so it is destroyed before the hero's unit. MakeUnits also
    // calls this before the first units exist, so the manager gets ids that it does not know yet.
    if (soldier_) std::exchange(soldier_, nullptr)->Destroy();
    for (int64_t id : {ATTACKER, DEFENDER}) BattleUnitManager::Instance().DestoryBattleUnit(id);
    hero_ = defender_ = nullptr;
}

engine::Routine GFXActionViewer::DelayPlay() {
    // The group is read anew at each check, so if the units are replaced during the wait, the
    // routine waits for the new group.
    co_await [this] { return unitGroup_->IsValid(); };
    if (soldier_) soldier_->SetIsMelee(isMeleeSoldier);
    Battle::Unit::Unit& attacker = soldier_ ? static_cast<Battle::Unit::Unit&>(*soldier_) : *hero_;
    attacker.SetRotationH(defender_->GetPosition() - attacker.GetPosition());
    attacker.PlayAnimation(AttackerAction);
    attacker.PlayGFXAction(GFXActionId, {.Receivers = {{defender_}}, .OnHit = ShowHit});
}

// Units, scene and camera go before the groups with their resources are released. If nothing was
// ever played, there is no scene, camera or group, hence the checks.
void GFXActionViewer::OnDestroy() {
    BattleSkillGFXActionPostProcessingCinemaManager::Instance().Clear();
    RemoveUnits();
    if (sceneGroup_) Scene::SceneManager::Instance().DestroyScene();
    if (camera_) camera_->Dispose();
    for (auto* group : {&sceneGroup_, &unitGroup_})
        if (*group) ResourceGroupManager::Instance().Release(std::exchange(*group, nullptr));
    Viewer::OnDestroy();
}

DESCRIBE(GFXActionViewer, "Client.GFXActionViewer") {
    using T = GFXActionViewer;
    MEMBERS(ReloadGFXAction, BattleSceneId, isHeroBattleUnit, isMeleeSoldier, AttackerHeroId, AttackerSoldierId,
            DefenderHeroId, GFXActionId);
    type.base<engine::Component>();
    // The enum is exposed as a plain integer, and under the name "ActionType" rather than that of
    // the field.
    type.property(
        "ActionType", [](const T& self) { return int(self.AttackerAction); },
        [](T& self, int action) { self.AttackerAction = T::ActionType(action); });
}

}  // namespace Client
