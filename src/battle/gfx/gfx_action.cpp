/*
 * Plays the records of an effect action when their StartTime comes. The constructor sorts them
 * into one track for each kind and works out how long the action lasts. Play restarts the tracks,
 * Tick moves the timer on, and Fire hands what is due to sub-casters, sound players, the camera,
 * the unit or the managers in unit_effects. When the timer runs out, Stop ends the tracks and the
 * sounds, while sub-casters go on by themselves. GFXActionManager ticks the actions and drops
 * those that have ended.
 */
#include "battle/gfx/gfx_action.h"

#include "audio/audio_source_manager.h"
#include "battle/battle_speed.h"
#include "battle/gfx/cast_template.h"
#include "battle/gfx/sub_caster.h"
#include "battle/gfx/unit_effects.h"
#include "config/config_data_manager.h"
#include "engine/graphics/camera.h"
#include "engine/time.h"
#include "framework/console_text.h"
#include "framework/scene/camera_shake.h"

namespace Client::GFXProcessor::GFXAction {

using namespace base;
using namespace GameConfiguration;
using Framework::Space;
using Framework::ConsoleText::FormatMessage;

static SFXSoundController& Sounds() {
    return AudioSourceManager::Instance().SFXSoundController;
}

GFXAction::GFXAction(int gfxActionId, std::shared_ptr<UnitBase> unit, GFXCasts casts)
    : template_(ConfigDataManager::Instance().GetGFXActionTemplate(gfxActionId)),
      unit_(std::move(unit)),
      casts_(std::make_shared<const GFXCasts>(std::move(casts))),
      effectiveTimer_(0) {
    if (!template_) {
        log::Error(FormatMessage("GFXActionId {0} is invalid !!!", gfxActionId));
        return;
    }
    List<Shared<GFXCastTemplate>> castTemplates;
    for (int id : template_->GFXCastIds) {
        if (Shared<GFXCastTemplate> cast(ConfigDataManager::Instance().GetGFXCastTemplate(id)); cast)
            castTemplates.push_back(cast);
        else
            log::Error(FormatMessage("找不到 id = {0} 的GFXCastTemplate，请检查配置!", id));
    }
    TrackOf<GFXCastTemplate>().Set(castTemplates);
    // Goes through the track and not castTemplates, because the track is sorted and the index of a
    // hit must follow the time. With casts at 0.5, 0.2 and 0.9 s, of which the last two have a
    // HitEffect, hits_ holds those at 0.2 and 0.9. The track keeps the records that these pointers
    // refer to.
    for (auto& cast : TrackOf<GFXCastTemplate>().Items())
        if (IsPresent(cast->HitEffect)) hits_.push_back(cast.get());
    TrackOf<SFXKeyFrame>().Set(template_->SFXKeyFrames);
    TrackOf<CameraShakeKeyFrame>().Set(template_->CameraShakeKeyFrames);
    TrackOf<FrameChangeKeyFrame>().Set(template_->FrameChangeKeyFrames);
    TrackOf<BlackScreenKeyFrame>().Set(template_->BlackScreenKeyFrames);
    TrackOf<BattleUnitScaleKeyFrame>().Set(template_->BattleUnitScaleKeyFrames);
    TrackOf<BattleUnitHideKeyFrame>().Set(template_->BattleUnitHideKeyFrames);
    // Needs the filled tracks, so it comes last. The timer now has time left, which keeps
    // CanDestroy false until the action has been played and has ended.
    effectiveTimer_.Redefine(CalcEffectiveTime());
}

// Seconds from the start of a cast to the end of its last effect.
static float DurationOf(const GFXCastTemplate& cast) {
    auto timeOf = [](const Shared<GFXEffectData>& effect) {
        return IsPresent(effect) ? effect->EffectiveTime + effect->DisapperTime : std::optional<float>();
    };
    // A flight of 1.5 s that fades for 0.5 s, with a HitEffect of 1.2 s and a HitAttachEffect of
    // 0.8 s, gives 1.5 + 0.5 + 1.2 = 3.2 s. A CastEffect of 2.5 s runs beside it and changes
    // nothing.
    float duration = FlightOrAreaTime(cast);
    if (HasFlyEffect(cast)) duration += cast.FlyEffect->DisapperTime;
    if (HasMomentAOEEffect(cast)) duration += cast.MomentAOEEffect->DisapperTime;
    const auto hit = std::max(timeOf(cast.HitEffect), timeOf(cast.HitAttachEffect));  // an empty optional is smallest
    duration += hit.value_or(0);
    if (!IsPresent(cast.CastEffect)) return duration;
    return std::max(duration, std::max(0.0f, cast.CastEffect->EffectiveTime) + cast.CastEffect->DisapperTime);
}

float GFXAction::CalcEffectiveTime() {
    constexpr float WITHOUT_ANYTHING = 5, RESERVE = 1;
    const float latest = std::apply([](auto&... track) { return std::max({0.0f, track.LatestStart()...}); }, tracks_);
    float longest = 0;
    for (auto& cast : TrackOf<GFXCastTemplate>().Items()) longest = std::max(longest, DurationOf(*cast));
    // This is an upper bound, as the latest record need not be the longest cast: with a cast of 3
    // s at 0 and one of 1 s at 2, the result is 2 + 3 + 1 = 6 s, though both end after 3 s. The
    // other tracks count with their StartTime but not with their durations.
    return latest + longest == 0 ? WITHOUT_ANYTHING : latest + longest + RESERVE;
}

void GFXAction::Play(float speed) {
    if (isPlaying_ || !template_) return;
    GFXActionSpeed = speed;
    effectiveTimer_.Reset();
    isPlaying_ = true;
    std::apply([](auto&... track) { (track.Restart(), ...); }, tracks_);
    // Plays records with a StartTime of 0 at once instead of in the next Tick. The flag and the
    // tracks must be set before, since a callback may stop the action.
    Fire();
}

void GFXAction::Tick(float deltaTime) {
    const float step = GFXActionSpeed * deltaTime;
    if (isPlaying_) {
        effectiveTimer_.Increase(step);
        // Comes before the check for the end, so that a long step still plays what fell due within
        // it.
        Fire();
        if (effectiveTimer_.IsExceed()) Stop();
    }
    TickSounds(step);
}

void GFXAction::Stop() {
    // A second call does nothing, so Tick may call Stop even if a callback in Fire has already
    // done so.
    if (!std::exchange(isPlaying_, false)) return;
    effectiveTimer_.Exceed();
    GFXActionSpeed = 1;
    std::apply([](auto&... track) { (track.End(), ...); }, tracks_);
    for (auto& player : std::exchange(soundPlayers_, {})) Sounds().DestroySFXSoundPlayer(*player);
}

// Plays everything in the tracks that is due. Nothing is missed, because the action ends after the latest StartTime.
void GFXAction::Fire() {
    const float now = effectiveTimer_.Current();
    TrackOf<GFXCastTemplate>().Fire(now, [&](auto& cast) { PlayGFXCast(cast); });
    const auto unit = unit_;
    if (!unit) return;
    TrackOf<SFXKeyFrame>().Fire(now, [&](auto& keyFrame) { PlaySFX(*keyFrame); });
    TrackOf<CameraShakeKeyFrame>().Fire(now, [](auto& keyFrame) {
        auto* camera = engine::Camera::Main();
        // The track has moved past the record by now, so a shake that is skipped here is not made
        // up later.
        if (keyFrame->NumberOfShakes < 1 || GFXActionManager::Instance().DisableCameraShake || !camera) return;
        Framework::MBCameraShake::Begin(
            camera->GetObject(), 0,
            {keyFrame->NumberOfShakes, keyFrame->EShakeAmount(), keyFrame->ERotationAmount(), keyFrame->Distance,
             keyFrame->Speed, keyFrame->Decay, keyFrame->IgnoreTimeScale});
    });
    TrackOf<FrameChangeKeyFrame>().Fire(now, [&](auto& keyFrame) {
        if (keyFrame->DurationTime > 0) unit->FrameChange(keyFrame->TimeScale, keyFrame->DurationTime);
    });
    TrackOf<BlackScreenKeyFrame>().Fire(now, [&](auto& keyFrame) {
        if (keyFrame->DurationTime > 0) BattleBlackScreenManager::Instance().Begin(unit, keyFrame);
    });
    TrackOf<BattleUnitScaleKeyFrame>().Fire(now, [&](auto& keyFrame) {
        if (keyFrame->DurationTime > 0) BattleUnitScaleManager::Instance().Begin(unit, keyFrame);
    });
    TrackOf<BattleUnitHideKeyFrame>().Fire(now, [&](auto& keyFrame) {
        if (keyFrame->DurationTime > 0) BattleUnitHideManager::Instance().Begin(unit, keyFrame);
    });
}

// Makes one sub-caster for the first receiver or, with ReachAll, one for each.
void GFXAction::PlayGFXCast(const Shared<GFXCastTemplate>& cast) {
    if (!unit_) return;
    // With three receivers this gives 1, or 3 with ReachAll; with none it gives 0, and the cast
    // shows nothing.
    const size_t count = std::min(casts_->Receivers.size(), casts_->ReachAll ? SIZE_MAX : 1);
    for (size_t i = 0; i < count; ++i) {
        auto caster =
            GFXCaster::GFXSubCasterManager::Instance().CreateCaster(cast, unit_, casts_->Receivers[i], casts_);
        // The start of the flight and the hit numbers must be set before CastGFX, which sets the
        // state machine going.
        caster->FixRelativeTransform(unit_->GetDynamicPosition(Space::World), unit_->GetDynamicRotation(Space::World));
        caster->MultiStepAttackCount = int(hits_.size());
        caster->MultiStepAttackIndex = HitIndexOf(*cast);
        caster->CastGFX(GFXActionSpeed);
    }
}

int GFXAction::HitIndexOf(const GFXCastTemplate& cast) const {
    const auto found = std::find(hits_.begin(), hits_.end(), &cast);
    return found == hits_.end() ? -1 : int(found - hits_.begin());
}

void GFXAction::PlaySFX(const SFXKeyFrame& keyFrame) {
    if (keyFrame.AudioClipPath.empty()) return;
    auto player = std::make_shared<SFXSoundPlayer>(keyFrame);
    Sounds().AddSFXSoundPlayer(*player);
    player->Load();
    player->Play();
    // unit_ is not null here, because Fire returns before the sounds if there is no unit.
    unit_->AttachChild(player.get());
    soundPlayers_.push_back(std::move(player));
}

void GFXAction::TickSounds(float deltaTime) {
    for (auto& player : soundPlayers_) {
        player->Tick(deltaTime);
        if (player->IsPlayEnded()) Sounds().DestroySFXSoundPlayer(*player);
    }
    std::erase_if(soundPlayers_, [](auto& player) { return player->IsDestroyed(); });
}

// GFXActionManager

GFXActionRef GFXActionManager::CreateGFXAction(int gfxActionID, std::shared_ptr<UnitBase> unit, GFXCasts casts) {
    return gfxActions_.emplace_back(std::make_shared<GFXAction>(gfxActionID, std::move(unit), std::move(casts)));
}

void GFXActionManager::DestroyGFXAction(const GFXActionRef& gfxAction) {
    if (!gfxAction) return;
    gfxAction->Stop();
    // Compares with a copy, since gfxAction may refer to an element of the list that is being
    // erased from.
    std::erase(gfxActions_, GFXActionRef(gfxAction));
}

void GFXActionManager::DestroyAllGFXAction() {
    for (auto& action : std::exchange(gfxActions_, {})) action->Stop();
}

void GFXActionManager::Update() {
    const float step = engine::Time::Delta() * Speed;
    // An action may create others, which take part in this frame, or destroy some.
    for (size_t i = 0; i < gfxActions_.size(); ++i) {
        const GFXActionRef action = gfxActions_[i];
        action->Tick(step);
    }
    std::erase_if(gfxActions_, [](auto& action) { return action->CanDestroy(); });
    // These come after the actions, so an effect that begins in this frame also gets this frame's
    // step.
    BattleBlackScreenManager::Instance().Tick(step);
    BattleUnitScaleManager::Instance().Tick(step);
    Battle::BattleFrameChangeManager::Instance().Update(Speed);
    BattleUnitHideManager::Instance().Tick(step);
}

}  // namespace Client::GFXProcessor::GFXAction
