// Plays clips at events of the cinema: "Hero_attack" starts the clip "attack" on the object "Hero".
#pragma once

#include "cinema/behaviours/cinema_behaviour.h"
#include "engine/animation/animation.h"

namespace Cinema {

struct AnimData {
    float delaySecond = 0;
    base::Ref<engine::AnimationClip> animClip;
    float fadeSecond = 0;
    bool waitFinished = false;  // begins when the clips that are playing end
};

class AnimationArray : public CinemaBehaviour {
public:
    std::vector<AnimData> animationList;

protected:
    void OnUpdate() override;
    void Register(CinemaUnit& cinemaUnit) override;
    void UnRegister(CinemaUnit& cinemaUnit) override;

private:
    struct Pending {
        size_t index;
        double due;
    };
    std::optional<Pending> pending_;  // the clip whose event came last
    std::vector<std::pair<std::string, base::Callback<void()>>> handlers_;
};

}  // namespace Cinema
