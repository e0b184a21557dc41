/*
 * Finds the object that a track works on, and calls the derived node as the cinema moves through
 * the keys. Init() comes first; then Update() runs with the current frame. It keeps the segment
 * between two keys in `segment_` and searches again only when the frame leaves it or the track has
 * changed. OnEnter() applies the key's value, and OnTick() passes on interpolated values and the
 * time since the key.
 */
#include "cinema/tracks/track_node.h"

#include "cinema/cinema_unit.h"

namespace Cinema {

using engine::Transform;

bool TrackNode::Init(CinemaUnit& cinemaUnit, std::shared_ptr<TrackData> data) {
    mCinemaUnit = &cinemaUnit;
    mData = std::move(data);
    segment_ = {};
    // Checked here, since ReflectNode::SetBetween() later casts the values without a check.
    for (auto& key : mData->mFrameList)
        if (!Accepts(*key->mParamData)) return false;
    if (const ActorNode* actor = cinemaUnit.FindActor(mData->ActorName())) {
        std::string path = mData->ActorPath();
        Transform* node = actor->GetTransform();
        mDependNode = node && !path.empty() ? node->Find(path) : node;
    }
    originNode_ = mDependNode;
    return mDependNode && InitComponent();
}

bool TrackNode::Bind(Transform* target) {
    // The original node is hidden while another plays its part. `originNode_` keeps it for
    // UnBind().
    if (originNode_) originNode_->GetObject().SetActive(false);
    mDependNode = target;
    return InitComponent();
}

bool TrackNode::UnBind() {
    mDependNode = originNode_;
    if (mDependNode) mDependNode->GetObject().SetActive(true);
    return InitComponent();
}

bool TrackNode::InActor(const Transform& actor) const {
    const Transform* root = mCinemaUnit->Root();
    for (const Transform* at = mDependNode.Get(); at && at != root; at = at->Parent()) {
        if (at == &actor) return true;
        // What hangs on a mount node doesn't count as part of the actor that carries it.
        if (at->Parent() && at->Parent()->Name() == CinemaUnit::MOUNT_NODE) return false;
    }
    return false;
}

void TrackNode::RenameActor(const Transform& actor, const std::string& name) {
    std::string path;
    for (const Transform* at = mDependNode.Get(); at; at = at->Parent()) {
        if (at == &actor) {
            // For arm/hand below the actor, `path` is now "/arm/hand", so the name Foe gives
            // "Foe/arm/hand".
            mData->mNamePath = name + path;
            return;
        }
        path = "/" + at->Name() + path;
    }
}

// Playing

void TrackNode::EndPlay() {
    segment_ = {};
    segmentBegan_ = 0;
}

void TrackNode::Update(int32_t frameIdx, float modTime, float lifeTime) {
    if (mData->isDirty) {
        mData->isDirty = false;
        segment_ = {};
    }
    if (frameIdx < segment_.begin || frameIdx >= segment_.end) {
        segment_ = FindSegment(frameIdx);
        if (segment_.from) OnEnter(frameIdx, modTime, lifeTime);
    } else if (segment_.from) {
        OnTick(frameIdx, modTime, lifeTime);
    }
}

TrackNode::Segment TrackNode::FindSegment(int32_t frameIdx) const {
    constexpr int64_t FIRST = std::numeric_limits<int64_t>::min(), LAST = std::numeric_limits<int64_t>::max();
    auto& keys = mData->mFrameList;
    // Before the first key, the segment has no `from`, so Update() applies nothing.
    if (keys.empty() || frameIdx < keys[0]->mFrameIdx) return {FIRST, keys.empty() ? LAST : keys[0]->mFrameIdx};
    for (size_t i = 0; i < keys.size(); ++i) {
        const KeyFrameData* next = i + 1 < keys.size() ? keys[i + 1].get() : nullptr;
        // Passes over a key if the next one has been reached, too. Of keys at 0, 10, 10 and 30,
        // frame 10 picks the second 10.
        if (keys[i]->mFrameIdx > frameIdx || (next && next->mFrameIdx <= frameIdx)) continue;
        const ParamData& from = *keys[i]->mParamData;
        static const base::Curve STRAIGHT = ParamData::DefaultCurve();
        const float fps = float(mCinemaUnit->FPS());
        return {keys[i]->mFrameIdx,
                next ? next->mFrameIdx : LAST,
                &from,
                next && from.mIsBetween && CanBlend() ? next->mParamData.get() : nullptr,
                from.mCurve == STRAIGHT,
                fps,
                next ? float(int64_t(next->mFrameIdx) - keys[i]->mFrameIdx) / fps : 0};
    }
    return {};
}

// A value that isn't interpolated is applied when the cinema reaches its key's frame. If the cinema jumps to a frame
// between this key and the next, the value is applied only if `mValidSection` is set.
void TrackNode::OnEnter(int32_t frameIdx, float modTime, float lifeTime) {
    const ParamData* from = segment_.from;
    if (segment_.to || frameIdx == segment_.begin || from->mValidSection) {
        // The life time at which the key's frame was due, even after a jump. With the key 0.5
        // seconds back and a lifeTime of 10, it is 9.5, and OnTick() passes on 0.5.
        segmentBegan_ = lifeTime - segment_.SecondsAt(frameIdx, modTime);
        SetNodeParam(*from);
        if (segment_.from != from) return;  // applying the value has made the cinema jump, or end
        segment_.isApplied = true;
    }
    OnTick(frameIdx, modTime, lifeTime);
}

void TrackNode::OnTick(int32_t frameIdx, float modTime, float lifeTime) {
    if (segment_.to) {
        // `to` is set only with a next key on a later frame, so the length isn't 0.
        const float done = segment_.SecondsAt(frameIdx, modTime) / segment_.length;
        SetBetween(*segment_.from, *segment_.to,
                   segment_.isStraight ? base::Clamp01(done) : segment_.from->mCurve.Evaluate(done));
    }
    SetNodeElapse(std::max(lifeTime - segmentBegan_, 0.0f));
}

void TrackNode::SetBetween(const ParamData& from, const ParamData&, float) {
    SetNodeParam(from);
}

}  // namespace Cinema
