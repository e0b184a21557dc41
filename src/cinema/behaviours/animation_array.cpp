/*
 * Binds the clips of the list to events named after the object and the clip, and plays them on the
 * component's object. An event only notes the clip and its due time; OnUpdate() starts it when
 * that time has come. There is a single slot for this, so a later event replaces a clip that is
 * still waiting.
 */
#include "cinema/behaviours/animation_array.h"

#include "engine/time.h"

namespace Cinema {

void AnimationArray::Register(CinemaUnit& cinemaUnit) {
    for (size_t i = 0; i < animationList.size(); ++i) {
        auto& clip = animationList[i].animClip;
        if (!clip) continue;
        // The handler keeps an index instead of a pointer to the entry and checks it when called,
        // as the list may have changed since.
        auto start = [self = base::Ref(this), i] {
            if (self && i < self->animationList.size())
                self->pending_ = {i, engine::Time::Now() + self->animationList[i].delaySecond};
        };
        auto& [name, handler] = handlers_.emplace_back(Name() + "_" + clip->Name(), start);
        cinemaUnit.evtNotify.Register(name, handler);
    }
}

void AnimationArray::UnRegister(CinemaUnit& cinemaUnit) {
    for (auto& [name, handler] : std::exchange(handlers_, {})) cinemaUnit.evtNotify.UnRegister(name, handler);
}

void AnimationArray::OnUpdate() {
    if (!pending_ || !engine::Time::HasCome(pending_->due)) return;
    const size_t index = std::exchange(pending_, std::nullopt)->index;
    auto* animation = GetObject().Get<engine::Animation>();
    if (!animation || index >= animationList.size() || !animationList[index].animClip) return;
    const AnimData& next = animationList[index];
    if (next.waitFinished)
        animation->CrossFadeQueued(next.animClip->Name(), next.fadeSecond);
    else
        animation->CrossFade(next.animClip->Name(), next.fadeSecond);
}

DESCRIBE(AnimData, "Cinema.AnimData") {
    MEMBERS(delaySecond, animClip, fadeSecond, waitFinished);
}

DESCRIBE(AnimationArray, "Cinema.AnimationArray") {
    type.base<CinemaBehaviour>();
    MEMBERS(animationList);
}

}  // namespace Cinema
