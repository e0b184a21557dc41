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
    bool HasOwnKey(const engine::ParticleSystem& system) const;

    bool isDriven_ = false;  // the cinema's clock advances the system
};

}  // namespace Cinema
