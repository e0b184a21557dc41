#include "cinema/tracks/particle_node.h"

#include "engine/scene_object.h"

namespace Cinema {

// A system that stops emits no more, and its last particles live on by themselves.
void ParticlePlayTrackNode::Apply(const ParticlePlayParamData& value) {
    isDriven_ = value.mPlay && !value.mPause;
    shown_ = std::numeric_limits<float>::infinity();
    if (!component_) return;
    if (value.mPlay && component_->IsStopped()) component_->Play();
    if (value.mPause)
        component_->Pause();
    else if (!value.mPlay)
        component_->Stop();
}

// It goes on from where the last time has left it, unless that was later, or somebody has hidden or played it since.
void ParticlePlayTrackNode::SetNodeElapse(float seconds) {
    if (!isDriven_ || !component_) return;
    const auto systems = component_->GetObject().GetAllBelow<engine::ParticleSystem>(true);
    const bool isAsLeft = std::all_of(systems.begin(), systems.end(), [](auto* each) { return each->IsPaused(); });
    const bool isFromStart = seconds < shown_ || !isAsLeft;
    component_->Simulate(isFromStart ? seconds : seconds - shown_, true, isFromStart);
    shown_ = seconds;
}

}  // namespace Cinema
