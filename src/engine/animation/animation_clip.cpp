/*
 * Holds keyed tracks and computes their values at a given time. The constructor refuses tracks
 * without matching keys, which lets Track::At read the first and last key unchecked.
 */
#include "engine/animation/animation_clip.h"

#include "base/describe.h"

namespace engine {

using namespace base;

AnimationClip::AnimationClip(std::vector<Track> tracks, AnimationWrap wrap)
    : wrap(wrap), tracks_(std::make_shared<std::vector<Track>>(std::move(tracks))) {
    for (const Track& track : *tracks_) {
        if (track.times.empty() || track.times.size() != track.values.size())
            throw std::invalid_argument("An animation of " + track.path + " has " + std::to_string(track.times.size()) +
                                        " times and " + std::to_string(track.values.size()) + " values");
        // Times ascend, so a track's last key is its end; the longest track sets the clip's
        // length.
        length_ = std::max(length_, track.times.back());
    }
}

Vector4 AnimationClip::Track::At(float time) const {
    const size_t next = size_t(std::upper_bound(times.begin(), times.end(), time) - times.begin());
    if (next == 0) return values.front();
    if (next == times.size()) return values.back();
    const Vector4 &from = values[next - 1], &to = values[next];
    // With keys at 0, 1 and 3, time 2 falls between the last two and t is 0.5. upper_bound finds a
    // key strictly later than time, so the divisor is never 0.
    const float t = (time - times[next - 1]) / (times[next] - times[next - 1]);
    // A quaternion and its negative are the same rotation. The sign selects the shorter way between the two keys.
    const float sign = target == Target::Rotation && dot(from, to) < 0 ? -1.0f : 1.0f;
    // A rotation mixed this way is in general shorter than unit length; it isn't normalized here.
    return from * (1 - t) + to * (sign * t);
}

DESCRIBE(AnimationWrap, "AnimationWrap") {
    VALUES(Once, Loop, ClampForever);
}

DESCRIBE(AnimationClip, "AnimationClip") {
    type.base<Asset>();
    type.property("length", &AnimationClip::Length).field("wrapMode", &AnimationClip::wrap);
}

}  // namespace engine
