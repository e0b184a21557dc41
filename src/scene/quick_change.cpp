/*
 * Runs the time-lapse in three timed phases: In, Tick and Out. Start requests the settings; Update
 * waits for them and has Begin take a snapshot of the game's lighting. From then on each Update
 * advances the sun and the hour, gets the colours for that hour from PairAt, and blends them with
 * the snapshot by a weight that rises to 1, stays there and falls back to 0. Stop then releases
 * the settings.
 */
#include "scene/quick_change.h"

#include "engine/time.h"
#include "engine/transform.h"
#include "scene/take_over.h"
#include "scene/world_scene_render_param.h"

using namespace base;
using Framework::ResourceManager;

QuickChangePair QuickChangePair::Lerp(const QuickChangePair& left, const QuickChangePair& right, float rate) {
    auto blend = [&](auto member) { return base::Lerp(left.*member, right.*member, rate); };
    return {blend(&QuickChangePair::hour),        blend(&QuickChangePair::SkyColor),
            blend(&QuickChangePair::GroundColor), blend(&QuickChangePair::DLColor),
            blend(&QuickChangePair::DLIntensity), blend(&QuickChangePair::FogColor)};
}

// With entries at 6 and 18, hour 9 gets the weight 3 / 12 = 0.25, while hours 3 and 20 match no
// pair and get the entry at 6. The modulo pairs the last entry with the first, so a single entry
// can match its own hour; the length is then 0, and the weight 1 avoids a division by zero.
QuickChangePair QuickChangeRenderParams::PairAt(float hour, const QuickChangePair& none) const {
    const auto& keys = quickChangePair;
    for (size_t i = 0; i < keys.size(); ++i) {
        const QuickChangePair &left = keys[i], &right = keys[(i + 1) % keys.size()];
        if (left.hour > hour || right.hour < hour) continue;
        float length = right.hour - left.hour;
        return QuickChangePair::Lerp(left, right, length == 0 ? 1 : (hour - left.hour) / length);
    }
    return keys.empty() ? none : keys[0];
}

void QuickChangeRenderStateMachine::Start() {
    if (InMachine()) return;
    // Set before the settings have loaded, so that a second Start in the meantime does nothing.
    state_ = State::In;
    durationTime_ = 0;
    resource_ = ResourceManager::Instance().LoadAsync(QuickChangeRenderParamsPath);
}

void QuickChangeRenderStateMachine::Stop() {
    ResourceManager::Instance().Unload(resource_);
    resource_ = nullptr;
    params_ = nullptr;
    state_ = State::None;
}

void QuickChangeRenderStateMachine::Begin(WorldSceneRenderParam& world) {
    params_ = dynamic_cast<QuickChangeRenderParams*>(resource_->Asset());
    if (!params_) {
        log::Warning(std::string("Failed to Find Resource at: ") + QuickChangeRenderParamsPath);
        return Stop();
    }
    // Comes before the snapshot, so that the rotation read from the light below includes what this
    // call changes.
    world.Apply();
    const LightParam& shown = world.Shown();
    currenthour_ = float(WorldSceneRenderParam::CurrentTimeOfDay().TotalSeconds() / 3600);
    engine::Light* light = light_.Find();
    gameLightRotation_ = light ? light->GetTransform().Euler() : Vector3(0);
    gamePair_ = {currenthour_,
                 shown.ambientLight.SkyColor,
                 shown.ambientLight.GroundColor,
                 shown.directLight.DLColor,
                 shown.directLight.DLIntensity,
                 shown.fog.FogColor};
}

void QuickChangeRenderStateMachine::Update(WorldSceneRenderParam& world) {
    if (!params_ && resource_ && resource_->IsValid()) Begin(world);
    if (!params_) return;

    const float delta = engine::Time::Delta();
    durationTime_ += delta;
    const float length = state_ == State::In     ? params_->quickInTime
                         : state_ == State::Tick ? params_->quickTickTime
                                                 : params_->quickOutTime;
    // A phase of length 0 fails the comparison and counts as complete, without a division by zero.
    // Half-way through In, the weight is 0.5 * 0.5 = 0.25; half-way through Out, it is 0.75.
    const float progress = durationTime_ < length ? durationTime_ / length : 1;
    // The weight of the effect against the lighting of the game, from 0 to 1.
    const float share = state_ == State::In ? progress * progress : state_ == State::Tick ? 1 : 1 - progress * progress;

    gameLightRotation_.y += delta * params_->lightRotateSpeedY();
    if (engine::Light* light = light_.Find()) {
        // Works on a copy, because the x angle in gameLightRotation_ must remain the blend's
        // starting point.
        Vector3 rotation = gameLightRotation_;
        rotation.x = Lerp(rotation.x, params_->lightRotateTargetX, share);
        light->GetTransform().SetEuler(rotation);
    }
    currenthour_ += delta * params_->hourSpeed();
    if (currenthour_ > 24) currenthour_ -= 24;
    ApplyPair(QuickChangePair::Lerp(gamePair_, params_->PairAt(currenthour_, gamePair_), share));

    // The phase changes only after a frame with progress 1 has been applied, so Out ends on weight
    // 0, with the colours of the snapshot.
    if (durationTime_ < length) return;
    durationTime_ = 0;
    if (state_ == State::Out) return Stop();
    state_ = state_ == State::In ? State::Tick : State::Out;
}

// Leaves the ambient mode and the fog's mode and distances as they are.
void QuickChangeRenderStateMachine::ApplyPair(const QuickChangePair& pair) {
    auto& settings = engine::RenderSettings::Get();
    const TakeOver& taken = TakeOver::Get();
    if (!taken.Has(ClientPart::Ambient)) {
        settings.ambientSkyColor = pair.SkyColor;
        settings.ambientGroundColor = pair.GroundColor;
    }
    if (!taken.Has(ClientPart::Fog)) settings.fogColor = pair.FogColor;
    if (engine::Light* light = light_.Find()) {
        light->color = pair.DLColor;
        light->intensity = pair.DLIntensity;
    }
}

DESCRIBE(QuickChangePair, "QuickChangePair") {
    MEMBERS(hour, SkyColor, GroundColor, DLColor, DLIntensity, FogColor);
}
DESCRIBE(QuickChangeRenderParams, "QuickChangeRenderParams") {
    type.base<engine::Asset>();
    MEMBERS(lightRotateTargetX, quickRoundTimes, quickInTime, quickTickTime, quickOutTime, quickChangePair);
}
