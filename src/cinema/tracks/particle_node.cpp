#include "cinema/tracks/particle_node.h"

#include "engine/scene_object.h"

namespace Cinema {

// A stopped system emits no more particles. Those that are left age by the game's clock, not by the cinema's.
void ParticlePlayTrackNode::Apply(const ParticlePlayParamData& value) {
    isDriven_ = value.mPlay && !value.mPause;
    simulatedUntil_ = std::numeric_limits<float>::infinity();
    if (!component_) return;
    if (value.mPlay && component_->IsStopped()) component_->Play();
    if (value.mPause)
        component_->Pause();
    else if (!value.mPlay)
        component_->Stop();
}

// Simulates the time since the last call. Starts from the beginning after a new key or a jump back, and if the system
// was hidden or played in the meantime.
void ParticlePlayTrackNode::SetNodeElapse(float seconds) {
    if (!isDriven_ || !component_) return;
    const auto systems = component_->GetObject().GetAllBelow<engine::ParticleSystem>(true);
    const bool isAsLeft = std::all_of(systems.begin(), systems.end(), [](auto* each) { return each->IsPaused(); });
    const bool isFromStart = seconds < simulatedUntil_ || !isAsLeft;
    component_->Simulate(isFromStart ? seconds : seconds - simulatedUntil_, true, isFromStart);
    simulatedUntil_ = seconds;
}

}  // namespace Cinema
