#include "cinema/tracks/particle_node.h"

namespace Cinema {

bool ParticlePlayTrackNode::InitComponent() {
    if (!mDependNode) return false;
    particles_ = mDependNode->GetObject().Get<engine::ParticleSystem>();
    return true;
}

// A system that stops emits no more, and its last particles live on by themselves.
void ParticlePlayTrackNode::Apply(const ParticlePlayParamData& value) {
    isDriven_ = value.mPlay && !value.mPause;
    shown_ = std::numeric_limits<float>::infinity();
    if (!particles_) return;
    if (value.mPlay && particles_->IsStopped()) particles_->Play();
    if (value.mPause)
        particles_->Pause();
    else if (!value.mPlay)
        particles_->Stop();
}

// It goes on from where it is, unless the time has run back.
void ParticlePlayTrackNode::SetNodeElapse(float seconds) {
    if (!isDriven_ || !particles_) return;
    const bool isFromStart = seconds < shown_;
    particles_->Simulate(isFromStart ? seconds : seconds - shown_, true, isFromStart);
    shown_ = seconds;
}

}  // namespace Cinema
