// Plays the clips of an object's animation by the cinema's clock.
#pragma once

#include "cinema/tracks/track_node.h"
#include "engine/animation/animation.h"

namespace Cinema {

class AnimationPlayTrackNode final : public TrackNodeOf<AnimationPlayParamData> {
public:
    bool Init(CinemaUnit& cinemaUnit, std::shared_ptr<TrackData> data) override;
    void Fini() override;

protected:
    bool InitComponent() override;
    void Apply(const AnimationPlayParamData& value) override;
    void SetNodeElapse(float seconds) override;

private:
    base::Ref<engine::Animation> animation_;
    AnimationPlayParamData playing_;
};

}  // namespace Cinema
