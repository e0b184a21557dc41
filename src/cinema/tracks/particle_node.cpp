#include "cinema/tracks/particle_node.h"

#include "cinema/cinema_unit.h"
#include "engine/scene_object.h"

namespace Cinema {

// A stopped system emits no more particles. Those that are left age by the game's clock, not by the cinema's.
void ParticlePlayTrackNode::Apply(const ParticlePlayParamData& value) {
    isDriven_ = value.mPlay && !value.mPause;
    if (!component_) return;
    if (value.mPlay && component_->IsStopped()) component_->Play();
    if (value.mPause)
        component_->Pause();
    else if (!value.mPlay)
        component_->Stop();
}

// Shows the system, and all below it, as they are so many seconds after their start. Those that are on the way there go
// on; those that are further, or were hidden or played in the meantime, start from the beginning. Those that follow
// a key of their own are left alone, with all below them.
void ParticlePlayTrackNode::SetNodeElapse(float seconds) {
    constexpr float ROUNDING = 1e-3f;
    if (!isDriven_ || !component_) return;
    for (auto* each : component_->GetObject().GetAllBelow<engine::ParticleSystem>(true)) {
        if (FollowsOtherKey(*each)) continue;
        const float missing = seconds - each->Elapsed();
        const bool isFromStart = missing < -ROUNDING || !each->IsPaused();
        each->Simulate(isFromStart ? seconds : missing, false, isFromStart);
    }
}

bool ParticlePlayTrackNode::FollowsOtherKey(const engine::ParticleSystem& system) const {
    const engine::Transform& top = component_->GetTransform();
    for (const engine::Transform* at = &system.GetTransform(); at != &top; at = at->Parent()) {
        const TrackNode* other = mCinemaUnit->FindTrackNode(*at, mData->ComponentName(), mData->MethodName());
        if (other && other->HasAppliedKey()) return true;
    }
    return false;
}

}  // namespace Cinema
