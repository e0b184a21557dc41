// Plays an object's animation clips in step with the cinema's clock.
#pragma once

#include "cinema/tracks/track_node.h"
#include "engine/animation/animation.h"

namespace Cinema {

class AnimationPlayTrackNode final : public ComponentTrackNode<AnimationPlayParamData, engine::Animation> {
public:
    bool Init(CinemaUnit& cinemaUnit, std::shared_ptr<TrackData> data) override;
    void Fini() override;

protected:
    void Apply(const AnimationPlayParamData& value) override;
    void SetNodeElapse(float seconds) override;

private:
    AnimationPlayParamData playing_;
    float waited_ = 0;  // seconds from the key until its clip began
};

}  // namespace Cinema
