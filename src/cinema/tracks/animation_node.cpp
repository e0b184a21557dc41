/*
 * Starts the clip that a key names, then sets the clip's time by hand. Apply() starts or queues
 * the clip, and SetNodeElapse() works out its position from the seconds since the key. Both share
 * `playing_`, the last key's value, and `waited_`, the time spent in the queue.
 */
#include "cinema/tracks/animation_node.h"

#include "base/format.h"
#include "cinema/cinema_unit.h"

namespace Cinema {

using namespace base;

bool AnimationPlayTrackNode::Init(CinemaUnit& cinemaUnit, std::shared_ptr<TrackData> data) {
    if (TrackNode::Init(cinemaUnit, std::move(data))) return true;
    log::Info("动作初始化False");
    return false;
}

void AnimationPlayTrackNode::Fini() {
    if (component_) component_->Stop();
}

// The clip's own speed is 0: SetNodeElapse() advances it by the cinema's clock. If the clip waits for the previous one,
// that one gets its speed back, or it would never end.
void AnimationPlayTrackNode::Apply(const AnimationPlayParamData& value) {
    const AnimationPlayParamData before = std::exchange(playing_, value);
    waited_ = 0;
    if (!component_) return log::Info("丢失动作播放 : " + value.mAnimClipName);
    auto state = component_->State(value.mAnimClipName);
    if (!state) return;
    if (value.mWaitOther)
        if (auto last = component_->State(before.mAnimClipName)) last->speed = before.mSpeed;
    state->time = value.mStartTime;
    state->speed = 0;
    if (value.mWaitOther)
        component_->CrossFadeQueued(value.mAnimClipName, value.mFadeLength);
    else
        component_->CrossFade(value.mAnimClipName, value.mFadeLength);
}

void AnimationPlayTrackNode::SetNodeElapse(float seconds) {
    auto state = component_ ? component_->State(playing_.mAnimClipName) : nullptr;
    if (!state) return;
    // While the clip is queued, its time stays at mStartTime. If it begins 0.8 seconds after the
    // key, then 2 seconds after the key, at speed 1, it is 1.2 seconds past mStartTime.
    if (playing_.mWaitOther && !component_->IsPlaying(playing_.mAnimClipName)) waited_ = seconds;
    const float time = playing_.mStartTime + playing_.mSpeed * (seconds - waited_);
    const float length = state->Length();
    if (state->wrapMode != engine::AnimationWrap::Loop) {
        state->time = std::min(time, length);
        return;
    }
    // Loops are wrapped in whole milliseconds: at 4 s, a clip of 1.5 s gives 4000 mod 1500 = 1000,
    // so 1 s. With a length of 0, fmod() would return NaN.
    const float lengthMs = std::trunc(length * 1000);
    if (lengthMs <= 0)
        log::Error(
            Format("animation state lenth error:{0} {1} {2}", mCinemaUnit->ResName(), playing_.mAnimClipName, length));
    else
        state->time = length < time ? std::fmod(std::trunc(time * 1000), lengthMs) / 1000 : time;
}

}  // namespace Cinema
