/*
 * Runs three timed effects that an action may start on a unit: darkening the screen, scaling the
 * unit and hiding it. Each manager serves one unit at a time and rejects a new Begin with an error
 * while it runs. Black screen and scaling pass through fade-in, hold and fade-out, whereas hiding
 * has a single phase. GFXActionManager::Update ticks them, and the Reset methods end an effect and
 * restore its unit.
 */
#include "battle/gfx/unit_effects.h"

#include "base/format.h"
#include "battle/config.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/renderer.h"
#include "framework/helpers/extensions.h"

namespace Client::GFXProcessor::GFXAction {

using namespace base;
using Framework::Space;

enum Phase : size_t { FADE_IN, HOLD, FADE_OUT };

// A fade takes at least SHORTEST, because UnitEffect::Ends never reports the end of a phase of 0 seconds.
static float FadeTime(float wanted, float GameConfiguration::BattleConstConfig::*usual) {
    constexpr float SHORTEST = 0.001f;
    const auto* config = ConfigDataManager::Instance().BattleConstConfigRef.get();
    // For example, a wanted 0.3 stays 0.3, and 0 becomes the configured time; without a
    // configuration, 0 becomes 0.001.
    return std::max(wanted > 0 || !config ? wanted : config->*usual, SHORTEST);
}

// Black screen

static constexpr float DARKEST = 100 / 255.0f;
static constexpr const char* CAMERA = "CameraForBlackScreen";
static constexpr const char* PLANE = "PlaneForBlackScreen";
static constexpr const char* UI_PLANE = "PlaneUIForBlackScreen";

void BattleBlackScreenManager::Begin(const UnitRef& battleUnit, const KeyFrameRef& blackScreenKeyFrame) {
    // FindObjects uses the main camera without a check, so it is tested here.
    if (!battleUnit || !blackScreenKeyFrame || !engine::Camera::Main()) return;
    if (IsRunning()) return log::Error("战斗黑屏效果正在运行，请检查配置!");
    if (!FindObjects())
        return log::Error(Format("{0}, {1} or {2} was not found below the main camera: no black screen in this battle",
                                 CAMERA, PLANE, UI_PLANE));
    Start(battleUnit, blackScreenKeyFrame,
          FadeTime(blackScreenKeyFrame->FadeInTime, &GameConfiguration::BattleConstConfig::BlackScreenFadeInTime));
    // The plane is made clear before it is switched on, so that no darkness left from an earlier
    // use shows.
    Show(0);
    SetActive(true);
}

bool BattleBlackScreenManager::FindObjects() {
    auto& main = engine::Camera::Main()->GetTransform();
    auto find = [&](Ref<engine::Transform>& object, const char* name) {
        // Keeps what an earlier Begin has found and searches just for the rest.
        if (!object) object = Framework::ExtendedTransform::DeepFindEx(&main, name);
    };
    find(camera_, CAMERA);
    find(plane_, PLANE);
    find(uiPlane_, UI_PLANE);
    auto* renderer = plane_ ? plane_->GetObject().Get<engine::MeshRenderer>() : nullptr;
    if (!material_ && renderer) material_ = renderer->OwnMaterial();
    return camera_ && plane_ && uiPlane_ && material_;
}

void BattleBlackScreenManager::Show(float alpha) {
    if (material_) material_->SetColor("_Color", {0, 0, 0, alpha});
}

void BattleBlackScreenManager::SetActive(bool active) {
    for (auto& object : {camera_, plane_, uiPlane_})
        if (object) object->GetObject().SetActive(active);
}

void BattleBlackScreenManager::Tick(float deltaTime) {
    if (!IsRunning()) return;
    if (Ends(FADE_IN, deltaTime)) {
        // Sets the full darkness, as the last partial step may have stopped short of it.
        Show(DARKEST);
        // GFXAction::Fire passes on only records with a DurationTime above 0; a hold of 0 seconds
        // would not be seen to end.
        BeginPhase(HOLD, keyFrame_->DurationTime);
        const int inFront = engine::SceneObject::LayerByName("BattleUnitForBlackScreen");
        if (inFront >= 0) unit_->SetBlackScreenLayer(inFront, keyFrame_->IsSoldiersHighlight);
    } else if (IsIn(FADE_IN)) {
        // Halfway through the fade, this gives an alpha of 50 / 255, or about 0.2.
        Show(DARKEST * PartOf(FADE_IN));
    }
    // These are separate checks rather than else branches, so a phase that begins in this Tick is
    // already tested in the same Tick.
    if (Ends(HOLD, deltaTime))
        BeginPhase(FADE_OUT,
                   FadeTime(keyFrame_->FadeOutTime, &GameConfiguration::BattleConstConfig::BlackScreenFadeOutTime));
    if (Ends(FADE_OUT, deltaTime))
        ResetBlackScreen();
    else if (IsIn(FADE_OUT))
        Show(DARKEST * (1 - PartOf(FADE_OUT)));
}

void BattleBlackScreenManager::ResetBlackScreen() {
    Show(0);
    SetActive(false);
    if (const UnitRef unit = Finish()) unit->ResetBlackScreenLayer();
}

// Scale

void BattleUnitScaleManager::Begin(const UnitRef& battleUnit, const KeyFrameRef& battleUnitScaleKeyFrame) {
    if (!battleUnit || !battleUnitScaleKeyFrame) return;
    // This check must precede the line that stores the scale: during a running effect, the changed
    // size would be saved as the original one.
    if (IsRunning()) return log::Error("战斗单位缩放效果正在运行，请检查配置!");
    const float seconds =
        FadeTime(battleUnitScaleKeyFrame->FadeInTime, &GameConfiguration::BattleConstConfig::BattleUnitScaleFadeInTime);
    orgBattleUnitScale_ = battleUnit->GetScale(Space::Self);
    // The factor applies to the unit's own scale: 2 with a ScaleFactor of 1.5 becomes 3. ScaleTo
    // gets the same time as the phase, so both end together.
    battleUnit->ScaleTo(orgBattleUnitScale_ * battleUnitScaleKeyFrame->ScaleFactor, seconds);
    Start(battleUnit, battleUnitScaleKeyFrame, seconds);
}

void BattleUnitScaleManager::Tick(float deltaTime) {
    if (!IsRunning()) return;
    if (Ends(FADE_IN, deltaTime)) {
        // Sets the exact scale, in case ScaleTo has not quite reached it.
        unit_->SetScale(orgBattleUnitScale_ * keyFrame_->ScaleFactor, Space::Self);
        BeginPhase(HOLD, keyFrame_->DurationTime);
    }
    if (Ends(HOLD, deltaTime)) {
        const float seconds =
            FadeTime(keyFrame_->FadeOutTime, &GameConfiguration::BattleConstConfig::BattleUnitScaleFadeOutTime);
        unit_->ScaleTo(orgBattleUnitScale_, seconds);
        BeginPhase(FADE_OUT, seconds);
    }
    if (Ends(FADE_OUT, deltaTime)) ResetBattleUnitScale();
}

void BattleUnitScaleManager::ResetBattleUnitScale() {
    // Uses the stored scale, so a reset in the middle of a fade also leaves the unit at its
    // original size.
    if (const UnitRef unit = Finish()) unit->SetScale(orgBattleUnitScale_, Space::Self);
}

// Hiding

void BattleUnitHideManager::Begin(const UnitRef& battleUnit, const KeyFrameRef& battleUnitHideKeyFrame) {
    if (!battleUnit || !battleUnitHideKeyFrame) return;
    if (IsRunning()) return log::Error("战斗单位隐藏效果正在运行，请检查配置!");
    Start(battleUnit, battleUnitHideKeyFrame, battleUnitHideKeyFrame->DurationTime);
    battleUnit->HideBattleUnit(battleUnitHideKeyFrame->IsSoldiersHide);
}

void BattleUnitHideManager::Tick(float deltaTime) {
    // Phase 0 is the one that Start began, and it lasts for the record's DurationTime.
    if (IsRunning() && Ends(0, deltaTime)) ResetBattleUnitHide();
}

void BattleUnitHideManager::ResetBattleUnitHide() {
    if (const UnitRef unit = Finish()) unit->ShowBattleUnit();
}

}  // namespace Client::GFXProcessor::GFXAction
