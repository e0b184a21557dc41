// Plays a particle system in step with the cinema's clock.
#pragma once

#include "cinema/tracks/track_node.h"
#include "engine/particles/particle_system.h"

namespace Cinema {

class ParticlePlayTrackNode final : public ComponentTrackNode<ParticlePlayParamData, engine::ParticleSystem> {
protected:
    void Apply(const ParticlePlayParamData& value) override;
    void SetNodeElapse(float seconds) override;

private:
    // Whether a key of the system itself, or of one between it and this track's, drives it.
    bool FollowsOtherKey(const engine::ParticleSystem& system) const;

    bool isDriven_ = false;  // the cinema's clock advances the system
};

}  // namespace Cinema
